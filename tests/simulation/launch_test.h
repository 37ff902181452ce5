// A hero with an ability that launches what lies in its pool, in a world with real physics.
#pragma once

#include "simulation/abilities/missile_launch.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/aim_target.h"
#include "simulation/physics/detection_trigger_data.h"
#include "tests/simulation/physics_match.h"

namespace Quarvel::Gameplay::Core::Logic {

class LaunchTest : public testing::Test {
protected:
    static constexpr float Right = 90; ///< degrees: a hero who faces +x

    PhysicsMatch match;
    EntityManager& all = match.Entities;
    Entity hero = match.AddHero({10, 1, 0}, Team::Team1);
    Entity ability = all.Create(OwnerCharacterImmutableData{hero}, TeamData{Team::Team1},
                                AbilityImmutableData{.Cooldown = 3}, AbilityCooldownData{},
                                ActiveAbilityData{}, MissileAimTargetData{}, Buffer<TargetWithDistance>(),
                                AbilityUsageRestrictionData{}, Buffer<AbilityUsageTrigger>());

    explicit LaunchTest(std::set<std::string_view> systems) : match(std::move(systems)) {
        match.Get<LocalTransform>(hero).Rotation = Math::FromEuler({0, Right, 0});
        match.Get<PhysicsCollider>(hero).Filter = {0, 0}; // so that nothing pushes him
    }

    /// A pool of missiles that lie far away, one slot for each of the first.
    std::vector<Entity> Load(const std::vector<MissileLaunchParams>& slots, int poolSize) {
        MissileLaunchImmutableData launch;
        for (const MissileLaunchParams& slot : slots)
            launch.LaunchParams.Add(slot);
        all.Add(ability, launch);
        ConsumableEntitiesData pool;
        for (int i = 0; i < poolSize; i++) {
            glm::vec3 place(static_cast<float>(2 * i), -20, 0);
            Entity missile = match.AddBody(place, TeamData{}, OwnerCharacterDynamicData{},
                                           ConsumableDynamicData{}, Buffer<ConsumableStateTrigger>());
            PutAway(missile);
            pool.Entities.Add(missile);
        }
        all.Add(ability, pool);
        return {pool.Entities.begin(), pool.Entities.end()};
    }
    void PutAway(Entity entity) {
        all.Add(entity, EnabledStateTag{});
        all.SetEnabled<EnabledStateTag>(entity, false);
        all.SetDisabled(entity, true);
    }
    /// It isn't switched on yet.
    template<class... Ts>
    Entity AddDetector(Entity master, float radius, EEntityRelations targets, Ts... components) {
        PhysicsCollider sensor(SphereShape{.Radius = radius}, {.BelongsTo = 2},
                               {.Response = CollisionResponse::RaiseTriggerEvents});
        Entity detector =
            all.Create(LocalTransform{}, LocalToWorld{}, SceneTag{match.Scene}, sensor,
                       DetectionTriggerData{radius}, TargetingRulesData{targets},
                       Buffer<DetectionTriggerStimulus>(), DetectionTriggerActivationRequest{},
                       MasterEntityData{master}, TeamData{Team::Team1}, std::move(components)...);
        all.SetEnabled<DetectionTriggerActivationRequest>(detector, false);
        PutAway(detector);
        all.Add(master, DetectorEntityData{detector});
        return detector;
    }
    Entity AddTarget(glm::vec3 position, glm::vec3 aimOffset = {}) {
        return match.AddHero(position, Team::Team2, AimTargetData{aimOffset}, AbilityTargetTag{});
    }
    void Use() {
        all.Add(ability, AbilityUseRequest{});
        match.Step();
    }
    std::vector<Entity> Requested() {
        std::vector<Entity> missiles;
        if (auto* request = all.Find<MissileLaunchRequest>(ability)) {
            for (const auto& entry : request->LaunchData)
                missiles.push_back(entry.LaunchEntity);
        }
        return missiles;
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
