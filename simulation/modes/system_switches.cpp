/*
 * Finds a system of the world by name and sets its Enabled flag. Numbers of systems and groups are
 * first turned into names, while the tutorial's lists carry the names themselves. Both ways end in
 * Switch, which tells whether the name was found: the calls by number drop that answer, the
 * tutorial's list logs an error for it.
 */
#include "simulation/modes/system_switches.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// Most numbers are called like their system.
std::string NameOf(EcsSystemType type) {
    // Lists the numbers whose own text isn't the name to look up. EnumText would give
    // BreackableObjectSystem, for example, where BreakableObjectSystem is wanted. When a system
    // gets another name, its case here has to follow.
    switch (type) {
    case EcsSystemType::RespawnInitializationSystem:
        return "GameStartRespawnSystem";
    case EcsSystemType::BreackableObjectSystem:
        return "BreakableObjectSystem";
    case EcsSystemType::DeathInfoOutputSystem:
        return "MatchLogOutputSystem";
    case EcsSystemType::DeactivateInvisibleAbilitySystem:
        return "InvisibleAbilityDeactivationTrackingSystem";
    case EcsSystemType::HealingGrenadeAbilitySystem:
        return "HealingGrenadeSystem";
    case EcsSystemType::JumppadAbilitySystem:
        return "JumpPadAbilitySystem";
    // These were never connected to the systems that now have their names.
    case EcsSystemType::BlinkAbilityOutputSystem:
    case EcsSystemType::InvisibleAbilityOutputSystem:
    case EcsSystemType::PlayerOutputSystem:
    case EcsSystemType::ClusterGrenadeAbilitySystem:
    case EcsSystemType::ForceWaveAbilitySystem:
    case EcsSystemType::HomingMissilesAbilitySystem:
        return {};
    default:
        return EnumText(type);
    }
}

bool Switch(Engine::World& world, std::string_view name, bool enabled) {
    System* system = world.FindSystem(name);
    if (system) system->Enabled = enabled;
    return system != nullptr;
}

} // namespace

void EcsSystemHelper::ChangeSystem(Engine::World& world, EcsSystemType type, bool enabled) {
    Switch(world, NameOf(type), enabled);
}

void EcsSystemHelper::ChangeSystemGroup(Engine::World& world, EcsSystemGroupType type, bool enabled) {
    Switch(world, EnumText(type), enabled);
}

void SystemUtils::ProcessSystems(Engine::World& world, std::span<const TutorialDisableSystemData> systems,
                                 bool enabled, bool skipMatch) {
    for (const TutorialDisableSystemData& system : systems) {
        // A skipped entry keeps the state it has; it isn't set to the opposite of enabled, and its
        // name isn't looked up, so it can't cause an error.
        if (skipMatch && system.IsMatch) continue;
        if (!Switch(world, system.SystemName, enabled))
            Log::Error("Failed to detect system {0} for tutorial", system.SystemName);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
