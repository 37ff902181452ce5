// A hero who uses his abilities in a world with real physics.
#pragma once

#include "simulation/abilities/consumable_data.h"
#include "simulation/framework/controls.h"
#include "tests/log_lines.h"
#include "tests/simulation/physics_match.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AbilityUser : testing::Test {
    explicit AbilityUser(std::set<std::string_view> systems) : Match(std::move(systems)) {}

    LogLines Log;
    PhysicsMatch Match;
    EntityManager& All = Match.Entities;

    /// Faces +x, so that his left is +z, 1 metre above the ground at the origin. Nothing pulls him down.
    template<class... Ts>
    Entity AddHero(Ts... components) {
        Entity hero = Match.AddHero({0, 1, 0}, Team::Team1, ControlledHeroData{.InputData = {.Rotation = 90}},
                                    CharacterAbilitiesCollectionData{}, components...);
        All.Get<BodyStateData>(hero).IsCapsuleEnabled = true;
        All.Get<LocalTransform>(hero).Rotation = Math::FromEuler({0, 90, 0});
        return hero;
    }
    template<class... Ts>
    Entity AddAbility(Entity hero, Ts... components) {
        Entity ability =
            All.Create(OwnerCharacterImmutableData{hero}, AbilityImmutableData{.Cooldown = 3},
                       AbilityCooldownData{}, ActiveAbilityData{}, TeamData{Team::Team1}, components...);
        All.Get<CharacterAbilitiesCollectionData>(hero).Abilities.Add(ability);
        return ability;
    }
    void Use(Entity ability) {
        All.Add(ability, AbilityUseRequest{.IsManual = true});
        Match.Step();
    }
    /// It has just begun to.
    bool CoolsDown(Entity ability) {
        auto& cooldown = All.Get<AbilityCooldownData>(ability);
        return cooldown.IsActive && cooldown.RemainTime == 3;
    }
    InputCommandData& Input(Entity hero) { return All.Get<ControlledHeroData>(hero).InputData; }
};

inline void ExpectNear(const glm::vec3& value, const glm::vec3& expected, float tolerance = 0.001f) {
    EXPECT_NEAR(glm::distance(value, expected), 0, tolerance) << value.x << ' ' << value.y << ' ' << value.z;
}

} // namespace Quarvel::Gameplay::Core::Logic
