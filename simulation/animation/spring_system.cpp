/*
 * Registers spring managers and updates them once a frame, either from the engine's own callbacks
 * or, with IsCustom, from calls by an owner. The settings are handed out in the update, before the
 * late update moves the springs.
 */
#include "simulation/animation/spring_system.h"

#include "engine/time/frame_loop.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(SpringSystem);

namespace {

SpringSystem* current = nullptr;

} // namespace

SpringSystem* SpringSystem::Instance() {
    return current;
}

void SpringSystem::AddListener(SpringManager& manager) {
    Engine::Ref listener(&manager);
    // A manager listed twice would be stepped twice a frame, and its springs would run at double
    // speed.
    if (std::find(_managers.begin(), _managers.end(), listener) == _managers.end())
        _managers.push_back(listener);
}

void SpringSystem::CustomUpdate() {
    if (!IsDebug) return;
    for (auto& manager : _managers)
        if (manager) manager->UpdateParameters();
}

void SpringSystem::CustomLateUpdate() {
    const float deltaTime = Engine::FrameTime();
    for (auto& manager : _managers)
        if (manager) manager->UpdateDynamics(deltaTime);
}

void SpringSystem::OnCreate() {
    current = this;
}

void SpringSystem::OnUpdate() {
    if (!IsCustom) CustomUpdate();
}

void SpringSystem::OnLateUpdate() {
    if (!IsCustom) CustomLateUpdate();
}

void SpringSystem::OnDestroy() {
    current = nullptr;
}

} // namespace Quarvel::Gameplay::Core::Logic
