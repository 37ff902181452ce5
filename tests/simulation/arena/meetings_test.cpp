// Where the abilities of two heroes meet: whatever is used, past whatever somebody has placed or is himself,
// does what it does alone. The tables say what shall be otherwise.
#include "engine/random/random.h"
#include "simulation/consumables/wall.h"
#include "tests/simulation/fixtures/meeting.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// The values are powers of two, so several uses fit into one int and are tested with &. Shot |
// Blast | Throw is 1 + 4 + 8 = 13, and 13 & Lift (16) is 0.
enum Use { Shot = 1, Heal = 2, Blast = 4, Throw = 8, Lift = 16 };

/// How well it works: damage, health or height.
float Try(Meeting& match, Use use) {
    // Counts all that is missing from full health and not just this use's share, so the victim has
    // to be at full health when Try begins.
    auto hurt = [&] {
        return static_cast<float>(match.All.Get<HpData>(match.Victim).MaxHp - match.Hp(match.Victim));
    };
    switch (use) {
    case Shot:
        match.DrawWeapon(match.Attacker);
        match.StepSeconds(1.5f);
        // Without this the weapons would stay active into the uses that follow in the same match,
        // and their damage would be counted there.
        for (Entity weapon : match.Weapons())
            match.All.Remove<ActiveAbilityData>(weapon);
        return hurt();
    case Heal:
        // Lowered first so that there is room to heal; the same 100 is taken off the result, which
        // leaves just the gain.
        match.Hp(match.Attacker) = 100;
        match.UseAgain(match.Attacker, Packaged::Bloom);
        match.Step(5);
        return static_cast<float>(match.Hp(match.Attacker) - 100);
    case Blast:
        match.UseAgain(match.Attacker, Packaged::Salvo);
        match.StepSeconds(1);
        return hurt();
    case Throw:
        match.Put(match.Crates[1], {-16, 0, 10.5f});
        match.Step(5);
        // Heft takes two uses: the first picks up the crate put down before him, the second throws
        // it.
        match.UseAgain(match.Attacker, Packaged::Heft);
        match.StepSeconds(0.8f);
        match.UseAgain(match.Attacker, Packaged::Heft);
        match.StepSeconds(1);
        return hurt();
    case Lift:
        // The result is his height itself, not the gain. That does no harm, because the value it
        // is compared with was measured from the same place.
        match.Put(match.Attacker, Meeting::Spot + glm::vec3(-1.4f, 1, 0));
        match.UseAgain(match.Attacker, Packaged::Updraft);
        match.StepSeconds(2);
        return match.Position(match.Attacker).y;
    }
    return 0;
}

} // namespace

