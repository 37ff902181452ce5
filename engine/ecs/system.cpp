/*
 * Decides on each update whether a system starts, runs or stops, and calls its hooks through
 * Log::Guard. _isRunning changes before the start and stop hooks are called, so neither is
 * repeated when it fails. Groups pass updates and stops on to their members.
 */
#include "engine/ecs/system.h"

#include "engine/core/log.h"
#include "engine/ecs/world.h"

namespace Engine {

float System::DeltaTime() const {
    return _world->Time.DeltaTime;
}

void System::Update() {
    bool runs =
        Enabled && std::all_of(_requirements.begin(), _requirements.end(), [](auto& met) { return met(); });
    if (!runs) return Stop();
    if (!_isRunning) {
        _isRunning = true;
        // After a failed start the system still counts as running, so the next update that may run
        // goes straight to OnUpdate.
        if (!Log::Guard([&] { OnStartRunning(); })) return;
        if (!Enabled) return; // some do all their work at the start
    }
    Log::Guard([&] { OnUpdate(); });
}

void System::Stop() {
    if (!_isRunning) return;
    _isRunning = false;
    Log::Guard([&] { OnStopRunning(); });
}

void System::DeliverStops() {
    if (!Enabled) Stop();
}

void SystemGroup::OnUpdate() {
    for (System* member : Members)
        member->Update();
}

void SystemGroup::OnStopRunning() {
    for (System* member : Members)
        member->Stop();
}

void SystemGroup::DeliverStops() {
    System::DeliverStops();
    for (System* member : Members)
        member->DeliverStops();
}

} // namespace Engine
