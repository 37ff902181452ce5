/*
 * Calls the running components round by round and frees what was doomed when the frame ends.
 * Components report to Enter and Leave when they start or stop running; Call works through the
 * list of one round, after Start has given newcomers their OnStart. Lists are cleaned at the start
 * of a round and not when a component leaves, so callbacks can switch components without
 * disturbing the loop.
 */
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
    const std::uint32_t number = component.Self().Index;
    if (number >= _rests.size()) _rests.resize(2 * number + 1);
    _rests[number] = false;
    for (std::size_t i = 0; i < _rounds.size(); i++) {
        // Bits 0, 1 and 2 stand for fixed update, update and late update. With _rounds at 2 and
        // _idleRounds at 1, together 3, the component joins late update alone.
        if ((component._rounds | component._idleRounds) >> i & 1) continue;
        component._rounds |= 1 << i;
        _rounds[i].Members.push_back({&component, number});
    }
    if (!component._isStarted) _starting.push_back(&component);
}

void SceneLoop::Leave(const SceneComponent& component) {
    for (std::size_t i = 0; i < _rounds.size(); i++)
        _rounds[i].HasLeavers |= component._rounds >> i & 1;
}

void SceneLoop::WakeUp(const SceneObject& object) {
    for (const SceneObject* place = &object; place; place = place->_parent)
        for (const auto& component : place->_components)
            if (const std::uint32_t number = component->Self().Index; number < _rests.size())
                _rests[number] = false;
}

void SceneLoop::Start() {
    for (const Ref<SceneComponent>& component : std::exchange(_starting, {})) {
        // _isStarted is set last, so a component that was switched off meanwhile keeps its OnStart
        // for when Enter queues it again; one queued twice starts once.
        if (!component || !component->_isRunning || std::exchange(component->_isStarted, true)) continue;
        Log::Guard([&] { component->OnStart(); });
    }
}

void SceneLoop::Call(std::size_t round) {
    Start();
    auto& [callback, members, hasLeavers] = _rounds[round];
    auto isIdle = [round](const SceneComponent& component) { return component._idleRounds >> round & 1; };
    if (std::exchange(hasLeavers, false))
        std::erase_if(members, [&](const Member& member) {
            SceneComponent* component = member.Component.Get();
            if (!component) return true;
            if (component->_isRunning && !isIdle(*component)) return false;
            // With the bit still set, Enter would take the component for listed and leave it out.
            component->_rounds &= ~(1 << round);
            return true;
        });
    // Callbacks may add members, hence the index and the count taken beforehand: newcomers wait
    // for the next round, when Start has seen them.
    for (std::size_t i = 0, count = members.size(); i < count; i++) {
        if (_rests[members[i].Number]) continue;
        SceneComponent* component = members[i].Component.Get();
        if (component && component->_isRunning && component->_isStarted)
            Log::Guard([&, callback = callback] { (component->*callback)(); });
        hasLeavers |= !component || isIdle(*component);
    }
}

void SceneLoop::EndFrame() {
    // Callbacks may doom more.
    while (!_doomed.empty()) {
        for (const Ref<Referable>& target : std::exchange(_doomed, {})) {
            // Null when it was doomed twice or has gone with its parent.
            if (target) Remove(*target);
        }
    }
}

void SceneLoop::Remove(Referable& target) {
    auto take = [&](auto& owners) {
        auto place =
            std::find_if(owners.begin(), owners.end(), [&](auto& owned) { return owned.get() == &target; });
        // Held until its entry is erased, so it is destroyed when the function ends and the list
        // is in order again.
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
        // All components are stopped while the tree still stands, so OnDisable and OnDestroy can
        // reach the other objects.
        stopAll(*object);
        take(object->_parent->_children);
    } else if (auto* scene = dynamic_cast<Scene*>(&target)) {
        stopAll(scene->Top);
        take(Scenes);
    }
}

} // namespace Engine
