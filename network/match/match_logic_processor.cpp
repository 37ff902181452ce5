/*
 * Starts the simulation of a match inside its level's scene and takes both down again. Init turns
 * the level id into a scene name, makes the handler, gets the scene open, finds the level's entry
 * object and gives it the container it works with. Clear goes from the entry to the handler and
 * then to the scene, if that was loaded here.
 */
#include "network/match/match_logic_processor.h"

#include <fmt/format.h>

#include "engine/scenes/scene.h"

namespace Quarvel {

namespace Scenes = Engine::Scenes;

namespace {

constexpr double SceneTimeout = 30; // seconds until another part of the program has loaded the level

} // namespace

Engine::Task<> MatchLogicProcessor::Init(CoreLogicInitData initData, bool isLocalProtocol,
                                         StartData startData, ILogicSyncListener& listener) {
    std::string sceneName = _content.Levels.GetLevel(startData.LevelId);
    if (sceneName.empty())
        throw std::invalid_argument(fmt::format("there is no level {0}", startData.LevelId));
    // Made before the first wait, so Manager() already has it while the level loads. The start
    // data is moved away here, so the level id has to be read above.
    _handler = _factory.CreateLogic(isLocalProtocol, std::move(startData));
    co_await OpenLevel(sceneName);

    // Looks through the loaded scenes instead of _scene, which stays empty when somebody else
    // loads the level.
    for (Engine::Scene* scene : Scenes::Loaded()) {
        for (SubScenePivot* pivot : scene->Top.FindAllInTree<SubScenePivot>(Engine::Inactive::Include)) {
            if (pivot->Type == ConfigType::Level)
                _creator = pivot->Object().Find<BaseCoreEntry<LogicContainer>>();
        }
    }
    if (!_creator) throw std::runtime_error(sceneName + " has no entry for a match");

    _handler->Init(listener);
    LogicContainer container{initData, _handler.get(), &_content.Levels, &_content.Templates};
    co_await _creator->Init(container);
}

Engine::Task<> MatchLogicProcessor::OpenLevel(std::string sceneName) {
    if (_isLoadScene) {
        _scene = &Scenes::Load(sceneName);
        Scenes::SetActive(*_scene);
        co_return;
    }
    // A wait begun at real time 100 fails in the first frame after 130.
    double latest = Engine::MainLoop().Clock.RealTime + SceneTimeout;
    while (Scenes::Active().Name != sceneName) {
        if (Engine::MainLoop().Clock.RealTime > latest)
            throw std::runtime_error(sceneName + " hasn't become the active scene");
        co_await Engine::MainLoop().NextFrame();
    }
}

Engine::Task<> MatchLogicProcessor::Clear() {
    // The entry holds a raw pointer to the handler, so its clearing has to end before the handler
    // is freed.
    if (_creator) {
        Engine::Task<> clearing = _creator->Clear();
        co_await clearing;
    }
    _creator = {};
    if (_handler) SyncFactory::ClearLocalLogic(*_handler);
    _handler.reset();
    if (_scene) {
        Scenes::Unload(*_scene);
        co_await Engine::MainLoop().NextFrame(); // by then it is gone
    }
}

} // namespace Quarvel
