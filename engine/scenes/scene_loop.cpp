#include "engine/scenes/scene_loop.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Engine {

SceneLoop& SceneLoop::Get() {
    // Never destroyed: static objects may hold scene objects until the very end.
    static SceneLoop& loop = *new SceneLoop;
    return loop;
}

SceneLoop::SceneLoop() {
    Kept.Open();
    auto join = [&](Phase phase, auto call) { _phases.push_back(MainLoop().On(phase, call)); };
    join(Phase::FixedStep, [this] { Call(0); });
    join(Phase::Update, [this] { Call(1); });
    join(Phase::LateUpdate, [this] { Call(2); });
    join(Phase::EndOfFrame, [this] { EndFrame(); });
}

void SceneLoop::Enter(SceneComponent& component) {
    for (std::size_t i = 0; i < _rounds.size(); i++) {
        if ((component._rounds | component._idleRounds) >> i & 1) continue;
        component._rounds |= 1 << i;
        _rounds[i].Components.push_back(&component);
    }
    if (!component._isStarted) _starting.push_back(&component);
}

void SceneLoop::Start() {
    for (const Ref<SceneComponent>& component : std::exchange(_starting, {})) {
        if (!component || !component->_isRunning || std::exchange(component->_isStarted, true)) continue;
        Log::Guard([&] { component->OnStart(); });
    }
}

void SceneLoop::Call(std::size_t round) {
    Start();
    auto& [callback, components] = _rounds[round];
    std::erase_if(components, [round](const Ref<SceneComponent>& component) {
        if (!component) return true;
        if (component->_isRunning && !(component->_idleRounds >> round & 1)) return false;
        component->_rounds &= ~(1 << round);
        return true;
    });
    for (std::size_t i = 0, count = components.size(); i < count; i++) {
        SceneComponent* component = components[i].Get();
        if (component->_isRunning && component->_isStarted)
            Log::Guard([&, callback = callback] { (component->*callback)(); });
    }
}

void SceneLoop::EndFrame() {
    // Callbacks may doom more.
    while (!_doomed.empty()) {
        for (const Ref<Referable>& target : std::exchange(_doomed, {})) {
            if (target) Remove(*target);
        }
    }
}

void SceneLoop::Remove(Referable& target) {
    auto take = [&](auto& owners) {
        auto place =
            std::find_if(owners.begin(), owners.end(), [&](auto& owned) { return owned.get() == &target; });
        auto taken = std::move(*place);
        owners.erase(place);
    };
    auto stopAll = [](const SceneObject& top) {
        for (SceneComponent* component : top.FindAllInTree<SceneComponent>(Inactive::Include))
            component->Stop();
    };
    if (auto* component = dynamic_cast<SceneComponent*>(&target)) {
        component->Stop();
        take(component->_object->_components);
    } else if (auto* object = dynamic_cast<SceneObject*>(&target)) {
        stopAll(*object);
        take(object->_parent->_children);
    } else if (auto* scene = dynamic_cast<Scene*>(&target)) {
        stopAll(scene->Top);
        take(Scenes);
    }
}

} // namespace Engine
