// What authored components of bodies and of level objects become.
#include <gmock/gmock.h>

#include "engine/ecs/transform.h"
#include "engine/physics/physics_authoring.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/navigation/grid_data.h"
#include "simulation/physics/contact_rules.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/physics/throw_data.h"
#include "simulation/setup/authoring/breakable_part_authoring.h"
#include "simulation/setup/authoring/detection_trigger_authoring.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/level_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/baked.h"
#include "tests/simulation/fixtures/items.h"

using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A test turns authored components into entities and then reads the components those entities
// carry. Bake is enough for a single component, while Add and BakeTree serve objects that need
// several components or children. Init is a second stage that runs the logic authoring of an
// object on an entity that exists already. Messages collect in Log, and Take empties it, so a test
// that reads it twice sees the second time just what came in between.
struct Authoring : testing::Test {
    LogLines Log;
    EntityManager All;

    Entity Bake(std::string_view name, std::string_view fields = "{}") {
        return BakeComponent(All, name, fields);
    }

    // The name must be one that ContentTypes knows, since the result of Find is dereferenced at
    // once. The component is added first and the JSON is then read into the fields of that added
    // component, so the returned reference can still be changed before the bake.
    SceneComponent& Add(SceneObject& object, std::string_view name, std::string_view fields = "{}") {
        const ContentType& type = *ContentTypes::Find(name);
        SceneComponent& component = object.Add(type);
        Json::Read(fields, *type.Fields, type.FieldsIn(component));
        return component;
    }
    /// The entity of the top object.
    Entity BakeTree(SceneObject& top) {
        // The baker is asked for the entity after the whole tree has been baked, because it is the
        // one that knows which entity stands for which object.
        Baker baker(All, All.Create());
        baker.Bake(top);
        return baker.GetEntity(&top);
    }
    /// What a match adds to an entity that is made from the object.
    void Init(SceneObject& object, Entity entity) {
        CommandBuffer commands(All);
        // Authoring components on children are found too, and they are given the same entity as
        // those of the top object. What they record in the command buffer takes effect at Play, so
        // without that call the tests would read an entity that has not changed.
        for (auto* authoring : object.FindAllInTree<BaseLogicAuthoring>())
            authoring->Init({entity, &commands, &All});
        commands.Play();
    }
};

} // namespace

TEST_F(Authoring, HeroesWaitElsewhereThanTheirTemplate) {
    ContentObject hero{{"HeroLogicConfig", "{}"}};
    hero.Object.SetPosition({3, 0, 5});
    // The second bake shows that the first left nothing behind that would move the next hero. Both
    // must stand at (0, 10, 0), although the template stands at (3, 0, 5).
    for (int i = 0; i < 2; i++)
        EXPECT_EQ(All.Get<LocalTransform>(hero.Bake(All)).Position, glm::vec3(0, 10, 0));
    EXPECT_EQ(hero.Object.Position(), glm::vec3(3, 0, 5)) << "the lobby shows the same template";
}

TEST_F(Authoring, BodiesAreAuthored) {
    Entity hit = Bake("CollisionEffectAuthoring", R"({"_effectType": "Metal"})");
    EXPECT_EQ(All.Get<CollisionEffectData>(hit).MinVelocitySq, 25);
    EXPECT_EQ(All.Get<CollisionEffectData>(hit).EffectId, 3);
    // Without an effect type there is nothing to play, so the component leaves no data at all
    // instead of data with an empty effect.
    EXPECT_FALSE(All.Has<CollisionEffectData>(Bake("CollisionEffectAuthoring")));
    EXPECT_EQ(All.Get<CollisionKnockbackData>(Bake("CollisionKnockbackAuthoring")).MinKnockbackDamage, 100);
    EXPECT_THAT(Items(All.Get<IgnoreCollisionData>(Bake("IgnoreCollisionAuthoring")).Settings), IsEmpty());
    // 18 is 16 + 2, two flags in one number, which must come out as Owner and TeamAlly together.
    Entity ignoring = Bake("IgnoreCollisionAuthoring", R"({"_ignoreSettings": [
        {"IgnoringType": 18, "AffectedEntities": 2}]})");
    EXPECT_EQ(All.Get<IgnoreCollisionData>(ignoring).Settings[0].IgnoringType,
              EEntityRelations::Owner | EEntityRelations::TeamAlly);
    EXPECT_TRUE(All.Get<PhysicsThrowOptions>(Bake("PhysicsThrowOptionsAuthoring")).ClearStickyData);
    EXPECT_EQ(All.Get<JacobianModificationData>(
                     Bake("JacobianModificationAuthoring", R"({"_data": {"InverseInertiaFactor": 0.5}})"))
                  .InverseInertiaFactor,
              0.5f);
}

