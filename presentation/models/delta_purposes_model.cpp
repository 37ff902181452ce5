/*
 * Turns the design's purposes into observable models and picks the one to show. Each purpose sets
 * a level of its road against the road's points counter, while its status and tip come from
 * formulas evaluated for its id. The collection model fills its table from a constant entity list,
 * then derives the current purpose: the one that a formula names, or else the first in progress.
 * Its status is copied into a property that keeps the value when no purpose is left.
 */
#include "presentation/models/delta_purposes_model.h"

#include "engine/core/log.h"
#include "meta/rules/numbers.h"

namespace Quarvel {

namespace {

template<class Enum>
std::function<Enum()> EnumOf(const SharedModelsHelper& helper,
                             const Design::Box<Design::FormulaRoot>& formula, int purposeId) {
    auto value = helper.Reactive.GetReactiveFormula(
        formula, ControllersContext::Of(EntityType::DeltaPurpose, purposeId));
    return [value] { return static_cast<Enum>(WholeValue(value->Get())); };
}

const Design::Box<Design::FormulaRoot>& StatusFormula(const Design::DeltaPurposesSettings& settings,
                                                      int roadId) {
    for (const auto& entry : settings.RefreshCurrentPurposeDataList)
        if (entry.Road == roadId) return entry.GetStatus;
    // Thrown while a purpose is being constructed, so the road of each listed purpose needs an
    // entry.
    throw std::out_of_range(fmt::format("The purposes have no status formula for road {0}", roadId));
}

/// The points of the last level that was reached, the road's very last aside.
int LevelStart(const Design::Road& road, std::int64_t points) {
    // The last level is left out of the search, so it never becomes a start: with levels at 10, 20
    // and 30, 5 points give 0, 20 give 20, and so do 30 or more. The road needs at least one
    // level.
    auto next = std::ranges::upper_bound(road.Levels.begin(), road.Levels.end() - 1, points, {},
                                         &Design::RoadLevel::RequiredPoints);
    return next == road.Levels.begin() ? 0 : next[-1].RequiredPoints;
}

} // namespace

DeltaPurposeModel::DeltaPurposeModel(const SharedModelsHelper& helper, const Design::DeltaPurpose& purpose,
                                     int index)
    : Static(purpose), Road(helper.Static.RoadsStatic.RoadCollection.at(purpose.Road)), Index(index),
      Status(EnumOf<DeltaPurposeStatus>(
          helper, StatusFormula(*helper.Static.DeltaPurposesStatic.Settings, purpose.Road), purpose.Id)),
      DeltaTipType(EnumOf<Quarvel::DeltaTipType>(
          helper, helper.Static.DeltaPurposesStatic.Settings->GetTipType, purpose.Id)),
      AbsoluteRightBound(Road.Levels.at(purpose.RoadLevel - 1).RequiredPoints),
      AbsoluteLeftBound([this, &helper] {
          auto counter = [&](CounterLabelType label) {
              return ShownCounter(*helper.State.CountersState, helper.Controllers.GetCounterId(label));
          };
          bool isTaken = counter(CounterLabelType::CurrentDeltaPurpose) == Static.Id;
          // A taken purpose doesn't start from the road's running points, so earning more of them
          // doesn't by itself move its left bound.
          auto points =
              isTaken ? counter(CounterLabelType::ProgressOnPurposeSet) : helper.CounterValue(Road.CounterId);
          return points ? LevelStart(Road, *points) : 0;
      }),
      AbsoluteCurrent([this, &helper] { return static_cast<int>(helper.CounterValue(Road.CounterId)); }),
      DisplayRightBound([this] { return AbsoluteRightBound - DisplayOrigin(); }), DisplayCurrent([this] {
          // Points past the goal are cut off: on a relative road from 20 to 30, 25 points show as
          // 5 of 10, and 40 as 10.
          return Meta::WrappingSubtract(std::min(AbsoluteCurrent.Get(), AbsoluteRightBound), DisplayOrigin());
      }) {}

int DeltaPurposeModel::ClampMatchReward(int reward) const {
    // The counter must hold the reward already. With a bound of 100 and 120 points after a reward
    // of 50, 20 are over and 30 counted; a reward of 10 fell wholly past the bound and gives 0.
    int over = Meta::WrappingSubtract(AbsoluteCurrent.Peek(), AbsoluteRightBound);
    return reward == 0 || reward < over ? 0 : reward - std::max(0, over);
}

DeltaPurposesModel::DeltaPurposesModel(const SharedModelsHelper& helper)
    : IsMechanicAvailable(helper.Reactive.GetReactiveCondition(
          helper.Static.DeltaPurposesStatic.Settings->IsMechanicAvailable)),
      CurrentPurpose([this, id = helper.Reactive.GetReactiveFormula(
                                helper.Static.DeltaPurposesStatic.Settings->GetCurrentPurpose)] {
          // A purpose that the formula names is shown even while the mechanic is unavailable,
          // which only Next checks.
          const DeltaPurposeModel* taken = _purposes.Find(WholeValue(id->Get()));
          return taken ? taken : Next();
      }) {
    const Design::DeltaPurposesStatic& design = helper.Static.DeltaPurposesStatic;
    const auto* list =
        helper.Static.CountersStatic.ConstantEntityListCollection.Find(design.Settings->PurposesCollection);
    if (!list) {
        Engine::Log::Error("Purposes collection hasn't been initialized.");
        return;
    }
    for (int index = 0; int id : list->Value->Entities)
        _purposes.Add(id, helper, design.PurposesCollection.at(id), index++);
    // Without a purpose the status is set to what it already is. The subscription is the last
    // member, so it is destroyed before the property that its handler writes.
    _onStatus = Following(
        [this] { return CurrentPurpose.Get() ? CurrentPurpose.Get()->Status.Get() : _status.Peek(); },
        [this](DeltaPurposeStatus status) { _status.Set(status); });
}

const DeltaPurposeModel* DeltaPurposesModel::Next() const {
    if (!IsMechanicAvailable->Get()) return nullptr;
    const auto& all = _purposes.All();
    auto next = std::ranges::find_if(all, [](const DeltaPurposeModel* purpose) {
        return purpose->Status.Get() == DeltaPurposeStatus::Progress;
    });
    return next == all.end() ? nullptr : *next;
}

bool DeltaPurposesModel::AreAllCompleted() const {
    // True for an empty table too, as when the collection wasn't found.
    return std::ranges::all_of(_purposes.All(), [](const DeltaPurposeModel* purpose) {
        return purpose->Status.Get() == DeltaPurposeStatus::Completed;
    });
}

} // namespace Quarvel
