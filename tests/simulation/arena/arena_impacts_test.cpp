// What loose things do to heroes on the packaged arena.
#include <gmock/gmock.h>

#include "simulation/basics/entity_names.h"
#include "simulation/combat/invincibility.h"
#include "simulation/hazards/explosions.h"
#include "tests/simulation/fixtures/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

class ArenaImpacts : public testing::Test {
protected:
    // Members are initialized from top to bottom, and the ones below are read from the match, so
    // it has to stay first.
    ArenaMatch match{{Packaged::Kestrel, Packaged::Bulwark}};
    EntityManager& all = match.All;
    Entity victim = match.Heroes()[0], enemy = match.Heroes()[1];

    // Four seconds bring the heroes into play. The victim is then put outside his base and the
    // match is stepped until his protection has gone, as no collision could be seen to hurt him
    // before.
    ArenaImpacts() {
        match.StepSeconds(4);
        Place(victim, {-18, 1, -6});
        while (all.Has<InvincibilityData>(victim)) // his base protects him for a while
            match.Step();
    }

    // Gives the first moving body whose debug name begins with the name. Finding none throws,
    // which ends the test there.
    Entity Find(const std::string& name) {
        for (auto [body, velocity] : all.Each<const PhysicsVelocity>()) {
            if (EntityUtils::GetDebugName(all, body).starts_with(name)) return body;
        }
        throw std::invalid_argument("no " + name);
    }
    void Place(Entity body, const glm::vec3& position) {
        QuarTransformAspect(all, body).SetWorldPosition(position);
        all.Get<PhysicsVelocity>(body) = {};
    }
    // Borrows an explosion whose source belongs to the owner, so that the hits count as his, and
    // sets it up anew before setting it off. The method has to return void, because FAIL() returns
    // from it.
    void Explode(Entity owner, const glm::vec3& position) {
        for (auto [explosion, source] : all.Each<const ExplosionSourceEntityData>()) {
            auto* ownerOfSource = all.Find<OwnerCharacterDynamicData>(source.Entity);
            if (ownerOfSource && ownerOfSource->Entity == owner) {
                ExplosionUtils::SetupExplosion(all, explosion, {Damage(100), 350, 3.5f});
                ExplosionUtils::TryActivate(all, explosion, position);
                return;
            }
        }
        FAIL() << "there is nothing to explode";
    }
    /// By bodies that hit him, and by whom.
    std::unordered_map<Entity, int> DamageByCollisions() {
        // Only physics collisions are added up, so what the explosion itself does to him stays
        // out.
        std::unordered_map<Entity, int> damage;
        for (const DamageHistory& hit : HpDataUtils::GetDamageHistoryBuffer(all, all.Get<HpData>(victim))) {
            if (hit.DamageData.ImpactSource == ImpactSource::PhysicsCollision)
                damage[hit.DamageData.DamageDealerEntity] += hit.DamageData.Damage.Value();
        }
        return damage;
    }
    bool IsUp() { return all.Get<BodyStateData>(victim).CurrentState == EBodyState::Default; }
};

} // namespace

TEST_F(ArenaImpacts, ACrateThatAnExplosionThrowsHurtsAndKnocksDown) {
    Place(Find("Crate"), {-18, 0, 0});
    match.Step(10);
    // Seen from the victim at z -6, the blast at z 1 is behind the crate at z 0 and so throws it
    // at him.
    Explode(enemy, {-18, 0.4f, 1});
    match.Step(40);
    EXPECT_FALSE(IsUp());
    auto damage = DamageByCollisions();
    // The size is checked first, because damage[enemy] would add a missing enemy with 0.
    EXPECT_EQ(damage.size(), 1u);
    EXPECT_GT(damage[enemy], 100);
    EXPECT_LT(damage[enemy], 450);
}

TEST_F(ArenaImpacts, WhomACrateKillsIsBeatenByItsThrower) {
    // The test above expects such a crate to take more than 100, so 20 can't outlast it.
    all.Get<HpData>(victim).Hp = 20;
    Place(Find("Crate"), {-18, 0, 0});
    match.Step(10);
    Explode(enemy, {-18, 0.4f, 1});
    match.Step(40);
    ASSERT_TRUE(all.Has<KillerData>(victim));
    EXPECT_EQ(all.Get<KillerData>(victim).Killer, enemy);
}

TEST_F(ArenaImpacts, RunningIntoThingsAndFallingOnThemHurtsNobody) {
    int hp = all.Get<HpData>(victim).Hp;
    for (std::string name : {"Crate", "Ball"}) {
        Entity thing = Find(name);
        Place(thing, {-18, 0, -6});
        Place(victim, {-18, 1, -1});
        for (int i = 0; i < 150; i++) {
            // The thing may roll away when he runs into it, so its place is read anew before each
            // step.
            match.Steer(victim, match.Position(thing), match.Position(thing));
            match.Step();
            ASSERT_TRUE(IsUp()) << name;
        }
        Place(victim, match.Position(thing) + glm::vec3(0, 5, 0));
        match.Step(100);
        ASSERT_TRUE(IsUp()) << name;
    }
    EXPECT_EQ(all.Get<HpData>(victim).Hp, hp);
}
