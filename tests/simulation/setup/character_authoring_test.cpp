/*
 * Builds one object called Hero from named authoring components, bakes it and reads the components
 * of the resulting entity. Tests add components first, then call Bake, or Init where the logic
 * authoring has to run on the baked entity as well. The object, the entities and the log live as
 * long as the test, so an object can be baked again after a change, and messages pile up in the
 * order in which they came.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/physics/physics_authoring.h"
#include "foundation/characters/character_settings.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/heroes/character_animation.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/shared/hero_tags.h"
#include "tests/log_lines.h"

using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// What an object of the content becomes when nothing but its components is authored.
struct CharacterAuthoring : testing::Test {
    SceneObject object{"Hero"};
    EntityManager entities;
    LogLines log;

    SceneComponent& Add(const char* name) { return object.Add(*ContentTypes::Find(name)); }
    // The entity is taken as the last one of the manager, which also holds those of earlier bakes.
    // A test that bakes twice thus gets the newer hero.
    Entity Bake() {
        Baker(entities, entities.Create()).Bake(object);
        return entities.All().back();
    }
    // Baking has to come first, because Init works on an entity that exists. The recorded commands
    // are played before the entity is returned, so the caller sees their effect.
    Entity Init() {
        Entity entity = Bake();
        CommandBuffer commands(entities);
        for (auto* authoring : object.FindAll<BaseLogicAuthoring>())
            authoring->Init({entity, &commands, &entities});
        commands.Play();
        return entity;
    }
};

} // namespace

TEST_F(CharacterAuthoring, NewComponentsHaveTheirDefaults) {
    for (const char* name : {"CharacterControllerAuthoring", "SoaringAuthoring", "GroundedSyncDataAuthoring",
                             "VerticalStabilizationAuthoring"})
        Add(name);
    Entity hero = Bake();
    auto& movement = entities.Get<CharacterMovementImmutableData>(hero);
    EXPECT_EQ(movement.MaxXZVelocity, 15);
    EXPECT_EQ(movement.MaxYVelocity, 15);
    EXPECT_EQ(movement.RotationSmoothTime, 0.04f);
    EXPECT_EQ(movement.GroundedMovementData.AccelerationFactorFromDot.Evaluate(-1), 1);
    EXPECT_TRUE(entities.Has<CharacterTag>(hero) && entities.Has<MovementBlockData>(hero));
    auto& soaring = entities.Get<SoaringImmutableData>(hero);
    // The filter of a new component is the default CollisionFilter, so it must equal one that is
    // made without arguments.
    EXPECT_EQ(soaring.CollisionFilter, CollisionFilter());
    EXPECT_EQ(soaring.GroundedDetectionTreshold, 0.25f);
    EXPECT_EQ(soaring.RaycastSphereRadius, 0.5f);
    EXPECT_TRUE(entities.Has<GroundedSyncData>(hero));
}

TEST_F(CharacterAuthoring, SwitchedOffComponentsBakeNothing) {
    Add("CharacterControllerAuthoring").SetEnabled(false);
    EXPECT_FALSE(entities.Has<CharacterTag>(Bake()));
}

// The filter of the shape is remembered as the default one, to which a body can return after its
// filter was changed. Without a shape there is nothing to remember, so no body state is baked and
// the log says why.
TEST_F(CharacterAuthoring, FallingHeroComesBackToTheFilterOfItsShape) {
    Add("BodyStateAuthoring");
    EXPECT_FALSE(entities.Has<BodyStateData>(Bake()));
    EXPECT_THAT(log.Texts, ElementsAre(HasSubstr("there is no physics shape")));
    object.Add<PhysicsShapeAuthoring>().BelongsTo = PhysicsCategories::Category02;
    Entity hero = Bake();
    // Category02 is the bit with index 2, so it gives 4. The shape names nothing it collides with,
    // which leaves all 32 bits set, and the group is 0.
    EXPECT_EQ(entities.Get<DefaultCollisionFilterData>(hero).Value, (CollisionFilter{4, 0xFFFFFFFF, 0}));
    EXPECT_FALSE(entities.Get<BodyStateData>(hero).IsCapsuleEnabled);
    EXPECT_TRUE(object.Find<Quarvel::IBodyStateComponent>());
}

// Missing settings are reported but do not stop the rest: the hero lacks AnimationImmutableData,
// yet has the tag and the request buffer that others may rely on.
TEST_F(CharacterAuthoring, MissingAnimationIsReported) {
    Add("BonesAuthoring");
    Add("AnimationControllerAuthoring");
    Entity hero = Init();
    EXPECT_THAT(log.Texts, ElementsAre("Character Hero has no network info assigned!",
                                       "Hero has no gameplay animation settings assigned!"));
    // The bones are kept on a separate entity. The hero points to the keeper and the keeper points
    // back, so both links have to be checked.
    Entity keeper = entities.Get<BoneKeeperEntityData>(hero).Entity;
    EXPECT_EQ(entities.Get<BonesCollectionData>(keeper).MainEntity, hero);
    EXPECT_EQ(NameUtils::GetNameForEntity(entities, keeper), "_bones");
    EXPECT_FALSE(entities.Has<AnimationImmutableData>(hero));
    EXPECT_TRUE(entities.Has<SyncAnimationParametersTag>(hero));
    EXPECT_TRUE(entities.Has<Buffer<AnimationFloatParameterChangeRequest>>(hero));
}
