/*
 * Bakes authoring components from small pieces of JSON and checks what arrives in the data that
 * the systems read. Each piece names only a few settings, so the other expectations pin down the
 * defaults. Most tests need just the baked component; the one for the ball also runs the config's
 * Init against a real entity manager, because the link to the hero is made there. The last test
 * asks the same authoring components for the numbers shown in the lobby, where preset assets have
 * to be put in through type information.
 */
#include <gmock/gmock.h>

#include "engine/ecs/transform.h"
#include "engine/scenes/assets.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/match_params.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/logic_config.h"
#include "simulation/movement/blink.h"
#include "simulation/movement/gravity_lift.h"
#include "simulation/movement/jetpack.h"
#include "simulation/movement/jump_pad.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/physics/physics_material.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/baked.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

TEST(SelfAbilityAuthoring, ValuesReachTheirSystems) {
    auto blink = BakedData<BlinkAbilityImmutableData>("BlinkAbilityAuthoring", R"({"_blinkTime": 0.2})");
    EXPECT_EQ(blink.BlinkTime, 0.2f);
    EXPECT_EQ(blink.BlinkMaxHeight, 10);
    // A filter that is not given is the default one, while the filter kept in the dynamic data
    // starts as Zero.
    EXPECT_EQ(blink.LayersFilter, CollisionFilter());
    EXPECT_EQ(BakedData<BlinkAbilityDynamicData>("BlinkAbilityAuthoring", "{}").CollisionFilter,
              CollisionFilter::Zero());

    auto fly = BakedData<JetpackFlyImmutableData>(
        "JetpackFlyAbilityAuthoring",
        R"({"_jumpForceDuration": 2, "_jumpCurve": {"Keys": [{"Time": 0, "Value": 3}, {"Time": 1, "Value": 3}]}})");
    EXPECT_EQ(fly.JumpTime, 2);
    EXPECT_EQ(fly.JumpCurve.Evaluate(0.5f), 3);
    EXPECT_TRUE(fly.HorizontalForceDependsOnMovementVelocity);
    auto slide =
        BakedData<JetpackSlideImmutableData>("JetpackSlideAbilityAuthoring", R"({"_slideForce": 5})");
    EXPECT_EQ(slide.SlideForce, 5);
    EXPECT_EQ(slide.StartSlideJump, glm::vec3(0, 100, 0));
    // A missing curve counts as a constant 1, so the slide has its full force throughout.
    EXPECT_EQ(slide.SlideCurve.Evaluate(0.5f), 1) << "without a curve";

    auto pad = BakedData<JumpPadAbilityData>("JumpPadAbilityAuthoring", R"({"JumpForce": [0, 9, 4]})");
    EXPECT_EQ(pad.JumpForce, glm::vec3(0, 9, 4));
    EXPECT_EQ(pad.MaximumDeployDistance, 10);
    EXPECT_EQ(pad.UngroundTime, 0.3f);

    auto lift = BakedData<GravityLiftAbilityImmutableData>(
        "GravityLiftAbilityAuthoring", R"({"_maxHeight": 6, "_deploymentTime": 0.5, "_duration": 8})");
    EXPECT_EQ(lift.ElevationParameters.MaxHeight, 6);
    EXPECT_EQ(std::pair(lift.DeploymentTime, lift.Duration), std::pair(0.5f, 8.0f));
    // The elevation parameters have fields of the same names, but the two times go to the ability
    // alone and these stay at 0.
    EXPECT_EQ(lift.ElevationParameters.DeploymentTime + lift.ElevationParameters.Duration, 0);
}

