// The lobby's models over an account in its first session, put together as the start-up does it.
#pragma once

#include "presentation/models/lobby_models.h"
#include "tests/log_lines.h"
#include "tests/memory_storage.h"
#include "tests/meta/meta_test.h"

namespace Tests {

struct ModelsTest : MetaTest, IAnalyticSystem {
    // Has to run before Reactive, Time or Lobby is used, as they are empty until then. Each is
    // built from the ones before it, and both updaters are registered before the time starts.
    MetaAccount& Enter(const MetaAccount::Edit& edit = nullptr) {
        Meta::ClientMetaFacade& facade = *Begin(edit).Client;
        Reactive.emplace(facade);
        Time.emplace(Frames, facade.Mechanics());
        Time->RegisterUpdater(std::make_shared<TimeUpdater>(facade, *Reactive), true);
        Time->RegisterUpdater(std::make_shared<CareerNodesUpdater>(facade, *Reactive), true);
        Lobby.emplace(Alerts, facade, *Reactive, *Time);
        Time->Start();
        Time->IsUpdate = true;
        // One frame without any time passing lets the updaters run once before the test looks at
        // the models.
        Pass(0);
        return *Account;
    }
    /// In one frame.
    void Pass(std::int64_t seconds) {
        // The clock moves before the step, so the updaters see the new time in this very frame.
        // Negative seconds set it back.
        Account->Now += seconds;
        Loop.Step(0.02);
    }
    template<class... Steps>
    bool HasBadge(const Steps&... steps) {
        return Alerts.CreateView(steps...).Data().Get().IsActive();
    }
    void SendEvent(const AnalyticEvent& event) override { Sent.push_back(event); }

    LogLines Lines;
    std::vector<AnalyticEvent> Sent;
    // Events still waiting from earlier are dropped before this fixture starts to listen, or they
    // would land in Sent, which is declared above so that it already exists.
    Engine::Subscription Analytics =
        (AnalyticHandler::DropWaiting(), AnalyticHandler::SetAnalyticSystem(*this));
    MemoryStorage Device;
    AlertService Alerts{Device};
    Engine::FrameLoop Loop;
    EngineCallsProvider Frames{Loop};
    std::optional<Meta::LogicObserverCreator> Reactive;
    std::optional<MetaTimeLogic> Time;
    std::optional<LobbyModels> Lobby;
};

} // namespace Tests