// A shape that raises collision events is needed for incoming damage. The cases go through a
// fitting shape, a shape with the default response, no shape, a data container and a component
// that is switched off.
TEST_F(Authoring, ABodyTakesDamageOnlyIfItNoticesCollisions) {
    // The text goes through fmt::format, so doubled braces stand for single ones in the JSON. The
    // one plain pair, after _useAsDataContainer, is replaced by true or false.
    const char* material = R"({{"_customPhysicsMaterialSettings": {{"CanReceiveCollisionDamage": true,
        "UseOutgoingCollisionDamageModifiers": true, "ImpactSettingsArray": [{{"ImpactSource": "Melee"}}]}},
        "_useAsDataContainer": {}}})";
    // A null shape leaves the shape component out, whereas "{}" adds one with its default
    // response. These are two different mistakes of an author, and they have two different
    // messages.
    auto bake = [&](const char* shape, bool isContainer = false, bool isEnabled = true) {
        SceneObject crate("Crate");
        if (shape) Add(crate, "PhysicsShapeAuthoring", shape);
        Add(crate, "CustomPhysicsMaterialAuthoring", fmt::format(fmt::runtime(material), isContainer))
            .SetEnabled(isEnabled);
        return BakeTree(crate);
    };
    using Incoming = IncomingCollisionReactionMaterialData;
    Entity crate = bake(R"({"Response": "CollideRaiseCollisionEvents"})");
    EXPECT_EQ(All.Get<Incoming>(crate).MinCollisionDamage, 1);
    EXPECT_EQ(All.Get<Incoming>(crate).DamageWindowDuration, 0.5);
    // This is the float 0.1f written out as a double. The comparison is exact, so a plain 0.1
    // would not match, while the 0.5 above has no such remainder.
    EXPECT_EQ(All.Get<Incoming>(crate).ContactWindowDuration, 0.10000000149011612);
    EXPECT_FLOAT_EQ(All.Get<Incoming>(crate).MassDamageCurve.Evaluate(0.5f), 0.5f);
    EXPECT_EQ(All.Get<OutgoingCollisionReactionMaterialData>(crate).DamageMultiplier, 1);
    EXPECT_EQ(All.Get<Buffer<ImpactReactionMaterialData>>(crate).size(), 1u);
    EXPECT_THAT(Log.Take(), IsEmpty());

    // Dealing damage does not depend on the shape: the outgoing half is baked even though the
    // incoming half is refused.
    Entity silent = bake("{}");
    EXPECT_FALSE(All.Has<Incoming>(silent));
    EXPECT_TRUE(All.Has<OutgoingCollisionReactionMaterialData>(silent));
    // The entity is of no interest here, just the second message it leaves in the log.
    bake(nullptr);
    EXPECT_THAT(
        Log.Take(),
        ElementsAre("Collision damage settings error at Crate: PhysicsShapeAuthoring component should have "
                    "'CollideRaiseCollisionEvents' collision response value (current value is 'Collide')",
                    "Collision damage settings error: PhysicsShapeAuthoring component is required at Crate"));

    // A container needs no shape, because it does not collide itself. It holds the settings
    // wrapped in ComponentDataContainer, and the bare component must stay away so that the holder
    // does not react to collisions.
    Entity container = bake(nullptr, true);
    EXPECT_TRUE(All.Has<ComponentDataContainer<Incoming>>(container));
    EXPECT_FALSE(All.Has<Incoming>(container));
    EXPECT_FALSE(All.Has<Buffer<ImpactReactionMaterialData>>(bake("{}", true, false))) << "switched off";
}