TEST(Meetings, WhatIsUsedWorksAsWellAsAlone) {
    // A fixed seed gives the same draws on each run, so a measured effect can't slip over a limit
    // by chance.
    Engine::Random::Seed(1);
    // The array lives to the end of the test and so outlasts all the matches made in the loops
    // below.
    LentAbility lent[] = {
        LentAbility(Packaged::Salvo),    LentAbility(Packaged::Bloom),   LentAbility(Packaged::Heft),
        LentAbility(Packaged::Updraft),  LentAbility(Packaged::Rampart), LentAbility(Packaged::Springboard),
        LentAbility(Packaged::Brambles), LentAbility(Packaged::Tumble),  LentAbility(Packaged::Veil)};
    // Heal and Lift are left out: no thing in the table is expected to stop them.
    constexpr int flying = Shot | Blast | Throw;
    struct {
        const char* Name;
        // Null means that nothing is placed; that row serves as the measure for the others.
        void (Meeting::*Place)(Entity hero) = nullptr;
        int EndsAtAllys = 0, EndsAtEnemys = 0, EndsAtOwn = 0; ///< what doesn't get past it
        // These uses are skipped, not expected to fail. Who holds a crate himself, for example,
        // isn't asked to throw another one.
        int ImpossibleWithOwn = 0;
        bool IsOnesSelf = false;    ///< and so never one's own
        bool IsLeftInPeace = false; ///< by whatever its own side uses
    } things[] = {
        {.Name = "nothing"},
        {.Name = "a hero",
         .Place = &Meeting::Stand,
         .EndsAtAllys = Throw,
         .EndsAtEnemys = flying,
         .IsOnesSelf = true},
        {.Name = "a veiled hero",
         .Place = &Meeting::Veil,
         .EndsAtAllys = Throw,
         .EndsAtEnemys = flying,
         .IsOnesSelf = true},
        {.Name = "a lying hero", .Place = &Meeting::Lie, .IsOnesSelf = true},
        {.Name = "a corpse", .Place = &Meeting::Die, .IsOnesSelf = true},
        {.Name = "a rolling hero",
         .Place = &Meeting::Roll,
         .EndsAtAllys = Throw,
         .EndsAtEnemys = flying,
         .IsOnesSelf = true},
        {.Name = "a rampart",
         .Place = &Meeting::BuildRampart,
         .EndsAtAllys = flying,
         .EndsAtEnemys = flying,
         .EndsAtOwn = flying,
         .IsLeftInPeace = true},
        {.Name = "an updraft",
         .Place = &Meeting::OpenUpdraft,
         .EndsAtAllys = Throw,
         .EndsAtEnemys = Throw,
         .EndsAtOwn = Throw,
         .ImpossibleWithOwn = Lift,
         .IsLeftInPeace = true},
        {.Name = "a springboard",
         .Place = &Meeting::LayBoard,
         .EndsAtAllys = Throw,
         .EndsAtEnemys = Throw,
         .EndsAtOwn = Throw,
         .IsLeftInPeace = true},
        {.Name = "a mine", .Place = &Meeting::SowMine, .IsLeftInPeace = true},
        {.Name = "a held crate",
         .Place = &Meeting::HoldCrate,
         .EndsAtAllys = flying,
         .EndsAtEnemys = flying,
         .ImpossibleWithOwn = Throw},
    };
    // Filled by the row "nothing", which therefore has to stay first. For a missing key operator[]
    // would give 0, and the other rows would be compared with that.
    std::map<Use, float> alone;
    for (const auto& thing : things) {
        struct {
            const char* Name;
            // A pointer to a member, because the entity it leads to differs from match to match
            // and the match is made only further down.
            Entity Meeting::*Hero;
            int Ends;
        } owners[] = {{"his own", &Meeting::Attacker, thing.EndsAtOwn},
                      {"an ally's", &Meeting::Ally, thing.EndsAtAllys},
                      {"an enemy's", &Meeting::SecondEnemy, thing.EndsAtEnemys}};
        for (const auto& [whose, owner, ends] : owners) {
            bool isOwn = owner == &Meeting::Attacker;
            // "Nothing" runs once, as his own; a hero's state runs for ally and enemy, since
            // nobody stands in his own way; a placed thing such as the rampart runs for all three.
            if (isOwn ? thing.IsOnesSelf : !thing.Place) continue;
            // One match serves all five uses, so the thing is placed once and has to last through
            // them.
            Meeting match;
            if (thing.Place) (match.*thing.Place)(match.*owner);
            for (Use use : {Shot, Heal, Blast, Throw, Lift}) {
                if (isOwn && (thing.ImpossibleWithOwn & use) != 0) continue;
                SCOPED_TRACE(fmt::format("use {0} past {1}, {2}", static_cast<int>(use), thing.Name, whose));
                // Both go back before he turns, because the turn is aimed at where the victim
                // stands at that moment.
                match.Return(match.Attacker);
                match.Return(match.Victim);
                match.Turn(match.Attacker, match.Position(match.Victim));
                // Taken before the use, to be compared with afterwards. With "nothing" there may
                // be no Thing whose position could be asked for.
                glm::vec3 place = match.Thing ? match.Position(match.Thing) : glm::vec3(0);
                float effect = Try(match, use);
                // In this row the effect is then compared with 0.6 of itself, which holds only
                // above zero. So a use that does nothing even when alone fails here already.
                if (!thing.Place) alone[use] = effect;
                // If a use does 1000 alone, it has to stay below 100 where it is stopped and above
                // 600 where it gets past. Anything in between fails either way.
                if ((ends & use) != 0)
                    EXPECT_LT(effect, 0.1f * alone[use]);
                else
                    EXPECT_GT(effect, 0.6f * alone[use]);
                // What an enemy has placed may well be damaged or pushed, so only things of one's
                // own side are checked for it.
                if (!thing.IsLeftInPeace || owner == &Meeting::SecondEnemy) continue;
                EXPECT_FALSE(match.All.IsDisabled(match.Thing));
                EXPECT_LT(glm::distance(match.Position(match.Thing), place), 0.1f);
            }
        }
    }
}

