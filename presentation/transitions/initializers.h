// The client's two states, the lobby and a match, as the transition service enters them.
#pragma once

#include "client/gui/transition_service.h"
#include "client/gui/window.h"
#include "network/match/match_meta_provider.h"

namespace Quarvel {

class EnvironmentPivot;

class LobbyInitializer final : public BaseInitializer {
public:
    /// With the result of the match that has just ended, if there is one.
    explicit LobbyInitializer(std::shared_ptr<ResultContainer> result = nullptr)
        : _resultContainer(std::move(result)) {}
    /// The lobby is loaded only when that work has ended.
    explicit LobbyInitializer(Engine::Signal<> preload) : _preloadTask(std::move(preload)) {}

    Engine::Task<> PrepareLoad() override;
    Engine::Task<> Load() override;

private:
    std::shared_ptr<ResultContainer> _resultContainer;
    std::optional<Engine::Signal<>> _preloadTask;
    AnyWindowHandle _loading;
};

/// A match that can't be set up leads back to the lobby.
class MatchInitializer final : public BaseInitializer {
public:
    explicit MatchInitializer(std::shared_ptr<IMatchMetaProvider> match) : _match(std::move(match)) {}
    /// For a provider that outlives the match.
    explicit MatchInitializer(IMatchMetaProvider& match) : _match(std::shared_ptr<void>(), &match) {}

    Engine::Task<> PrepareLoad() override;
    Engine::Task<> Load() override;
    Engine::Task<> Unload() override;

private:
    /// False when it has turned to the lobby, whose loading window and camera those are from then on.
    Engine::Task<bool> LoadScene();
    Engine::Task<bool> Join(Engine::Scene& level, MatchAddress address);
    void Release();

    std::shared_ptr<IMatchMetaProvider> _match;
    AnyWindowHandle _loading;
    Engine::Ref<EnvironmentPivot> _level; ///< owns the match's facade
    Engine::DisposableList _trackers;
};

} // namespace Quarvel
