/*
 * Checks how the state of a hero becomes animation parameters and how a pose gets back to its
 * bones. Movement, weapon aim and ability use end up as requests in buffers on the hero, one
 * buffer per parameter type, and a step hands them to the animation controller stored there. Tests
 * without a controller read the buffers through Asked. The others put in AnimationSpy, which
 * writes down the calls as text and returns a pose set by the test.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/physics/body.h"
#include "simulation/abilities/ability_animation.h"
#include "simulation/animation/runtime_storage.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/shared/ability_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using enum EAnimationParameter;

namespace {

/// Notes what it is told.
struct AnimationSpy : IAnimationRuntimeController {
    std::vector<std::string> Told;
    // Covers the four parameter types. A reset goes through this list, so the lines expected in
    // the reset test follow its order.
    std::vector<Param> Params{{EAnimationParameter::Fire, EAnimationParameterType::Trigger},
                              {EAnimationParameter::Land, EAnimationParameterType::Trigger},
                              {EAnimationParameter::IsGrounded, EAnimationParameterType::Boolean},
                              {EAnimationParameter::TauntIndex, EAnimationParameterType::Integer},
                              {EAnimationParameter::AimWeight, EAnimationParameterType::Float}};
    // Handed out unchanged by LastSimulationResult, as Update does nothing here.
    std::vector<QuarvelAnimationBoneData> Pose;

    // The name of the parameter fills the first braces and the values fill the rest, so SetFloat
    // with 0 gives "ForwardSpeed 0.00". The format arrives as an argument, which is why it needs
    // fmt::runtime and is checked only when it runs.
    template<class... Ts>
    void Note(const char* format, AnimationParameterKey key, Ts... values) {
        auto name = Engine::EnumText(std::get<EAnimationParameter>(key));
        Told.push_back(fmt::format(fmt::runtime(format), name, values...));
    }
    std::span<const Param> ListParams() const override { return Params; }
    // True for parameters outside Params too. ForwardSpeed is not listed there, yet its request is
    // told.
    bool HasParameter(EAnimationParameter) const override { return true; }
    int GetParameterId(EAnimationParameter) const override { return 0; }
    int GetMax(EAnimationParameterType) const override { return 0; }
    int GetNetworkIndex(EAnimationParameterType, int) const override { return 0; }
    int GetParameterId(EAnimationParameterType, int) const override { return 0; }
    void SetTrigger(AnimationParameterKey key) override { Note("{}!", key); }
    void ResetTrigger(AnimationParameterKey key) override { Note("no {}", key); }
    void SetBool(AnimationParameterKey key, bool value) override { Note("{} {}", key, value); }
    void SetInt(AnimationParameterKey key, int value) override { Note("{} {}", key, value); }
    void SetFloat(AnimationParameterKey key, float value) override { Note("{} {:.2f}", key, value); }
    void Update(float, float) override {}
    std::span<const QuarvelAnimationBoneData> LastSimulationResult() override { return Pose; }
    float LayerWeight(std::string_view) const override { return 0; }
};

struct CharacterAnimation : testing::Test {
    TestWorld world{"CharacterMovementAnimationSystem", "WeaponAbilityAnimationSystem",
                    "AbilityAnimationSystem", "CharacterAnimationParametersApplicationSystem",
                    "CharacterAnimationSystem"};
    EntityManager& entities = world.Entities;
    // The hero faces +x and aims from y = 1.5, its height of 1 plus the offset of 0.5, so targets
    // at 1.5 are level with it. The three speeds differ, so that a mix-up of directions shows.
    // Aiming reaches 1 at 45 degrees sideways and 2 at 80 degrees up or down.
    Entity hero = entities.Create(
        LocalTransform{{0, 1, 0}, 1, Math::FromEuler({0, 90, 0})}, LocalToWorld{}, PhysicsVelocity{},
        ControlledHeroData{}, ActiveHeroTag{}, AnimationDynamicData{},
        AnimationImmutableData{.ForwardMovementSpeed = 5,
                               .BackMovementSpeed = 2,
                               .SideMovementSpeed = 4,
                               .HorizontalAimMaxAngle = 45,
                               .HorizontalAimMaxParameterValue = 1,
                               .AimStartPointOffset = {0, 0.5f, 0},
                               .VerticalAimMaxAngle = 80,
                               .VerticalAimMaxParameterValue = 2},
        Buffer<AnimationTriggerParameterChangeRequest>(), Buffer<AnimationBoolParameterChangeRequest>(),
        Buffer<AnimationIntParameterChangeRequest>(), Buffer<AnimationFloatParameterChangeRequest>());

    /// What the last request for the parameter asks for.
    float Asked(EAnimationParameter parameter) {
        // NAN fails both EXPECT_NEAR and EXPECT_EQ, so a request that was never made cannot pass
        // for a zero.
        float value = NAN;
        // Runs to the end without a break, because a later request for the same parameter replaces
        // an earlier one.
        for (auto& request : entities.Get<Buffer<AnimationFloatParameterChangeRequest>>(hero)) {
            if (request.Name == parameter) value = request.Value;
        }
        return value;
    }
    // The local pointer ends with this call. The reference stays good through the share held by
    // the component on the hero, so that component must stay in place while the test uses it.
    AnimationSpy& Spy() {
        auto spy = std::make_shared<AnimationSpy>();
        entities.Add(hero, QuarvelAnimationRuntimeStorage{spy});
        return *spy;
    }
};

} // namespace

TEST_F(CharacterAnimation, LegsGoTheWayTheBodyMoves) {
    // The expected values are parts of the full speed in that direction: 2.5 of 5 forward is 0.5,
    // 2 of 2 backward is -1, and 4 of 4 sideways is 1 or -1. Vertical speed does not count, as the
    // cases with -9 and 3 show.
    struct Case {
        glm::vec3 Velocity;
        float Forward, Strafe;
    };
    // The hero faces +x, with -z to its right.
    for (const Case& c : {Case{{0, -9, 0}, 0, 0}, Case{{2.5f, 3, 0}, 0.5f, 0}, Case{{-2, 0, 0}, -1, 0},
                          Case{{0, 0, -4}, 0, 1}, Case{{0, 0, 4}, 0, -1}}) {
        entities.Get<PhysicsVelocity>(hero).Linear = c.Velocity;
        world.Step();
        EXPECT_NEAR(Asked(ForwardSpeed), c.Forward, 1e-5);
        EXPECT_NEAR(Asked(StrafeSpeed), c.Strafe, 1e-5);
    }
}

TEST_F(CharacterAnimation, TheBodySaysHowFastItTurnsAlsoWhileItRuns) {
    auto& movement = entities.GetOrAdd<CharacterMovementDynamicData>(hero);
    // 180 degrees per second make a full turn value of 1: 90 gives 0.5, and 900 would give 5 but
    // is held at 1. Speed changes nothing, so 90 gives 0.5 at rest and at 4.
    struct Case {
        float DegreesPerSecond, Speed, Turn;
    };
    for (const Case& c :
         {Case{0, 0, 0}, Case{90, 0, 0.5f}, Case{-90, 0.5f, -0.5f}, Case{900, 0, 1}, Case{90, 4, 0.5f}}) {
        movement.TargetRotationSpeed = c.DegreesPerSecond;
        entities.Get<PhysicsVelocity>(hero).Linear.x = c.Speed;
        world.Step();
        EXPECT_NEAR(Asked(TurnSpeed), c.Turn, 1e-5);
    }
}

TEST_F(CharacterAnimation, WeaponPointsAtItsTarget) {
    Entity target = entities.Create(LocalTransform{}, LocalToWorld{});
    // AimTimer counts down to zero, so -1 means that aiming is complete and the weight is 1, not
    // more.
    Entity gun = entities.Create(WeaponDynamicData{.AimTimer = -1}, WeaponImmutableData{.AimTime = 2},
                                 AimLogicData{.AttackerCharacter = hero}, ActiveAbilityData{});
    // Angles are divided by the limits of the hero. Half to the left is atan(3.7279 / 9) = 22.5
    // degrees, and 22.5 / 45 gives -0.5. The target to the right is at 90 degrees and is held at
    // 1. Straight up and down go past 80 degrees and are held at 2 and -2, with no sideways part.
    struct Case {
        const char* Name;
        glm::vec3 Place;
        float Horizontal, Vertical;
    };
    for (const Case& c : {Case{"ahead", {9, 1.5f, 0}, 0, 0}, Case{"to the right", {0, 1.5f, -9}, 1, 0},
                          Case{"half to the left", {9, 1.5f, 3.7279f}, -0.5f, 0},
                          Case{"above", {0, 9, 0}, 0, 2}, Case{"below", {0, -9, 0}, 0, -2}}) {
        entities.Get<LocalTransform>(target).Position = c.Place;
        entities.Get<WeaponDynamicData>(gun).Target = target;
        world.Step();
        EXPECT_NEAR(Asked(AimWeight), 1, 1e-5) << c.Name;
        EXPECT_NEAR(Asked(AimHorizontal), c.Horizontal, 1e-4) << c.Name;
        EXPECT_NEAR(Asked(AimVertical), c.Vertical, 1e-4) << c.Name;
    }

    auto& weapon = entities.Get<WeaponDynamicData>(gun);
    // Assigning the whole struct also drops the target from the loop, so the aim has to come from
    // LastTargetPos while AimStayTimer runs. With 0.5 s of 2 s left, the weight is 1 - 0.5 / 2 =
    // 0.75.
    weapon = {.AimTimer = 0.5f, .AimStayTimer = 1, .LastTargetPos = {0, 1.5f, 9}};
    world.Step();
    EXPECT_NEAR(Asked(AimWeight), 0.75, 1e-5);
    EXPECT_EQ(Asked(AimHorizontal), -1);
    // An aim time of zero must not end in a division by zero: the weight is 0.
    entities.Get<WeaponImmutableData>(gun).AimTime = 0;
    world.Step();
    EXPECT_EQ(Asked(AimWeight), 0);
    // Once the stay time is over, the last position no longer counts and the aim goes back to the
    // middle.
    weapon.AimStayTimer = 0;
    world.Step();
    EXPECT_EQ(Asked(AimHorizontal), 0);
}

TEST_F(CharacterAnimation, RequestsReachTheAnimationInOrder) {
    AnimationSpy& animation = Spy();
    using namespace QuarvelAnimationParameterUtils;
    // Asked for as integer, bool, trigger, but told as triggers, bools, integers, floats: the
    // order holds inside a type and not between types. The two Fire requests must keep theirs, or
    // the trigger would stay set. The three floats come from the movement of the hero in the same
    // step.
    SetInt(entities, hero, TauntIndex, 3);
    SetBool(entities, hero, IsGrounded, true);
    SetTrigger(entities, hero, Fire);
    ResetTrigger(entities, hero, Fire);
    world.Step();
    EXPECT_THAT(animation.Told, ElementsAre("Fire!", "no Fire", "IsGrounded true", "TauntIndex 3",
                                            "ForwardSpeed 0.00", "StrafeSpeed 0.00", "TurnSpeed 0.00"));
}

TEST_F(CharacterAnimation, ResetBringsTheDefaultsAndNothingElse) {
    AnimationSpy& animation = Spy();
    // None is passed over, and of the two entries for IsGrounded the first one counts.
    AnimationParameterSettings defaults{{{.Name = Land},
                                         {.Name = AimWeight, .ValueFloat = 0.5f},
                                         {.Name = None},
                                         {.Name = IsGrounded, .ValueBool = true},
                                         {.Name = IsGrounded, .ValueBool = false}}};
    entities.Get<AnimationImmutableData>(hero).DefaultAnimationParameters =
        AnimationParameterSettingsHelper::ToAnimationData(defaults);
    entities.Get<AnimationDynamicData>(hero).IsResetRequested = true;
    // Asked for before the reset and missing from the expected lines: a reset drops the requests
    // that are waiting.
    QuarvelAnimationParameterUtils::SetTrigger(entities, hero, Hit);
    world.Step();
    // Parameters without a default are cleared, so Fire is reset and TauntIndex becomes 0. The
    // usual speed requests are missing in this step as well.
    EXPECT_THAT(animation.Told,
                ElementsAre("no Fire", "Land!", "IsGrounded true", "TauntIndex 0", "AimWeight 0.50"));
    // The flag is used up by one step, so the reset does not repeat.
    EXPECT_FALSE(entities.Get<AnimationDynamicData>(hero).IsResetRequested);
}

TEST_F(CharacterAnimation, HeroShowsThatItUsesAnAbility) {
    AnimationData start{.TriggerParams = {{Ability1Start, true}}, .FloatParams = {{PistolWeight, 1}}};
    AnimationData end{.TriggerParams = {{Ability1End, true}}};
    // The ability holds both animations and the phase of the request picks one. The owner
    // component leads to the hero, whose buffers get the parameters.
    Entity ability =
        entities.Create(AbilityOwnerAnimationData{start, end}, OwnerCharacterImmutableData{hero});
    auto& triggers = entities.Get<Buffer<AnimationTriggerParameterChangeRequest>>(hero);
    entities.Add(ability, AbilityUseRequest{.Phase = EAbilityUsagePhase::Start});
    world.Step();
    EXPECT_EQ(triggers.back().Name, Ability1Start);
    EXPECT_EQ(Asked(PistolWeight), 1);
    entities.Add(ability, AbilityUseRequest{.Phase = EAbilityUsagePhase::End});
    world.Step();
    EXPECT_EQ(triggers.back().Name, Ability1End);
}

TEST_F(CharacterAnimation, BonesTakeThePose) {
    Entity pelvis = entities.Create(LocalTransform{}), head = entities.Create(LocalTransform{});
    // The offset goes to the root bone only: the pelvis lands at (1, 2 - 1, 3), while the head
    // keeps (4, 5, 6) from the pose.
    Entity keeper = entities.Create(BonesCollectionData{
        .PositionOffset = {0, -1, 0}, .RootBone = pelvis, .Bones = {{true, 2, pelvis}, {true, 5, head}}});
    entities.Add(hero, BoneKeeperEntityData{keeper});
    AnimationSpy& animation = Spy();
    // Entries find their bone by id and not by position in the list. Id 1 has no bone here and is
    // passed over.
    animation.Pose = {{1, {9, 9, 9}}, {2, {1, 2, 3}, Math::Identity, 1}, {5, {4, 5, 6}, Math::Identity, 2}};
    world.Step();
    EXPECT_EQ(entities.Get<LocalTransform>(pelvis).Position, glm::vec3(1, 1, 3));
    EXPECT_EQ(entities.Get<LocalTransform>(head).Position, glm::vec3(4, 5, 6));
    EXPECT_EQ(entities.Get<LocalTransform>(head).Scale, 2);

    // Id 2 is missing now. It is logged, and the head stays where it was although the pose has an
    // entry for its id 5.
    animation.Pose = {{3, {0, 0, 0}}, {5, {0, 0, 0}}};
    LogLines log;
    world.Step();
    EXPECT_THAT(log.Texts, ElementsAre("2"));
    EXPECT_EQ(entities.Get<LocalTransform>(head).Position, glm::vec3(4, 5, 6));
}
