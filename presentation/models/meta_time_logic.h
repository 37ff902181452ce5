// What the meta game does because time has passed, and not because the player has asked: the timed refreshes,
// and the quests that a hero's career has reached.
#pragma once

#include "foundation/analytics/analytic_tracker.h"
#include "foundation/frame/engine_calls_provider.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

/// A formula's value as the interface uses it: toward zero, and the nearest bound for what doesn't fit.
/// Positive infinity is the smallest number, so as a time it is due at once.
int WholeValue(double value);

class IMetaTimeUpdater {
public:
    virtual ~IMetaTimeUpdater() = default;
    virtual void Start() {}
    virtual void Update() = 0;
};

class MetaTimeLogic {
public:
    MetaTimeLogic(IEngineCallsProvider& provider, const Meta::MetaQueries& mechanics);
    MetaTimeLogic(const MetaTimeLogic&) = delete;

    /// On in the lobby, off during start-up and matches.
    bool IsUpdate = false;
    /// The meta time in seconds as of this frame, for values that change with it.
    const Engine::Observable<std::int64_t>& Now() const { return _now; }

    /// One that is only meta runs only while IsUpdate is on.
    void RegisterUpdater(std::shared_ptr<IMetaTimeUpdater> updater, bool isOnlyMeta);
    void Start();
    /// Stops, and lets go of the updaters.
    void Dispose();

private:
    void Update();

    const Meta::MetaQueries& _mechanics;
    std::vector<std::shared_ptr<IMetaTimeUpdater>> _allUpdaters, _metaUpdaters;
    Engine::Property<std::int64_t> _now;
    Engine::Subscription _frame;
};

/// Runs each refresh whose time has come, on every frame until its own impacts have moved that time on. All
/// run when the clock is set back by a day: their times may lie far ahead now.
class TimeUpdater final : public IMetaTimeUpdater, public IAnalyticTracker {
public:
    TimeUpdater(const Meta::ClientMetaFacade& facade, const Meta::LogicObserverCreator& reactive);

    void Update() override;
    Values TrackValues() override;

private:
    struct Refresh {
        int Id = 0;
        Meta::Watched<bool> Condition;
        Meta::Watched<double> Time; // null while the condition doesn't hold
        Engine::Subscription OnCondition;
        std::int64_t NextTry = 0; // after a failure
    };
    static constexpr int SecondsBetweenTries = 60, HalfADay = 43'200;

    const Meta::ClientMetaFacade& _facade;
    std::vector<std::unique_ptr<Refresh>> _refreshes;
    std::int64_t _latest = 0;
};

/// Generates the quest of the career node that a hero stands at, as soon as its dialog can be played.
class CareerNodesUpdater final : public IMetaTimeUpdater {
public:
    CareerNodesUpdater(const Meta::ClientMetaFacade& facade, const Meta::LogicObserverCreator& reactive)
        : _facade(facade), _reactive(reactive) {}

    void Start() override;
    void Update() override;

private:
    void Follow(int heroId);
    [[nodiscard]] Engine::Subscription QueueWhenReady(int heroId, const Design::CareerNode& node);

    const Meta::ClientMetaFacade& _facade;
    const Meta::LogicObserverCreator& _reactive;
    std::vector<int> _queue;
    std::map<int, Engine::Subscription> _waiting; // by hero, for his latest node
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
