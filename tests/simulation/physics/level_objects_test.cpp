// What lies about in a level: capsules to be picked up, things that break.
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Heroes stand around one capsule while the trigger, duration and apply systems run. No system
// named here settles healing, so it stays in the heroes' buffers and the tests change Hp by hand.
struct Capsules : testing::Test {
    PhysicsMatch Match{
        {"DetectionTriggerSystem", "DurationSystem", "CapsuleApplySystem", "DetectionTriggerCleanupSystem"}};
    EntityManager& All = Match.Entities;

    /// Three metres around the middle of the world.
    template<class T>
    Entity AddCapsule(T content, float timeout) {
        PhysicsMaterial sensor{.Response = CollisionResponse::RaiseTriggerEvents};
        Entity capsule = Match.AddFixed({}, PhysicsCollider(SphereShape{.Radius = 3}, {}, sensor));
        All.Add(capsule, DetectionTriggerData{});
        All.Add(capsule, TargetingRulesData{});
        All.Add(capsule, Buffer<DetectionTriggerStimulus>());
        All.Add(capsule, DetectionTriggerActivationRequest{});
        All.Add(capsule, CapsuleContainerData{timeout});
        All.Add(capsule, DurationData{timeout, 0});
        All.Add(capsule, content);
        return capsule;
    }
    // Reading does not empty the buffer, so a later call lists the earlier amounts again.
    std::vector<int> Healed(Entity hero) {
        std::vector<int> amounts;
        for (const HealingBuffer& healing : HpDataUtils::GetHealingBuffer(All, Match.Get<HpData>(hero))) {
            EXPECT_EQ(healing.Data.HealSource, HealSource::MedkitHeal);
            amounts.push_back(healing.Data.Value);
        }
        return amounts;
    }
    /// The hero is elsewhere; a part of its ragdoll lies here.
    void LayDown(Entity hero, glm::vec3 position) {
        // Fifty metres is far outside the capsule's radius of 3, so only the ragdoll part can
        // touch it. The part leads to the hero by way of root, whose MasterEntityData names the
        // hero.
        Match.Position(hero) = {50, 0, 0};
        Entity root = All.Create(MasterEntityData{hero});
        Match.AddBody(position, RagdollPartData{root, {}});
    }
};

} // namespace

TEST_F(Capsules, AMedKitIsForTheFirstWhoIsWounded) {
    Entity healthy = Match.AddHero({-2, 0, 0}, Team::Team1), dead = Match.AddHero({2, 0, 0}, Team::Team1);
    Entity wounded = Match.AddHero({0, 0, 2}, Team::Team2), later = Match.AddHero({0, 0, -2}, Team::Team2);
    Match.Get<HpData>(dead).Hp = 0;
    // One missing point is enough to be served, and the heal is still the full 40, not cut down to
    // the 1 that is missing.
    Match.Get<HpData>(wounded).Hp = 99;
    // The greater need does not win: this hero has to wait until the kit is ready again.
    Match.Get<HpData>(later).Hp = 1;
    Entity kit = AddCapsule(MedKitData{HealType::HpValue, 0, 40}, 0.09f);
    Match.Step(5);
    EXPECT_THAT(Healed(wounded), ElementsAre(40));
    // Five steps of 0.02 make 0.1, more than the timeout of 0.09. Time can remain only if the
    // countdown has lost four steps at most.
    EXPECT_GT(Match.Get<DurationData>(kit).RemainingDuration, 0);
    // The queued 40 never reaches Hp here. Without this line the hero would still count as wounded
    // and could take the kit again.
    Match.Get<HpData>(wounded).Hp = 100;
    LayDown(later, {0, 0, -2});
    Match.Step(2);
    EXPECT_THAT(Healed(later), ElementsAre(40));
    EXPECT_THAT(Healed(wounded), ElementsAre(40));
    EXPECT_THAT(Healed(healthy), IsEmpty());
    EXPECT_THAT(Healed(dead), IsEmpty());
}

TEST_F(Capsules, AShareOfTheHealthMayBeTooLittle) {
    Entity hero = Match.AddHero({}, Team::Team1);
    Match.Get<HpData>(hero).Hp = 1;
    Entity kit = AddCapsule(MedKitData{.Type = HealType::Percent, .HealPercent = 0.9f}, 10);
    // Neither share heals: 0.9 percent of 100 is less than one whole point, and infinity gives no
    // usable amount.
    for (float percent : {0.9f, std::numeric_limits<float>::infinity()}) {
        Match.Get<MedKitData>(kit).HealPercent = percent;
        Match.Step(2);
        EXPECT_THAT(Healed(hero), IsEmpty());
        // No countdown has begun, so the kit was not spent and the same one can be tried again.
        EXPECT_EQ(Match.Get<DurationData>(kit).RemainingDuration, 0);
    }
    // The fraction is dropped, so 25.9 becomes 25. The share cannot be one of the current health,
    // since a quarter of 1 would give nothing.
    Match.Get<MedKitData>(kit).HealPercent = 25.9f;
    Match.Step(2);
    EXPECT_THAT(Healed(hero), ElementsAre(25));
}

