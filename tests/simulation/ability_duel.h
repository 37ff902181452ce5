// Two heroes on the packaged arena who use nothing but their abilities.
#pragma once

#include <gtest/gtest.h>

#include "simulation/abilities/ability_utils.h"
#include "simulation/bots/agent_data.h"
#include "simulation/combat/invincibility.h"
#include "tests/simulation/arena_match.h"

namespace Quarvel::Gameplay::Core::Logic {

/// For a while, every Kestrel has an ability that no hero brings with him.
struct LentAbility {
    // The list belongs to the loaded asset and not to one match. The destructor takes away the
    // last entry, so loans that overlap must end in reverse order, as local variables do.
    std::vector<int>& Abilities =
        Assets::Load<SceneObject>("Characters/Kestrel")->Find<HeroSharedEntityComponent>()->Abilities;

    explicit LentAbility(int id) { Abilities.push_back(id); }
    ~LentAbility() { Abilities.pop_back(); }
};

// Keeps everything else quiet, so that a change of health comes from the ability under test. A
// test looks the ability up by its id, uses it and steps on.
struct Duel : ArenaMatch {
    Entity Attacker, Victim, Ally;

    /// The attacker and his victim stand on open ground, 13 metres apart; his ally, if there is one, beside
    /// the victim. All have put their weapons away.
    explicit Duel(int attacker, bool hasAlly = false)
        : ArenaMatch(hasAlly ? std::vector<Player>{attacker, Kestrel, Kestrel}
                             : std::vector<Player>{attacker, Kestrel}) {
        // Without agents the heroes do only what a test tells them. The list is complete before
        // the first one is destroyed, so the query doesn't change while it runs.
        for (Entity agent : All.Each<With<AIAgentData>, IncludeDisabled>().ToList())
            All.Destroy(agent);
        StepSeconds(4);
        std::vector<Entity> heroes = Heroes();
        Attacker = heroes[0];
        Victim = heroes[1];
        Ally = hasAlly ? heroes[2] : Entity();
        for (Entity weapon : Weapons())
            All.Remove<ActiveAbilityData>(weapon);
        QuarTransformAspect(All, Attacker).SetWorldPosition({-18, 1, 10.5f});
        QuarTransformAspect(All, Victim).SetWorldPosition({-5, 1, 10.5f});
        if (Ally) QuarTransformAspect(All, Ally).SetWorldPosition({-8, 1, 8.5f});
        for (Entity hero : heroes) {
            All.Remove<InvincibilityData>(hero); // from the safe zone
            // Health that grows back would blur the damage read from Hp.
            All.Get<HealthRegenerationData>(hero).BuffableHealthPercentRegen = {};
        }
        Face();
    }

    std::vector<Entity> Weapons() {
        std::vector<Entity> weapons = All.Each<With<AbilityImmutableData>, IncludeDisabled>().ToList();
        std::erase_if(weapons, [this](Entity e) { return !All.Get<AbilityImmutableData>(e).IsWeapon; });
        return weapons;
    }
    void DrawWeapon(Entity hero) {
        for (Entity weapon : Weapons()) {
            // The id comes from the hero's player, not from the hero.
            if (All.Get<OwnerCharacterImmutableData>(weapon).Entity == hero)
                All.Add(weapon, ActiveAbilityData{All.Get<NetworkData>(PlayerOf(hero)).Id});
        }
    }
    void Face() {
        // Each is steered to where he already stands, so he only turns. The ally isn't turned.
        for (int i = 0; i < 50; i++) {
            Steer(Attacker, Position(Attacker), Position(Victim));
            Steer(Victim, Position(Victim), Position(Attacker));
            Step();
        }
    }
    // Finds enabled abilities of the attacker only, and returns an empty entity if none has this
    // id.
    Entity Ability(int id) {
        for (auto [ability, data, owner] :
             All.Each<const AbilityImmutableData, const OwnerCharacterImmutableData>()) {
            if (data.AbilityId == id && owner.Entity == Attacker) return ability;
        }
        return {};
    }
    bool CanUse(Entity ability) { return AbilityUtils::CanAbilityBeUsed(All, ability); }
    void Use(Entity ability) {
        // A failed ASSERT leaves just this method; the calling test goes on.
        ASSERT_TRUE(CanUse(ability));
        AbilityUtils::AddUseRequest(All, ability, true);
        Step(3);
        EXPECT_FALSE(CanUse(ability)) << "it cools down";
    }
    int& Hp(Entity hero) { return All.Get<HpData>(hero).Hp; }
};

} // namespace Quarvel::Gameplay::Core::Logic