TEST_F(Authoring, ExplosivesAreAuthored) {
    SceneObject mine("Mine");
    Add(mine, "PhysicsShapeAuthoring", R"({"Response": "CollideRaiseCollisionEvents"})");
    Add(mine, "ExplodeOnImpactAuthoring");
    EXPECT_TRUE(All.Has<ExplodeOnImpact>(BakeTree(mine)));
    // Bake makes an object with this one component and no shape, so the request is refused and the
    // message calls the object by the name "Object".
    EXPECT_FALSE(All.Has<ExplodeOnImpact>(Bake("ExplodeOnImpactAuthoring")));
    EXPECT_THAT(
        Log.Take(),
        ElementsAre(
            "Failed to setup explosion-on-impact for Object: PhysicsShapeAuthoring component is required"));

    using Timer = AutomaticExplodableActivationImmutableData;
    EXPECT_EQ(All.Get<Timer>(Bake("AutomaticExplosionTimerAuthoring", R"({"_autoexplosionTime": 3})")).Time,
              3);
    // As a data container the timer must not run on the ability. It is stored wrapped, and
    // AbilitiesHandOnWhatTheirConsumablesNeed in the tests of the first step shows how consumables
    // receive it.
    Entity ability = Bake("AutomaticExplosionTimerAuthoring", R"({"_isDataContainer": true})");
    EXPECT_TRUE(All.Has<ComponentDataContainer<Timer>>(ability));

    // This one is a real asset, so the 350 below is authored in Props/Barrel and has to be changed
    // here when the asset changes.
    Entity barrel = BakeTree(*Assets::Load<SceneObject>("Props/Barrel"));
    EXPECT_TRUE(All.Get<ExplosionDynamicData>(barrel).Params.DamageValue.IsFromModifier);
    EXPECT_EQ(All.Get<ExplosionDynamicData>(barrel).Params.DamageValue.Value(), 350);
    EXPECT_FALSE(All.IsEnabled<ExplosionNetworkTrigger>(barrel));
    // Whatever the barrel may have logged is dropped here, so that the count below belongs to the
    // single bake between the two calls.
    Log.Take();
    EXPECT_FALSE(All.Has<ExplosionBarrelImmutableData>(Bake("ExplosionBarrelAuthoring")));
    EXPECT_EQ(Log.Take().size(), 1u) << "it must have a filter";
}

// The trigger gets an entity of its own that follows the mine. It begins both disabled and with
// its state switched off, so it notices nothing until something turns it on.
TEST_F(Authoring, ADetectorWaitsForItsOwner) {
    SceneObject object("Mine");
    Add(object, "DetectionTriggerAuthoring", R"({"_radius": 3, "_triggerTags": ["ExplosionTrigger"],
        "_targetingRules": {"ValidTargets": 32}})");
    // The mine is created by hand and not baked, so what the test finds comes from Init. It
    // carries a SceneTag as an entity of a loaded scene would.
    Entity mine = All.Create(SceneTag{All.Create()});
    Init(object, mine);
    Entity detector = All.Get<DetectorEntityData>(mine).Entity;
    EXPECT_TRUE(All.IsDisabled(detector));
    EXPECT_FALSE(All.IsEnabled<EnabledStateTag>(detector));
    EXPECT_EQ(All.Get<TransformAlwaysPairingData>(detector).TargetToFollow, mine);
    auto& collider = All.Get<PhysicsCollider>(detector);
    EXPECT_EQ(collider.Filter, CollisionFilter::Zero()) << "nobody said whom it notices";
    EXPECT_EQ(collider.Find<SphereShape>()->As<SphereShape>()->Radius, 3);
    EXPECT_EQ(collider.Parts[0].Material.Response, CollisionResponse::RaiseTriggerEvents);
    EXPECT_THAT(Items(All.Get<GameplayTagInitializationData>(detector).Tags),
                ElementsAre(EGameplayTag::ExplosionTrigger));
}

// Unlike the mine above, these three need no second entity: DetectorEntityData points back at the
// entity itself, which is enabled at once.
TEST_F(Authoring, PickUpsAndZonesAreTheirOwnDetectors) {
    for (const char* name : {"CapsuleContainerAuthoring", "SafeZoneAuthoring", "LaserAuthoring"}) {
        SceneObject object;
        Add(object, name);
        Entity entity = BakeTree(object);
        // The targeting rules are checked before Init runs, since they come from baking, while the
        // link to the detector and the enabled state are checked after it.
        EXPECT_TRUE(All.Has<TargetingRulesData>(entity)) << name;
        Init(object, entity);
        EXPECT_EQ(All.Get<DetectorEntityData>(entity).Entity, entity) << name;
        EXPECT_TRUE(All.IsEnabled<EnabledStateTag>(entity)) << name;
    }
    EXPECT_EQ(All.Get<MedKitData>(Bake("MedKitAuthoring")).HealHpValue, 100);
}