TEST_F(Capsules, AChargeFillsOneUltimate) {
    // Ability 0 is no ultimate, so the charges passed in begin at index 1.
    auto addHero = [&](glm::vec3 position, std::initializer_list<float> charges) {
        CharacterAbilitiesCollectionData abilities{{All.Create(AbilityImmutableData{})}};
        for (float charge : charges)
            abilities.Abilities.Add(All.Create(UltimateAbilityDynamicData{charge}));
        return Match.AddHero(position, Team::Team1, abilities);
    };
    auto charge = [&](Entity hero, int ability) {
        Entity entity = Match.Get<CharacterAbilitiesCollectionData>(hero).Abilities[ability];
        return Match.Get<UltimateAbilityDynamicData>(entity).ChargeProgress;
    };
    // A charge of 0.9995 already counts as full, so this hero leaves the capsule to the other.
    // There the ultimate at 1 is passed over and the next one, at 0.5, is filled.
    Entity full = addHero({-2, 0, 0}, {0.9995f}), rolling = addHero({50, 0, 0}, {1, 0.5f, 0.25f});
    // The hero himself is out of reach; a body that names him as its owner collects for him.
    Match.AddBody({2, 0, 0}, HeroControllableEntityTag{}, OwnerCharacterImmutableData{rolling});
    AddCapsule(UltimateChargeData{}, 10);
    Match.Step(3);
    EXPECT_EQ(charge(full, 1), 0.9995f);
    EXPECT_EQ(charge(rolling, 2), 1);
    EXPECT_EQ(charge(rolling, 3), 0.25f);
    auto& log = Match.Get<Buffer<MatchLogInfoData>>(Match.Level);
    // One pickup leaves one entry, under the hero's name and not that of the body that touched the
    // capsule.
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].LogType, MatchLogType::UltimateChargeCollect);
    EXPECT_EQ(log[0].Owner, rolling);
}

TEST(BreakableObjects, LeaveTheirPiecesWhereTheyStood) {
    PhysicsMatch match{{"BreakableObjectSystem"}};
    EntityManager& all = match.Entities;
    Entity output = all.Create(Buffer<SyncEnabledStateOutput>());
    auto add = [&](int id, int hp, const Buffer<BreakableObjectBrokenPart>& pieces = {}) {
        Entity object = match.AddBody({}, BreakableObjectTag{}, EnabledStateTag{}, SyncEnabledStateTag{},
                                      NetworkData{id}, pieces);
        return match.WithHealth(object, hp);
    };
    // Built from the innermost outwards, because each object lists pieces that must already exist:
    // the crate holds the board, and the board holds the splinter.
    Entity splinter = add(1, 5), board = add(2, 5, {{splinter, false, {0, 2, 0}}});
    Entity crate = add(3, 5, {{board, false, {0, 0, 1}, {0, 30, 0}}});
    // Pieces wait switched off in both ways, by their enabled state and as entities, until the
    // object that holds them breaks.
    for (Entity hidden : {splinter, board}) {
        all.SetEnabled<EnabledStateTag>(hidden, false);
        all.SetDisabled(hidden, true);
    }
    // Takes the buffer's content and leaves it empty, so each call tells only what changed since
    // the one before.
    auto told = [&] {
        std::vector<std::pair<int, bool>> switches;
        for (const auto& change : std::exchange(match.Get<Buffer<SyncEnabledStateOutput>>(output), {}))
            switches.emplace_back(change.NetworkId, change.Data);
        return switches;
    };

    match.Get<HpData>(crate).Hp = 1;
    // The crate is moved after its pieces were listed, so their places have to be worked out from
    // its pose when it breaks.
    match.Get<LocalTransform>(crate) = {{5, 1, 0}, 1, Math::FromEuler({0, 90, 0})};
    match.Step(2);
    EXPECT_THAT(told(), IsEmpty());
    match.Get<HpData>(crate).Hp = 0;
    match.Step();
    EXPECT_THAT(told(), ElementsAre(std::pair(3, false), std::pair(2, true)));
    EXPECT_TRUE(all.IsDisabled(crate));
    EXPECT_FALSE(all.IsDisabled(board));
    EXPECT_TRUE(all.IsDisabled(splinter));
    // The offset (0, 0, 1) is turned with the crate: 90 degrees about y carries z onto x, which
    // gives 5 + 1 = 6. The piece's own 30 degrees are added to the crate's 90.
    EXPECT_LT(glm::distance(match.Position(board), glm::vec3(6, 1, 0)), 0.001f);
    EXPECT_NEAR(Math::ToEuler(match.Get<LocalTransform>(board).Rotation).y, 120, 0.01f);

    // The crate still has 0 health. Were it to break again, the board would be put back at x = 6.
    match.Position(board) = {-5, 0, 0};
    match.Step(2);
    EXPECT_EQ(match.Position(board).x, -5) << "a thing breaks once";
    // Health below zero breaks a thing just as zero does. The splinter's offset points along y, so
    // the board's turn about y does not change it.
    match.Get<HpData>(board).Hp = -1;
    match.Step();
    EXPECT_THAT(told(), ElementsAre(std::pair(2, false), std::pair(1, true)));
    EXPECT_LT(glm::distance(match.Position(splinter), glm::vec3(-5, 2, 0)), 0.001f);
}
