/*
 * Bakes small trees of scene objects with shape and body components into physics entities, then
 * looks at the components that come out or lets them fall. Tests fill the tree under Top, Bake
 * converts the whole of it, and the entity of an object is then asked from the baker. Anything set
 * on an object must therefore be in place before Bake.
 */
#include "engine/core/log.h"
#include "engine/ecs/transform.h"
#include "engine/physics/physics_authoring.h"
#include "engine/scenes/baker.h"
#include "tests/engine/physics_fixture.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class PhysicsAuthoringTest : public PhysicsTest {
protected:
    PhysicsShapeAuthoring& AddShape(SceneObject& object, PhysicsShapeType type) {
        auto& shape = object.Add<PhysicsShapeAuthoring>();
        shape.Shape = type;
        return shape;
    }
    // Bakes everything under Top, whatever object is passed; the argument only chooses the entity
    // to return.
    Entity Bake(SceneObject& object) {
        baker.Bake(Top);
        return baker.GetEntity(&object);
    }

    Baker baker{entities, entities.Create()};
    SceneObject Top;
};

TEST_F(PhysicsAuthoringTest, ABodyTakesInTheShapesBelowItInItsOwnSpace) {
    SceneObject& body = Top.AddChild("body");
    body.LocalPosition = {10, 0, 0};
    body.LocalRotation = Math::FromEuler({0, 90, 0});
    body.LocalScale = glm::vec3(2);
    body.Add<PhysicsBodyAuthoring>().Mass = 4;
    AddShape(body, PhysicsShapeType::Sphere).BelongsTo = PhysicsCategories::Category05;
    SceneObject& arm = body.AddChild("arm");
    arm.LocalPosition = {0, 0, 3};
    arm.LocalScale = {1, 2, 1};
    auto& capsule = AddShape(arm, PhysicsShapeType::Capsule);
    capsule.Height = 2;
    capsule.CustomTags = 2;
    // Neither this inactive shape nor the one under the body "other" may join the collider, which
    // leaves the two parts counted below.
    AddShape(body.AddChild("off"), PhysicsShapeType::Box).Object().SetActive(false);
    SceneObject& other = body.AddChild("other");
    other.Add<PhysicsBodyAuthoring>().Motion = PhysicsMotion::Kinematic;
    AddShape(other, PhysicsShapeType::Box);

    Entity entity = Bake(body);
    const auto& collider = entities.Get<PhysicsCollider>(entity);
    ASSERT_EQ(collider.Parts.size(), 2u);
    // The whole collider takes the filter of the body's own sphere: Category05 is bit 5, 0x20.
    EXPECT_EQ(collider.Filter.BelongsTo, 0x20u);
    EXPECT_EQ(collider.Parts[0].As<SphereShape>()->Radius, 0.5f) << "the scale stays with the entity";
    EXPECT_EQ(entities.Get<LocalTransform>(entity).Scale, 2);
    // The arm's scale doubles the height to 4, so half is 2, and the round end of 0.5 leaves 1.5.
    // The offset stays at 3 and not 6, because the body's own scale of 2 is kept in its transform.
    EXPECT_CLOSE(collider.Parts[1].As<CapsuleShape>()->Vertex1, glm::vec3(0, 1.5f, 3), 1e-4f);
    EXPECT_EQ(collider.Parts[1].Material.CustomTags, 2);
    // A part remembers the object it came from, although that object's entity gets no collider of
    // its own.
    EXPECT_EQ(collider.Parts[1].Source, baker.GetEntity(&arm));
    EXPECT_FLOAT_EQ(entities.Get<PhysicsMass>(entity).InverseMass, 0.25f);
    EXPECT_FALSE(entities.Has<PhysicsCollider>(baker.GetEntity(&arm)));

    Entity kinematic = baker.GetEntity(&other);
    // A kinematic body has a velocity but no mass, and it is detached from the body above it so
    // that it moves by itself.
    EXPECT_TRUE(entities.Has<PhysicsVelocity>(kinematic));
    EXPECT_FALSE(entities.Has<PhysicsMass>(kinematic));
    EXPECT_FALSE(entities.Has<Parent>(kinematic));
}