// The same tree is baked twice, first with the reference left empty and then with it filled in. An
// empty reference gives no launch timer, so a thrower without a throwable never begins to count.
TEST_F(Authoring, AThrowerNeedsSomethingToThrow) {
    SceneObject top;
    SceneObject& ball = top.AddChild("Ball");
    auto& thrower = Add(top, "DynamicBodyThrowerAuthoring", R"({"_launchParams": {"LinearVelocity": 12}})");
    EXPECT_FALSE(All.Has<LaunchTimerData>(BakeTree(top)));
    struct {
        Ref<SceneObject> Throwable;
    } target{&ball};
    // A reference to an object of this tree is written straight into the field, which is looked up
    // by name through the type information. If the field were renamed, the loop would pass without
    // writing and the checks after the second bake would fail.
    for (const Field& field : thrower.TypeInfo().Fields->Record().Fields) {
        if (field.Name == "_throwable")
            *static_cast<Ref<SceneObject>*>(field.In(thrower.TypeInfo().FieldsIn(thrower))) =
                target.Throwable;
    }
    Entity entity = BakeTree(top);
    // The authored velocity is one number and the baked one is a vector: 12 becomes (0, 0, 12),
    // along the z axis.
    EXPECT_EQ(All.Get<DynamicBodyThrowerData>(entity).LaunchData.LinearVelocity, glm::vec3(0, 0, 12));
    EXPECT_EQ(All.Name(All.Get<DynamicBodyThrowerData>(entity).ThrowableEntity), "Ball");
    EXPECT_TRUE(All.Has<LocalToWorld>(entity)) << "it throws from where it stands";
}

// Distances holds the lengths between neighbouring points, one fewer than there are points. From
// (0, 0, 0) to (3, 0, 4) it is the root of 9 + 16, which is 5, and the next leg rises by 5, so
// Length is 10.
TEST_F(Authoring, PointsOfAMode) {
    const char* points = R"({"Points": [[0, 0, 0], [3, 0, 4], [3, 5, 4]]})";
    auto& path = All.Get<MovableCapturePointData>(Bake("MovableCapturePointDataAuthoring", points));
    EXPECT_THAT(Items(path.Distances), ElementsAre(5, 5));
    EXPECT_EQ(path.Length, 10);
    // Half of the points are needed, rounded up. Three points need 2 where rounding down would
    // give 1, and four need 2 where a majority would ask for 3. No points need none.
    for (auto [count, needed] : {std::pair(0, 0), std::pair(1, 1), std::pair(3, 2), std::pair(4, 2)}) {
        std::string list;
        for (int i = 0; i < count; i++)
            list += i ? ", [1, 1, 1]" : "[1, 1, 1]";
        Entity flash = Bake("FlashPointAuthoring", fmt::format(R"({{"Points": [{}]}})", list));
        EXPECT_EQ(All.Get<FlashPointScoreData>(flash).PointsToWin, needed) << count;
        EXPECT_EQ(All.Get<FlashPointData>(flash).PointsPositions.size(), static_cast<std::size_t>(count));
    }
    Entity hero = Bake("CharacterGemsStorageAuthoring");
    EXPECT_TRUE(All.IsEnabled<HeroInBarriers>(hero));
    EXPECT_TRUE(All.Has<Buffer<CharacterGem>>(hero));
}