TEST(SelfAbilityAuthoring, ABallIsLinkedToItsHero) {
    auto ability = BakedData<TurnToBallAbilityImmutableData>(
        "TurnToBallAbilityAuthoring", R"({"_abilitySettings": {"Mass": 90, "CollisionDamageMult": 3}})");
    EXPECT_EQ(ability.Mass, 90);
    // The mass is taken over from the settings, the multiplier of 3 is not: the ability holds 1.
    EXPECT_EQ(ability.CollisionDamageMult, 1);
    auto ball = BakedData<ComponentDataContainer<BallConsumableImmutableData>>(
        "TurnToBallAbilityAuthoring", R"({"_ballSettings": {"FinalRadius": 0.7}})");
    EXPECT_EQ(ball.Data.FinalRadius, 0.7f);

    // Init demands a storage, but nothing here depends on the binding of a player, so it does
    // nothing.
    struct NoStorage : ILogicComponentStorage {
        void BindPlayerId(int, int) override {}
    } storage;
    ContentObject object{{"ConsumableLogicConfig", "{}"}, {"BallConsumableAuthoring", "{}"}};
    EntityManager entities;
    Entity entity = object.Bake(entities);
    EXPECT_TRUE(entities.Has<HpData>(entity) && entities.Has<LocalTransform>(entity));
    CommandBuffer commands(entities);
    auto* config = object.Object.Find<BaseLogicConfig<ConsumableConfig::InitData>>();
    // The config works on the entity, buffer and manager given here, so this has to come before
    // Init. The link is read only after the commands have been played.
    config->SetManager({entity, &commands, &entities});
    config->Init(storage, {.NetworkId = 9, .HeroNetworkId = 4});
    commands.Play();
    // The 4 of the hero, not the ball's own 9.
    EXPECT_EQ(entities.Get<LinkToTargetData>(entity).NetworkId, 4);
}

TEST(SelfAbilityAuthoring, TelekinesisSeesEverythingAndHoldsWhatItIsTold) {
    auto grab = BakedData<TelekinesisImmutableData>(
        "TelekinesisAbilityAuthoring",
        R"({"CarrySettings": {"GrabForce": 7}, "ThrowSettings": {"ThrowVelocity": 9}})");
    // Without settings it may grab nothing, yet its view is blocked or met by everything: the one
    // filter is Zero, the other the default.
    EXPECT_EQ(grab.GrabCollisionFilter, CollisionFilter::Zero());
    EXPECT_EQ(grab.GrabVisibilityFilter, CollisionFilter());
    EXPECT_EQ(grab.GrabConeParameters.HorizontalAngle, 45);
    EXPECT_EQ(std::pair(grab.CarryData.GrabForce, grab.ThrowData.ThrowVelocity), std::pair(7.0f, 9.0f));
}

TEST(SelfAbilityAuthoring, TheLobbySeesWhatAbilitiesDo) {
    // Asks through the interface, so it works for whichever component of the object offers the
    // numbers.
    auto shown = [](const ContentObject& object) {
        return object.Object.Find<IMatchAbilityParamProvider>()->GetValue(HeroNumbers(0.5f), 1);
    };
    // The same whole 2 that a force wave with this multiplier heals in AForceWaveHealsAndExplodes.
    EXPECT_EQ(shown({{"ForceWaveAbilityAuthoring", R"({"_selfHealMultiplier": 0.25})"}}),
              std::pair(2.0f, 2.0f));
    EXPECT_EQ(shown({{"TurnToBallAbilityAuthoring", "{}"}}), std::pair(0.0f, 0.0f)) << "without presets";
    ContentObject ball{{"TurnToBallAbilityAuthoring", R"({"_abilitySettings": {"Mass": 5}})"}};
    SceneComponent& component = *ball.Object.Find<SceneComponent>();
    // Sets a reference field by its name, as the presets are assets and not part of the JSON. T
    // must be the type the field refers to, because the cast is unchecked, and a name that matches
    // no field changes nothing.
    auto refer = [&]<class T>(std::string_view name, T* target) {
        for (const Engine::Field& field : component.TypeInfo().Fields->Record().Fields) {
            if (field.Name == name)
                *static_cast<Ref<T>*>(field.In(component.TypeInfo().FieldsIn(component))) = target;
        }
    };
    refer("_generalDamagePreset", Assets::Load<CollisionDamagePreset>("Presets/Materials/HeroImpacts"));
    refer("_ballCustomPhysicsMaterialPreset",
          Assets::Load<CustomPhysicsMaterialPreset>("Presets/Materials/Ball"));
    // A mass of 5 falls below the lower end of the preset's damage, so that least value of 45 is
    // shown.
    EXPECT_EQ(shown(ball), std::pair(45.0f, 45.0f)) << "by its mass alone it would do less than the least";
}
