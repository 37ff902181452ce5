/*
 * Builds scene objects below a level, adds a SubScene to it and looks at the entities that the
 * next world update bakes from them. A small authoring component writes its value, a reference to
 * another object and a buffer element, which is enough to tell how repeated, failing and referring
 * components are handled. Entities are found again by the names of their objects.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/ecs/transform.h"
#include "engine/ecs/world.h"
#include "engine/math/rotation.h"
#include "engine/scenes/baker.h"
#include "engine/scenes/scene.h"
#include "engine/scenes/sub_scene.h"
#include "engine/time/frame_loop.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Mark {
    int Value = 0;
    Entity Other;
};
struct Visit {
    int Value;
};

// Sets off the cases that the tests need: Place is the placement it asks for, Other becomes the
// entity of the referred object, and Fails makes Bake throw before it has added anything.
class MarkAuthoring : public SceneComponent {
public:
    int Value = 0;
    Placement Place = Placement::None;
    Ref<SceneObject> Other;
    bool Fails = false;

    void Bake(Baker& baker) override {
        if (Fails) throw std::runtime_error("no mark");
        baker.Use(Place);
        baker.Add(Mark{Value, baker.GetEntity(Other)});
        baker.AddBuffer<Visit>().push_back({Value});
    }
    FIELDS(MarkAuthoring, Value, Other);
};

class BakingTest : public testing::Test {
protected:
    BakingTest() { World::Default = &TheWorld; }
    // The level goes while TheWorld still exists, since members are destroyed after this body. The
    // step with no time lets the main loop run once more before that.
    ~BakingTest() override {
        Destroy(Level);
        MainLoop().Step(0);
    }
    MarkAuthoring& AddMark(SceneObject& object, int value, Placement place = Placement::None) {
        auto& mark = object.Add<MarkAuthoring>();
        mark.Value = value;
        mark.Place = place;
        return mark;
    }
    /// By the name of the object that it was baked from.
    Entity Find(std::string_view name) {
        // Goes through hidden entities too, which queries would leave out, so the tests can look
        // up disabled ones and templates. Without a match the result is a null entity.
        for (Entity entity : Entities.All()) {
            if (Entities.Name(entity) == FixedString64(name)) return entity;
        }
        return {};
    }

    World TheWorld{"test"};
    EntityManager& Entities = TheWorld.Entities;
    SceneObject& Level = Scenes::Active().Top.AddChild("level");
};

TEST_F(BakingTest, ASubSceneBecomesEntitiesThatGoWithIt) {
    SceneObject& a = Level.AddChild("a");
    SceneObject& b = Level.AddChild("b");
    SceneObject& inner = a.AddChild("inner");
    AddMark(a, 1).Other = &b;
    AddMark(inner, 2).Other = &a;
    AddMark(b, 3);
    // The second mark on the same object replaces the first one's Mark, hence 4 and not 3, but
    // appends to the same Visit buffer, which ends up with two elements.
    AddMark(b, 4);
    b.SetActive(false);
    std::size_t before = Entities.All().size();
    Level.Add<SubScene>();
    // Adding the SubScene creates nothing yet; the baking happens in the world update below.
    EXPECT_EQ(Entities.All().size(), before);

    TheWorld.Update(0.02);
    std::vector<int> values;
    for (auto [entity, mark] : Entities.Each<const Mark, IncludeDisabled>())
        values.push_back(mark.Value);
    EXPECT_THAT(values, ElementsAre(1, 2, 4));
    EXPECT_EQ(Entities.Get<Mark>(Find("a")).Other, Find("b"));
    EXPECT_EQ(Entities.Get<Mark>(Find("inner")).Other, Find("a"));
    EXPECT_EQ(Entities.Get<Buffer<Visit>>(Find("b")).size(), 2u);
    EXPECT_TRUE(Entities.IsDisabled(Find("b")));
    EXPECT_FALSE(Entities.IsDisabled(Find("a")));
    TheWorld.Update(0.02);
    EXPECT_EQ((Entities.Each<const Mark, IncludeDisabled>().Count()), 3u) << "baked once";

    Level.SetActive(false);
    // Hiding the level takes away everything that was baked from it, the disabled b included.
    EXPECT_EQ(Entities.All().size(), before);
}

TEST_F(BakingTest, AnEntityHasThePlaceThatItsComponentsWish) {
    Level.LocalPosition = {100, 0, 0};
    SceneObject& arm = Level.AddChild("arm");
    arm.LocalPosition = {0, 5, 0};
    arm.LocalRotation = Math::FromEuler({0, 90, 0});
    arm.LocalScale = glm::vec3(2);
    SceneObject& joint = arm.AddChild("joint");
    SceneObject& hand = joint.AddChild("hand");
    hand.LocalPosition = {0, 0, 1};
    // LocalTransform holds a single number as its scale, so this uneven one can only show in
    // LocalToWorld, which is compared with the object's matrix below.
    hand.LocalScale = {1, 2, 3};
    SceneObject& thrown = joint.AddChild("thrown");
    AddMark(arm, 1, Placement::Dynamic);
    AddMark(hand, 2, Placement::Dynamic);
    AddMark(thrown, 3, Placement::Dynamic);
    // Two marks on one object wish for different placements. WorldSpace prevails, and the entity
    // gets no Parent.
    AddMark(thrown, 4, Placement::WorldSpace);
    Level.Add<SubScene>();
    TheWorld.Update(0.02);

    // Nothing on joint asks for a transform, so hand skips it and hangs on arm. Arm has no parent
    // entity at all and therefore takes in the level's offset: 100 from the level and 5 of its
    // own.
    EXPECT_FALSE(Entities.Has<LocalTransform>(Find("joint")));
    EXPECT_FALSE(Entities.Has<Parent>(Find("arm")));
    EXPECT_EQ(Entities.Get<LocalTransform>(Find("arm")).Position, glm::vec3(100, 5, 0));
    EXPECT_EQ(Entities.Get<LocalTransform>(Find("arm")).Scale, 2);
    EXPECT_EQ(Entities.Get<Parent>(Find("hand")).Value, Find("arm"));
    EXPECT_LT(glm::distance(Entities.Get<LocalTransform>(Find("hand")).Position, {0, 0, 1}), 1e-5f);
    EXPECT_FALSE(Entities.Has<Parent>(Find("thrown")));
    for (SceneObject* object : {&arm, &hand, &thrown}) {
        glm::mat4 matrix = Entities.Get<LocalToWorld>(Find(object->Name)).Value;
        glm::mat4 expected = object->WorldMatrix();
        for (int i = 0; i < 4; i++)
            EXPECT_LT(glm::distance(matrix[i], expected[i]), 1e-4f) << object->Name;
    }
}

TEST_F(BakingTest, AReferredTemplateBecomesAnEntityToCopy) {
    SceneObject original("bomb");
    SceneObject& fuse = original.AddChild("fuse");
    AddMark(original, 1).Other = &fuse;
    AddMark(fuse, 2);
    // The bomb lies outside the level and is baked only because the thrower refers to it.
    AddMark(Level.AddChild("thrower"), 3).Other = &original;
    Level.Add<SubScene>();
    TheWorld.Update(0.02);

    EXPECT_EQ(Entities.Each<const Mark>().Count(), 1u) << "templates are hidden";
    Entity bomb = Entities.Instantiate(Entities.Get<Mark>(Find("thrower")).Other);
    // The copy adds two visible marks, bomb and fuse, to the thrower's. Its reference leads to the
    // copied fuse and not to the template's.
    EXPECT_EQ(Entities.Each<const Mark>().Count(), 3u);
    EXPECT_EQ(Entities.Get<Mark>(Entities.Get<Mark>(bomb).Other).Value, 2);
    EXPECT_NE(Entities.Get<Mark>(bomb).Other, Find("fuse"));
}

TEST_F(BakingTest, AComponentThatCannotBeBakedIsReportedAndTheOthersAre) {
    std::vector<std::string> lines;
    // The listener writes into a local vector and has to be removed before that goes out of scope.
    int listener = Log::AddListener([&](const Log::Line& line) { lines.push_back(line.Text); });
    Log::SetTerminal(false);
    SceneObject& a = Level.AddChild("a");
    AddMark(a, 1).Fails = true;
    AddMark(a, 2);
    // The stranger is a sibling of the level, not part of it, so the reference can't be turned
    // into an entity and is reported.
    AddMark(Level.AddChild("b"), 3).Other = &Scenes::Active().Top.AddChild("stranger");
    Level.Add<SubScene>();
    TheWorld.Update(0.02);
    Log::RemoveListener(listener);
    Log::SetTerminal(true);
    EXPECT_EQ(Entities.Get<Mark>(Find("a")).Value, 2);
    EXPECT_THAT(lines, ElementsAre(HasSubstr("level/a, MarkAuthoring can't be baked: no mark"),
                                   HasSubstr("stranger isn't part of the same sub-scene")));
}

} // namespace