// The ratio stays at about 66.67 while the size is cut to 66 whole cells. Taking the ratio from
// the size again would lose the fraction and shift positions far from the start. MaxIndex is 66 *
// 66 = 4356, the number of cells, while the last index counted from zero is 4355.
TEST_F(Authoring, TheGridKeepsTheFractionOfItsRatio) {
    Entity entity = Bake("GridAuthoring", R"({"Nodes": [{"position": [1, 2, 3], "edges":
        [{"nodeIndex": 5, "weight": 0.5}]}]})");
    auto& grid = All.Get<GridData>(entity);
    EXPECT_EQ(grid.GridSize, glm::ivec2(66, 66));
    EXPECT_EQ(grid.MaxIndex, 4356);
    EXPECT_FLOAT_EQ(grid.WorldToGridRatio.x, 66.666664f);
    EXPECT_EQ(grid.WorldBoundsStartXZ, glm::vec2(-50));
    auto& node = All.Get<Buffer<Pathfinding::Node>>(entity)[0];
    EXPECT_EQ(node.Edges[0].Index, 5);
    EXPECT_EQ(node.Position, glm::vec3(1, 2, 3));

    // An objective ignores its authored cost: 7 goes in and 1 comes out. The springboard below,
    // which names no type, keeps its CostWithGems, and type 0 bakes no modifier.
    Entity objective = Bake("AIGridModifierAuthoring", R"({"Type": "Objective", "Cost": 7})");
    EXPECT_EQ(All.Get<GridCostModifierData>(objective).Modifier.Cost, 1);
    Entity springboard = Bake("AIGridModifierAuthoring", R"({"CostWithGems": 8})");
    EXPECT_EQ(All.Get<GridCostModifierData>(springboard).Modifier.Cost, 1);
    EXPECT_EQ(All.Get<GridCostModifierData>(springboard).Modifier.CostWithGems, 8);
    EXPECT_FALSE(All.Has<GridCostModifierData>(Bake("AIGridModifierAuthoring", R"({"Type": 0})")));
}

// Offsets of a piece are relative to the whole. The shed is turned by 90 degrees and the roof by
// 30 within it, so in the world the roof is turned by 120, yet 30 must be stored. The shed's place
// at x = 10 must not show up either.
TEST_F(Authoring, PiecesKnowTheirPlaceInTheWhole) {
    SceneObject shed("Shed");
    shed.LocalPosition = {10, 0, 0};
    shed.LocalRotation = Math::FromEuler({0, 90, 0});
    Add(shed, "BreakablePartAuthoring", R"({"_maxHp": 70})");
    SceneObject& roof = shed.AddChild("Roof");
    roof.LocalPosition = {0, 3, 1};
    roof.LocalRotation = Math::FromEuler({0, 30, 0});
    // With no hit points of its own the roof gets no HpData, and its bar is hidden.
    Add(roof, "BreakablePartAuthoring", R"({"IsStatic": true, "_maxHp": 0})");
    // The sign has no BreakablePartAuthoring, so it must not be counted among the pieces.
    shed.AddChild("Sign");
    Entity whole = BakeTree(shed);
    EXPECT_EQ(All.Get<HpData>(whole).Hp, 70);
    auto& pieces = All.Get<Buffer<BreakableObjectBrokenPart>>(whole);
    ASSERT_EQ(pieces.size(), 1u);
    EXPECT_TRUE(pieces[0].IsStatic);
    EXPECT_NEAR(glm::distance(pieces[0].PositionOffset, glm::vec3(0, 3, 1)), 0, 1e-5);
    EXPECT_NEAR(pieces[0].RotationOffset.y, 30, 1e-3);
    EXPECT_FALSE(All.Has<HpData>(pieces[0].Entity));
    EXPECT_TRUE(roof.Find<BreakablePartAuthoring>()->HideBar());
    EXPECT_FALSE(shed.Find<BreakablePartAuthoring>()->HideBar());
}

TEST_F(Authoring, NamesAndLinks) {
    EXPECT_EQ(All.Get<EntityNameInitializationData>(
                     Bake("EntityNameAuthoring", R"({"HasCustomName": true, "CustomName": "Bob"})"))
                  .Value,
              "Bob");
    EXPECT_FALSE(All.Has<SceneObjectLinkedData>(Bake("SceneIdLinkAuthoring")));
    EXPECT_EQ(All.Get<SceneObjectLinkedData>(Bake("SceneIdLinkAuthoring", R"({"_linkId": 4})")).LinkedId, 4);
    EXPECT_TRUE(All.IsDisabled(Bake("StartDisabledAuthoring")));
}

// GoogleTest does not let TEST and TEST_F share a suite name, so this test has its own suite and
// makes its own log and entities. One tag that cannot be fulfilled keeps the whole tag component
// from being baked.
TEST(TagAuthoring, RefusesATargetWithoutAnAimPoint) {
    LogLines log;
    EntityManager entities;
    Entity target = BakeComponent(entities, "TagAuthoring", R"({"_tags": ["AbilityTarget"]})");
    EXPECT_FALSE(entities.Has<GameplayTagInitializationData>(target));
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("without an AimTargetAuthoring")));
}
