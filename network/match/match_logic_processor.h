// Makes the simulation of a match, and takes it down again.
#pragma once

#include "foundation/configs/core_entry.h"
#include "replication/core/sync_factory.h"

namespace Engine {
class Scene;
}

namespace Quarvel {

class MatchLogicProcessor {
public:
    /// What stays the same in all matches.
    struct Content {
        const CoreConfigLogicStorage& Levels;
        const CoreConfigPresentationStorage& Templates;
    };

    /// With `isLoadScene` it loads the scene of the level; otherwise somebody else does, for whom it waits.
    MatchLogicProcessor(SyncFactory& factory, Content content, bool isLoadScene)
        : _factory(factory), _content(content), _isLoadScene(isLoadScene) {}

    /// The manager is there when this returns, so that players may already connect when the task ends: in the
    /// first step of the match. It lives until the match is cleared.
    Engine::Task<> Init(CoreLogicInitData initData, bool isLocalProtocol, StartData startData,
                        ILogicSyncListener& listener);
    /// Null between the matches.
    ILogicSyncManager* Manager() { return _handler.get(); }
    Engine::Task<> Clear();

private:
    Engine::Task<> OpenLevel(std::string sceneName);

    SyncFactory& _factory;
    Content _content;
    bool _isLoadScene;
    std::unique_ptr<LogicHandler> _handler;
    Engine::Ref<BaseCoreEntry<LogicContainer>> _creator; // goes with its scene
    Engine::Ref<Engine::Scene> _scene;                   // the one that was loaded here
};

} // namespace Quarvel