TEST(Meetings, EveryWeaponHitsWhoeverTouchesTheHerosFront) {
    LentAbility lent[] = {LentAbility(Packaged::Tumble), LentAbility(Packaged::Rampart)};
    // Counts through the ids, so the numbers from Kestrel to Wisp have to be heroes without a gap.
    for (int hero = Packaged::Kestrel; hero <= Packaged::Wisp; hero++) {
        Meeting match(hero);
        match.DrawWeapon(match.Attacker);
        /// He looks ahead; the body touches him, so many degrees aside.
        auto hits = [&](Entity body, glm::vec3 place, float distance, float angle) {
            // With an angle of 0 the body is straight in front of him. At 24 degrees and a
            // distance of 2 it is 2 * sin(24°) = 0.81 aside.
            glm::vec3 way = Math::FromEuler({0, 90 + angle, 0}) * Math::Forward;
            // Assigned from right to left: the maximum is raised first, then the health, so the
            // body outlives all the hits and its health never exceeds its maximum.
            int hp = match.Hp(body) = match.All.Get<HpData>(body).MaxHp = 100000;
            for (int i = 0; i < 60; i++) {
                // Both are put back before each step. Otherwise he would walk on or the bodies
                // would push each other apart, and the distance would no longer be the one asked
                // for.
                match.Put(match.Attacker, {-18, 1, 10.5f});
                match.Put(body, place + distance * way);
                match.Steer(match.Attacker, {-18, 1, 10.5f}, {0, 1, 10.5f});
                match.Step();
            }
            // Out of the way, so that it doesn't take the hits meant for the next body.
            match.Put(body, {-24, 1, -12});
            return match.Hp(body) < hp - 50;
        };
        match.Put(match.SecondEnemy, {-24, 1, -9});
        for (float angle : {0.0f, 40.0f, -40.0f})
            EXPECT_TRUE(hits(match.Victim, {-18, 1, 10.5f}, 0.71f, angle)) << hero << ", " << angle;
        for (float angle : {24.0f, -24.0f}) // only a marksman must look straight at who is near
            EXPECT_EQ(hits(match.Victim, {-18, 1, 10.5f}, 2, angle), hero != Packaged::Shrike)
                << hero << ", " << angle;
        for (float angle : {0.0f, 40.0f, -40.0f})
            EXPECT_TRUE(hits(match.Chest, {-18, 0, 10.5f}, 0.81f, angle)) << hero << ", " << angle;
        match.Roll(match.SecondEnemy);
        for (float angle : {0.0f, 40.0f, -40.0f})
            EXPECT_TRUE(hits(match.Thing, {-18, 0.8f, 10.5f}, 1.16f, angle)) << hero << ", " << angle;

        // A wall can't be moved to him.
        match.BuildRampart(match.Victim);
        // Its builder has to go, or the weapon could be aimed at him and not at the wall.
        match.Put(match.Victim, {-24, 1, -12});
        int hp = match.Hp(match.Thing);
        match.Put(match.Attacker, match.Position(match.Thing) + glm::vec3(-0.61f, 1, 0));
        match.StepSeconds(1.5f);
        EXPECT_LT(match.Hp(match.Thing), hp - 50) << hero;
    }
}

