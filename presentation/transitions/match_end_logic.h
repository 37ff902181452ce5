// Every way out of a running match. The first that is taken counts, and each ends in the lobby, also when a
// step of it fails.
#pragma once

#include "presentation/match/match_facade.h"

namespace Quarvel {

class EndMatchSystem;
class Window;

class MatchEndLogic final : public IMatchEndLogic, public std::enable_shared_from_this<MatchEndLogic> {
public:
    MatchEndLogic(DependencyManager& services, EndMatchSystem& system,
                  std::shared_ptr<MatchPresentationProcessor> current,
                  std::shared_ptr<IMatchMetaProvider> provider);

    void EndMatch(const ResultData& result) override;
    void StartMatch() override;
    void ShowSettings() override;
    void ErrorReconnectMatch() override { Leave(&IMatchMetaProvider::WaitErrorMatch); }
    void ForceQuit() { Leave(&IMatchMetaProvider::WaitForceExitMatch); }

private:
    using Farewell = Engine::Task<bool> (IMatchMetaProvider::*)();
    /// The sequences outlast the level, so each holds this.
    using Self = std::shared_ptr<MatchEndLogic>;

    void Leave(Farewell farewell);
    Engine::Task<> Exit(Self, Farewell farewell);
    Engine::Task<> Finish(Self, ResultData result);
    Engine::Task<> ShowResult(std::shared_ptr<ResultContainer> container);
    Engine::Task<> FindNext(Self);

    DependencyManager& _services;
    Engine::Ref<EndMatchSystem> _endMatchSystem;
    std::shared_ptr<MatchPresentationProcessor> _current;
    std::shared_ptr<IMatchMetaProvider> _matchProvider;
    std::weak_ptr<Window> _settings;
    bool _isLeaving = false;
};

} // namespace Quarvel