TEST_F(PhysicsAuthoringTest, ShapesTurnAndGrowWithTheirObjects) {
    SceneObject& wall = Top.AddChild("wall");
    wall.LocalScale = {1, 2, 3};
    auto& box = AddShape(wall, PhysicsShapeType::Box);
    box.Size = {1, 1, 4};
    // A quarter turn about y lays the box's x along the wall's z and its z along the wall's x, so
    // the scale {1, 2, 3} gives 1 * 3, 1 * 2 and 4 * 1.
    box.Rotation = {0, 90, 0};
    auto& hull = AddShape(wall, PhysicsShapeType::ConvexHull);
    hull.Vertices = {{0, 0, 0}, {1, 1, 1}};
    const auto& collider = entities.Get<PhysicsCollider>(Bake(wall));
    ASSERT_EQ(collider.Parts.size(), 2u);
    EXPECT_CLOSE(collider.Parts[0].As<BoxShape>()->Size, glm::vec3(3, 2, 4), 1e-4f);
    EXPECT_CLOSE(collider.Parts[1].As<ConvexShape>()->Points->at(1), glm::vec3(1, 2, 3), 1e-4f);
}

TEST_F(PhysicsAuthoringTest, AuthoredCratesComeToRestOnAuthoredFloors) {
    // The shape keeps a pointer to this, so it has to live until Bake is done.
    PhysicsMaterialTemplate ice;
    ice.Friction = 0;
    auto& plane = AddShape(Top.AddChild("plane"), PhysicsShapeType::Plane);
    plane.Size = {20, 1, 20};
    plane.Template = &ice;
    auto& mesh = AddShape(Top.AddChild("mesh"), PhysicsShapeType::Mesh);
    mesh.Object().LocalPosition = {50, 0, 0};
    // One flat square of 18 by 18 made of two triangles, far enough from the plane for each crate
    // to have its own floor.
    mesh.Vertices = {{-9, 0, -9}, {-9, 0, 9}, {9, 0, 9}, {9, 0, -9}};
    mesh.Indices = {0, 1, 2, 0, 2, 3};
    for (float x : {0, 50}) {
        SceneObject& crate = Top.AddChild("crate");
        crate.LocalPosition = {x, 2, 0};
        AddShape(crate, PhysicsShapeType::Box);
        crate.Add<PhysicsBodyAuthoring>();
    }
    Entity floor = Bake(plane.Object());
    EXPECT_EQ(entities.Get<PhysicsCollider>(floor).Parts[0].Material.Friction, 0);
    Step(100);
    // Children 0 and 1 are the plane and the mesh, so the crates are 2 and 3. At rest a unit cube
    // has its centre at 0.5.
    for (int i : {2, 3})
        EXPECT_NEAR(Position(baker.GetEntity(Top.Children()[i].get())).y, 0.5f, 0.05f);
}

TEST_F(PhysicsAuthoringTest, WhatCannotBeABodyIsReported) {
    std::vector<std::string> lines;
    int listener = Log::AddListener([&](const Log::Line& line) { lines.push_back(line.Text); });
    Log::SetTerminal(false);
    auto& mesh = AddShape(Top.AddChild("mesh"), PhysicsShapeType::Mesh);
    mesh.Vertices.emplace_back(0);
    // The index 1 points past the single vertex.
    mesh.Indices = {0, 0, 1};
    Top.AddChild("light").Add<PhysicsBodyAuthoring>().Mass = 0;
    Bake(Top);
    // The listener holds a reference to lines, so it is removed before the test ends, and the
    // terminal is switched on again for the tests after it.
    Log::RemoveListener(listener);
    Log::SetTerminal(true);
    EXPECT_THAT(lines, ElementsAre(HasSubstr("mesh, PhysicsShapeAuthoring can't be baked: a mesh needs"),
                                   HasSubstr("light, PhysicsBodyAuthoring can't be baked: a dynamic body")));
}

} // namespace