TEST(Meetings, EveryWeaponHitsWhomItsHeroSeesPastACorner) {
    for (int hero = Packaged::Kestrel; hero <= Packaged::Wisp; hero++) {
        Meeting match(hero);
        // Two metres long across his view, so it reaches one metre to either side of its middle.
        Entity wall = match.All.Create(LocalTransform{}, LocalToWorld{},
                                       PhysicsCollider(BoxShape{.Size = {0.2f, 3, 2}}));
        match.DrawWeapon(match.Attacker);
        /// The wall stands before him, so far aside.
        auto damagePast = [&](float aside) {
            glm::vec3 place{-18, 1, 10.5f}, enemy = place + glm::vec3(1.7f, 0, 0);
            match.Put(wall, place + glm::vec3(0.6f, 0, aside));
            int before = match.Hp(match.Victim) = match.All.Get<HpData>(match.Victim).MaxHp = 100000;
            for (int i = 0; i < 60; i++) {
                match.Put(match.Attacker, place);
                match.Put(match.Victim, enemy);
                match.Steer(match.Attacker, place, enemy);
                match.Step();
            }
            return before - match.Hp(match.Victim);
        };
        for (float side : {-1.0f, 1.0f}) {
            // With its middle 1.05 aside, the wall ends 0.05 short of the line from hero to enemy,
            // and he has to hit. At 0.9 it covers that line by 0.1, and not a single point of
            // damage may get through.
            EXPECT_GT(damagePast(1.05f * side), 50) << hero << ", " << side;
            EXPECT_EQ(damagePast(0.9f * side), 0) << hero << ", " << side;
        }
    }
}

TEST(Meetings, EveryWeaponHitsWhoeverLiesAtTheHerosFeet) {
    for (int hero = Packaged::Kestrel; hero <= Packaged::Wisp; hero++) {
        Meeting match(hero);
        match.Lie(match.Victim);
        match.DrawWeapon(match.Attacker);
        // A reference, so it follows the victim's health through the steps. It isn't refilled
        // between the parts, hence the large number.
        int& hp = match.Hp(match.Victim) = match.All.Get<HpData>(match.Victim).MaxHp = 100000;
        Entity ragdoll = match.All.Get<RagdollEntityData>(match.Victim).Entity;
        for (const BodyPartData& part : match.All.Get<RagdollChildEntityData>(ragdoll)) {
            int before = hp;
            for (int i = 0; i < 60; i++) {
                // He stands at this part, before the middle of the body, and looks past it.
                glm::vec3 place = match.Position(part.Entity), way = match.Position(match.Victim) - place;
                // The 0.01 keeps the vector from being zero when the part lies right at the middle
                // of the body, where normalize would divide by zero; then way becomes (1, 0, 0).
                way = glm::normalize(glm::vec3(way.x + 0.01f, 0, way.z));
                place = glm::vec3(place.x, 1, place.z) - 0.4f * way;
                match.Put(match.Attacker, place);
                // He looks 50 degrees away from the body, so the weapon has to reach it without
                // his facing it.
                match.Steer(match.Attacker, place, place + Math::FromEuler({0, 50, 0}) * way);
                match.Step();
            }
            EXPECT_LT(hp, before - 50) << hero << ", " << part.BoneId;
        }
    }
}

TEST(Meetings, NobodyFiresAtHisOwnSidesRampart) {
    LentAbility rampart(Packaged::Rampart);
    for (int hero : {Packaged::Lynx, Packaged::Pangolin, Packaged::Corona, Packaged::Bulwark}) {
        Meeting match(hero);
        match.BuildRampart(match.Ally);
        Entity wall = match.Thing;
        glm::vec3 place = match.Position(wall);
        int hp = match.Hp(wall);
        // Past its end he sees his enemy.
        match.Put(match.Attacker, place + glm::vec3(-1, 1, -2.6f));
        match.Put(match.Victim, place + glm::vec3(1.5f, 1, -2.9f));
        match.Turn(match.Attacker, match.Position(match.Victim));
        match.DrawWeapon(match.Attacker);
        match.StepSeconds(2);
        // Shows that he did fire; without it an untouched wall would prove nothing.
        EXPECT_LT(match.Hp(match.Victim), match.All.Get<HpData>(match.Victim).MaxHp - 100) << hero;
        EXPECT_EQ(match.Hp(wall), hp) << hero;
    }
}

