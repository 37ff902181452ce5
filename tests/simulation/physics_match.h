// A world with real physics in which some systems of a match run, each where it stands in a match.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "engine/ecs/world.h"
#include "engine/physics/physics_systems.h"
#include "simulation/abilities/actions_block.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/character_movement.h"
#include "simulation/combat/health.h"
#include "simulation/combat/hero_tags.h"
#include "simulation/combat/invincibility.h"
#include "simulation/framework/match_log.h"
#include "simulation/framework/ownership.h"
#include "simulation/framework/system_order.h"
#include "simulation/framework/teams.h"
#include "simulation/setup/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

// The base World is constructed first, so Entities is ready when Scene and Level are made from it.
// Scene has to stay above Level, whose SceneTag refers to it.
class PhysicsMatch : public Engine::World {
public:
    Entity Scene = Entities.Create();
    Entity Level = Entities.Create(EnvironmentData{}, Buffer<MatchLogInfoData>{}, SceneTag{Scene},
                                   WorldBoundsData{{100, 100, 100}, 50});

    // The names pick systems out of the match's own order, while physics comes as a separate order
    // and runs whatever is picked.
    explicit PhysicsMatch(std::set<std::string_view> systems)
        : World("test", {Engine::Physics::Order, Pick(std::move(systems))}) {}

    void Step(int count = 1) {
        // One step is 0.02 seconds, so timeouts in tests are counted in these: 0.1 takes five.
        for (int i = 0; i < count; i++)
            Update(0.02);
    }

    /// Its top lies at height 0.
    Entity AddFloor() { return AddFixed({0, -0.5f, 0}, PhysicsCollider(BoxShape{.Size = {100, 1, 100}})); }
    // Without a velocity or a mass the thing is fixed in place.
    Entity AddFixed(glm::vec3 position, PhysicsCollider collider) {
        return Entities.Create(LocalTransform{position}, LocalToWorld{}, SceneTag{Scene},
                               std::move(collider));
    }
    /// Nothing pulls it down. It reports what it touches.
    template<class... Ts>
    Entity AddBody(glm::vec3 position, Ts... components) {
        // The radius of 0.5 is part of what tests measure: two such bodies touch when their
        // centres are 1 apart.
        PhysicsCollider ball(SphereShape{.Radius = 0.5f}, {},
                             {.Response = CollisionResponse::CollideRaiseCollisionEvents});
        return Entities.Create(LocalTransform{position}, LocalToWorld{}, SceneTag{Scene}, PhysicsVelocity{},
                               PhysicsMass::Of(ball, 1), PhysicsGravityFactor{0}, ball, TeleportationTag{},
                               std::move(components)...);
    }
    template<class... Ts>
    Entity AddHero(glm::vec3 position, Team team, Ts... components) {
        Entity hero = AddBody(position, CharacterTag{}, TeamData{team}, BodyStateData{}, AffectionData{},
                              CharacterMovementImmutableData{}, CharacterMovementDynamicData{},
                              MovementBlockData{}, HeroImmutableData{}, HeroDynamicDamageData{Damage(10)},
                              ActionsBlockData{}, std::move(components)...);
        // Health comes last, as it is added to an entity that already exists; heroes start with
        // 100 of 100.
        return WithHealth(hero);
    }
    Entity WithHealth(Entity entity, int hp = 100) {
        Entities.Add(entity, HpData{.Hp = hp, .MaxHp = hp});
        // HpData has to be on the entity before this call. The damage and healing buffers are
        // later looked up through that component.
        HpDataUtils::Init(Entities, entity);
        return entity;
    }

    template<class T>
    T& Get(Entity entity) {
        return Entities.Get<T>(entity);
    }
    glm::vec3& Position(Entity entity) { return Get<LocalTransform>(entity).Position; }
    glm::vec3& Velocity(Entity entity) { return Get<PhysicsVelocity>(entity).Linear; }
    /// What waits to be settled; nothing settles it here.
    std::vector<int> Hits(Entity entity) {
        std::vector<int> hits;
        // The buffer is only read, so hits stay listed in later calls.
        for (const DamageBuffer& hit : HpDataUtils::GetDamageBuffer(Entities, Get<HpData>(entity)))
            hits.push_back(hit.Data.Damage.Value());
        return hits;
    }

private:
    // Works on a copy of the match's order and only removes from it, so the remaining systems keep
    // their places however the set is sorted. A name that matches no system is ignored without a
    // word.
    static Engine::SystemOrder Pick(std::set<std::string_view> systems) {
        // These run in each such world, whether asked for or not; AddBody gives its bodies the
        // TeleportationTag that the second one is named for.
        systems.insert({"EnabledStateActualizationSystem", "TeleportationTagCleanupSystem"});
        Engine::SystemOrder order = SystemOrder;
        // Groups can themselves be members of other groups. Without their names in the set the
        // loop below would erase them too, and the systems inside would lose their place.
        for (const Engine::GroupOrder& row : SystemOrder.Groups)
            systems.insert(row.Group);
        for (Engine::GroupOrder& row : order.Groups)
            std::erase_if(row.Members, [&](const Place& place) { return !systems.contains(place.Name); });
        return order;
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
