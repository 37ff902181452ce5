// The roads that have become available to the player: where his points stand on each, and where his claims
// do.
#pragma once

#include "presentation/models/road_elements.h"

namespace Quarvel {

/// A bar shows CurrentLevelPoints of RequiredPoints.
struct RoadProgress {
    int CounterValue = 0;
    const RoadElementModel* CurrentLevel = nullptr;
    const RoadElementModel* NextLevel = nullptr;
    int NextLevelIndex = 0;

    int CurrentLevelPoints() const { return CounterValue - PointsOf(CurrentLevel); }
    int RequiredPoints() const { return PointsOf(NextLevel) - PointsOf(CurrentLevel); }
    bool operator==(const RoadProgress&) const = default;

private:
    static int PointsOf(const RoadElementModel* element) { return element ? element->RequiredPoints : 0; }
};

class RoadEntityModel : public RoadStanding {
public:
    /// Throws for an unknown view type.
    RoadEntityModel(const SharedModelsHelper& helper, const Design::Road& road);

    RoadViewType ViewType() const { return Road.ViewType; }
    /// By their points.
    const std::vector<std::unique_ptr<RoadElementModel>>& RoadElements() const { return _elements; }
    /// The normal reward of the next level to claim; when all are claimed, of the last one that was next.
    const Engine::Observable<const RoadRewardModel*>& NextToClaimReward() const { return _nextToClaimReward; }

    /// Of the season, or of the day.
    const Meta::Watched<double> EndTime;
    /// By the points. Its NextLevelIndex counts from 1.
    const Engine::Computed<RoadProgress> Progress;
    /// By the claims. Its NextLevelIndex counts from 0, and is -1 when nothing is left.
    const Engine::Computed<RoadProgress> NextToClaimProgress;
    const Engine::Computed<bool> IsCompleted;
    /// The element at which a list starts.
    const Engine::Computed<int> StartIndex;

private:
    void AddElements(const SharedModelsHelper& helper);
    RoadProgress ProgressOfPoints() const;
    RoadProgress ProgressOfClaims() const;

    std::vector<std::unique_ptr<RoadElementModel>> _elements;
    Engine::Property<const RoadRewardModel*> _nextToClaimReward;
    Engine::Subscription _onClaims;
};

class RoadsModel final : public IAnalyticTracker {
public:
    explicit RoadsModel(const SharedModelsHelper& helper);

    std::vector<int> AllRoads() const { return _roads.Ids(); }
    /// The one of this type that became available last; null until one has.
    const Engine::Observable<const RoadEntityModel*>& Get(RoadViewType viewType) const {
        return _latest[viewType];
    }
    /// Throws for one that hasn't been available.
    const RoadEntityModel& Get(int id) const;
    int GetRoom(int roadId) const;

    Values TrackValues() override;

private:
    const Design::RoadsStatic& _design;
    ModelTable<RoadEntityModel> _roads;
    mutable std::map<RoadViewType, Engine::Property<const RoadEntityModel*>> _latest;
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