TEST(Meetings, AHammerLeavesARampartWhereItStands) {
    LentAbility rampart(Packaged::Rampart);
    Meeting match(Packaged::Bulwark);
    match.BuildRampart(match.SecondEnemy);
    int hp = match.Hp(match.Thing);
    match.Put(match.Attacker, match.Position(match.Thing) + glm::vec3(-1, 1, 0));
    match.DrawWeapon(match.Attacker);
    match.StepSeconds(3);
    EXPECT_LT(match.Hp(match.Thing), hp);
    // The collider is an entity of its own, so a blow could push it away from the wall that is
    // seen. The two have to agree exactly.
    EXPECT_EQ(match.Position(match.All.Get<WallConsumableImmutableData>(match.Thing).ColliderEntity),
              match.Position(match.Thing));
}

TEST(Meetings, ShotsHitAChestThatLiesOnItsSide) {
    for (glm::vec3 angles : {glm::vec3(0), {90, 0, 0}, {0, 0, 90}, {180, 0, 0}}) {
        Meeting match;
        Entity chest = match.Chest;
        int hp = match.Hp(chest) = match.All.Get<HpData>(chest).MaxHp = 5000;
        match.Put(match.Victim, {-24, 1, -12}); // he would be aimed at, past it
        match.DrawWeapon(match.Attacker);
        for (int i = 0; i < 100; i++) {
            // Place and rotation are set again before each step, so that neither falling nor the
            // hits can change how it lies.
            match.Put(chest, Meeting::Spot + glm::vec3(0, 0.5f, 0));
            QuarTransformAspect(match.All, chest).SetWorldRotation(Math::FromEuler(angles));
            match.Step();
        }
        EXPECT_LT(match.Hp(chest), hp - 250) << angles.x << ", " << angles.z;
    }
}

TEST(Meetings, ARampartStandsInsideOfTheLevelsBorderWhereverItsHeroLooks) {
    constexpr float border = -10;
    LentAbility lent(Packaged::Rampart);
    Meeting match;
    Entity fence = match.All.Create(LocalTransform{}, LocalToWorld{},
                                    PhysicsCollider(BoxShape{.Size = {1, 20, 30}}), WorldBorderTag{});
    // The fence is 1 thick, so with its middle at -9.5 the side facing the hero is exactly at -10.
    // He stands at -11, one metre before it.
    match.Put(fence, {border + 0.5f, 0, Meeting::Spot.z});
    Entity hero = match.Ally, wall = match.Consumable(hero, Packaged::Rampart);
    const glm::vec3 place{border - 1, 1, Meeting::Spot.z};
    for (float yaw = 0; yaw < 360; yaw += 30) {
        match.Put(hero, place);
        match.Turn(hero, place + Math::FromEuler({0, yaw, 0}) * Math::Forward);
        // Put a second time so that he is exactly at this place, whatever the turning did to his
        // position.
        match.Put(hero, place);
        match.UseAgain(hero, Packaged::Rampart);
        QuarTransformAspect stands(match.All, wall);
        const float width = match.All.Get<WallConsumableImmutableData>(wall).WallData.Size.x;
        // Both ends are checked, since a slanting wall may have its middle inside and one end
        // beyond the border.
        for (float end : {-width / 2, width / 2})
            EXPECT_LT((stands.WorldPosition() + stands.Right() * end).x, border + 0.01f) << yaw;
        EXPECT_GE(glm::dot(stands.Forward(), stands.WorldPosition() - place), 0) << yaw << ": behind him";
    }
}

TEST(Meetings, WhatIsPutDownStandsOnTheGround) {
    LentAbility lent[] = {LentAbility(Packaged::Rampart), LentAbility(Packaged::Springboard),
                          LentAbility(Packaged::Updraft)};
    for (bool isCrate : {true, false}) {
        for (auto place : {&Meeting::BuildRampart, &Meeting::LayBoard, &Meeting::OpenUpdraft}) {
            Meeting match;
            if (isCrate) {
                match.Put(match.Crates[0], Meeting::Spot);
                match.Step(3);
            } else {
                // This has to come before the ally's own thing, because match.Thing below is meant
                // to be the one put down last.
                match.BuildRampart(match.SecondEnemy);
            }
            (match.*place)(match.Ally);
            // On top of the crate or the other rampart it would be higher than 0.
            EXPECT_NEAR(match.Position(match.Thing).y, 0, 0.01f) << isCrate;
        }
    }
}
