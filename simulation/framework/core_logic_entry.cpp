/*
 * Starts a match in two waits on one signal. Init first switches on what loads the level and waits
 * until Create has made the match's entities; then it hands the systems their handler and waits
 * until Next reports the first step. Fail, Cancel and the time limit end whichever wait is
 * current.
 */
#include "simulation/framework/core_logic_entry.h"

#include "engine/time/frame_loop.h"
#include "foundation/configs/match_creator.h"
#include "simulation/framework/ecs_helper.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(CoreLogicEntry);

namespace {

CoreLogicEntry* Living = nullptr;

Engine::World& TheWorld() {
    if (!Engine::World::Default) throw std::logic_error("there is no world to play in");
    return *Engine::World::Default;
}

} // namespace

CoreLogicEntry* CoreLogicEntry::Instance() {
    return Living;
}

void CoreLogicEntry::OnCreate() {
    Living = this;
}

void CoreLogicEntry::OnDestroy() {
    // An entry that has registered since then stays registered.
    if (Living == this) Living = nullptr;
    _wait.Cancel();
}

Engine::Task<> CoreLogicEntry::Init(LogicContainer container) {
    _state = StateType::Init;
    _entryPoints = 0;
    _container = container;
    _wait = {};
    // One time limit covers both waits.
    _expiry = Expire();
    EcsHelper::Init(TheWorld(), container.InitData);
    co_await _wait; // for Create

    // The signal is completed by now; the second wait needs a fresh one, set before the game
    // systems can call Next.
    _wait = {};
    EcsHelper::Enable(TheWorld(), *container.Handler, container.InitData.IsEnableCheats);
    co_await _wait; // for Next
    _expiry.Drop();
}

Engine::Task<> CoreLogicEntry::Expire() {
    co_await Engine::MainLoop().AfterRealTime(_startTimeout);
    Fail(std::make_exception_ptr(std::runtime_error("the match didn't start in time")));
}

bool CoreLogicEntry::AddEntryPoint() {
    // The first sub-scene gives false, the second gives true and sets the count back to 0.
    if (++_entryPoints < 2) return false;
    _entryPoints = 0;
    return true;
}

void CoreLogicEntry::Create(IConfigLoader& loader) {
    MatchCreator(_container.Handler->Creator(), loader).Create(_container.Handler->StartData());
    _state = StateType::Complete;
    _wait.Complete();
}

Engine::Task<> CoreLogicEntry::Clear() {
    if (Engine::World::Default) {
        EcsHelper::Disable(*Engine::World::Default);
        EcsHelper::Clear(*Engine::World::Default);
    }
    _wait.Cancel();
    co_return;
}

} // namespace Quarvel::Gameplay::Core::Logic
