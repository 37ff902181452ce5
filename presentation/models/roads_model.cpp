/*
 * Builds a road's row of elements and keeps two readings of it: how far the points reach, and
 * which level is to be claimed next. AddElements creates levels and milestones, sorts them and
 * links neighbours; both readings then walk that fixed order. RoadsModel creates an entity when a
 * road first becomes available, keeps it, and publishes the newest one of each type for others to
 * follow.
 */
#include "presentation/models/roads_model.h"

#include "engine/core/log.h"
#include "engine/reactive/depend_on.h"

namespace Quarvel {

RoadEntityModel::RoadEntityModel(const SharedModelsHelper& helper, const Design::Road& road)
    : RoadStanding(helper, road),
      EndTime(helper.Reactive.GetReactiveFormula(
          road.ViewType == RoadViewType::DailyDrop ? helper.Static.MatchStatic.Match->RefreshDailyTime
                                                   : helper.Static.PlayerStatic.Settings->RefreshSeasonTime)),
      Progress([this] { return ProgressOfPoints(); }),
      NextToClaimProgress([this] { return ProgressOfClaims(); }), IsCompleted([this, &helper] {
          // The logic knows; these are what its answer depends on.
          Engine::DependOn(LastClaimedRewardPoints, LastClaimedPremiumRewardPoints, *PremiumUnlocked);
          return helper.Controllers.IsRoadCompleted(Road.Id);
      }),
      StartIndex([this] {
          return IsCompleted.Get() ? static_cast<int>(Road.Levels.size()) - 1
                                   : NextToClaimProgress.Get().NextLevelIndex;
      }) {
    // The range test relies on Profile being the lowest and DailyDrop the highest of the known
    // values.
    if (road.ViewType < RoadViewType::Profile || road.ViewType > RoadViewType::DailyDrop)
        throw std::logic_error("Unknown road view type: " + Engine::EnumText(road.ViewType));
    AddElements(helper);
    _onClaims = NextToClaimProgress.Subscribe([this](const RoadProgress& claims) {
        // The cast holds because ProgressOfClaims puts nothing but a RoadLevelModel into
        // NextLevel. The subscription comes after AddElements, since the claims are looked up
        // among the elements.
        if (claims.NextLevel)
            _nextToClaimReward.Set(&static_cast<const RoadLevelModel*>(claims.NextLevel)->Reward);
    });
}

void RoadEntityModel::AddElements(const SharedModelsHelper& helper) {
    bool isNumbered = ViewType() == RoadViewType::Profile || ViewType() == RoadViewType::SeasonPass;
    for (int index = 0; const Design::RoadLevel& level : Road.Levels) {
        // index is the place in Road.Levels, by which rewards find their level. It can differ from
        // the place in _elements once milestones are sorted in.
        _elements.push_back(std::make_unique<RoadLevelModel>(helper.Alert, *this, index,
                                                             isNumbered ? index + 1 : level.RequiredPoints));
        index++;
    }
    auto addMilestone = [&](int points, int id) {
        _elements.push_back(std::make_unique<RoadElementModel>(*this, points, points, id));
    };
    const auto& leagues = helper.Static.LeaguesStatic.LeagueCollection;
    bool showsLeagues = ViewType() == RoadViewType::Trophies && !leagues.empty();
    if (showsLeagues) addMilestone(leagues.begin()->second.RequiredRating, leagues.begin()->first);
    if (ViewType() == RoadViewType::DailyDrop) addMilestone(0, 0);
    // Levels are added first and the sort is stable, so at equal points a level stands before a
    // milestone.
    std::ranges::stable_sort(_elements, {}, [](const auto& element) { return element->RequiredPoints; });

    // Neighbours can be set only in the final order. For elements at 0, 3 and 5 the middle one
    // gets 0 and 5, while the first has no previous and the last no next.
    for (std::size_t i = 0; i < _elements.size(); i++) {
        RoadElementModel& element = *_elements[i];
        if (i > 0) element.PrevRequiredPoints = _elements[i - 1]->RequiredPoints;
        if (i + 1 < _elements.size()) element.NextRequiredPoints = _elements[i + 1]->RequiredPoints;
        auto league = std::ranges::find(leagues, element.RequiredPoints,
                                        [](const auto& entry) { return entry.second.RequiredRating; });
        if (showsLeagues && league != leagues.end())
            element.AdditionalVisualEntity = {EntityType::League, league->first};
    }
}

RoadProgress RoadEntityModel::ProgressOfPoints() const {
    std::int64_t points = CounterValue.Get();
    RoadProgress progress{.CounterValue = static_cast<int>(points)};
    // Each step shifts NextLevel into CurrentLevel. With elements at 0, 3 and 5 and a counter of
    // 3, the loop stops at 5: CurrentLevel is the one at 3 and NextLevelIndex is 3. Beyond the
    // last element NextLevel stays on it rather than turning null.
    for (const auto& element : _elements) {
        progress.CurrentLevel = std::exchange(progress.NextLevel, element.get());
        progress.NextLevelIndex++;
        if (element->RequiredPoints > points) break;
    }
    return progress;
}

RoadProgress RoadEntityModel::ProgressOfClaims() const {
    std::optional<int> claimed = LastClaimedRewardPoints.Get();
    // An empty mark is less than any number, so the track that lags behind decides: marks of 300
    // and 100 give 100, and a premium track without claims gives none, which starts the search at
    // the first element.
    if (PremiumUnlocked->Get()) claimed = std::min(claimed, LastClaimedPremiumRewardPoints.Get());

    RoadProgress progress{.CounterValue = static_cast<int>(CounterValue.Get()), .NextLevelIndex = -1};
    auto next = _elements.begin();
    auto current = std::ranges::find_if(
        _elements, [&](const auto& element) { return element->RequiredPoints == claimed; });
    if (current != _elements.end()) {
        progress.CurrentLevel = current->get();
        next = current + 1;
    }
    // Milestones have nothing to claim and are passed over. With a milestone at 0 and levels at 3
    // and 5, no claims give index 1, a mark of 3 gives 2, and a mark of 5 leaves -1.
    next = std::find_if(next, _elements.end(),
                        [](const auto& element) { return dynamic_cast<RoadLevelModel*>(element.get()); });
    if (next != _elements.end()) {
        progress.NextLevel = next->get();
        progress.NextLevelIndex = static_cast<int>(next - _elements.begin());
    }
    return progress;
}

RoadsModel::RoadsModel(const SharedModelsHelper& helper) : _design(helper.Static.RoadsStatic) {
    for (const auto& entry : _design.RoadCollection) {
        const Design::Road& road = entry.second;
        _disposables += Following([isAvailable = helper.Reactive.GetReactiveCondition(
                                       road.Available)] { return isAvailable->Get(); },
                                  [this, &helper, &road](bool isAvailable) {
                                      // A road that closes and opens again is found in _roads, so
                                      // it is neither rebuilt nor made the latest again. _latest
                                      // holds addresses of the entries, which therefore must not
                                      // move.
                                      if (isAvailable && !_roads.Find(road.Id))
                                          _latest[road.ViewType].Set(&_roads.Add(road.Id, helper, road));
                                  });
    }
}

const RoadEntityModel& RoadsModel::Get(int id) const {
    if (const RoadEntityModel* road = _roads.Find(id)) return *road;
    std::string message = fmt::format("No road with id = {0}", id);
    Engine::Log::Error("{0}", message);
    throw std::logic_error(message);
}

int RoadsModel::GetRoom(int roadId) const {
    for (const Design::RoadToRoomMap& entry : _design.Settings->Map)
        if (entry.Road == _design.RoadCollection.at(roadId).ViewType) return entry.Room;
    throw std::out_of_range(fmt::format("Road {0} has no room", roadId));
}

IAnalyticTracker::Values RoadsModel::TrackValues() {
    return {{AnalyticStaticParam::SeasonName, [this] {
                 const RoadEntityModel* season = Get(RoadViewType::SeasonPass).Peek();
                 return AnalyticObject(season ? season->Road.Id : 0);
             }}};
}

} // namespace Quarvel
