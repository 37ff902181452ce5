/*
 * Runs the authoring tools on small object trees and compares what they leave behind. The trees
 * come from JSON text, from code or from a packaged asset, and a tool is set off by frames, by the
 * baker or by a direct call. Errors that a tool is expected to log are announced to the player
 * beforehand. Tools that rewrite their input, such as the collider converter and the ragdoll
 * helper, are checked on the changed tree itself.
 */
#include <gmock/gmock.h>

#include "devtools/authoring/animation_tools.h"
#include "devtools/authoring/collider_converter.h"
#include "devtools/authoring/ragdoll_setup_helper.h"
#include "devtools/views/cone_views.h"
#include "engine/scenes/baker.h"
#include "engine/scenes/tree_copy.h"
#include "simulation/animation/character_info.h"
#include "tests/support/player.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::FieldsAre, testing::IsEmpty, testing::Not;

namespace {

TEST(ColliderConverter, SolidCollidersOfStaticObjectsBecomeShapes) {
    Tests::Player player;
    player.ExpectError("Unknown collider type: ImportedCollider");
    // Two colliders qualify, the box of the wall and the capsule of the pipe. The others drop out
    // for one reason each: an unknown kind, a trigger, a disabled component, and an object that is
    // not on layer 8.
    SceneObject& wall =
        player.Make(R"({"Layer": 8, "ColliderToPhysicsShapeConverter": {}, "ImportedCollider": {},
        "ImportedBoxCollider": {"Size": [1, 2, 3]}, "ImportedSphereCollider": {"IsTrigger": true}, "Children": [
        {"Name": "Pipe", "Layer": 8, "ImportedCapsuleCollider": {"Center": [0, 1, 0], "Radius": 0.2, "Height": 4, "Direction": 0}},
        {"Name": "Off", "Layer": 8, "ImportedMeshCollider": {}, "Disabled": ["ImportedMeshCollider"]},
        {"Name": "Loose", "ImportedBoxCollider": {}}]})");
    player.Frames();
    const auto shapes = wall.FindAllInTree<PhysicsShapeAuthoring>();
    ASSERT_EQ(shapes.size(), 2u);
    EXPECT_EQ(shapes[0]->Size, glm::vec3(1, 2, 3));
    EXPECT_EQ(shapes[0]->Filter().BelongsTo, 1u);
    // Direction 0 lays the capsule along x. It is expressed as a turn of 90 degrees about z, which
    // takes the y axis onto the x axis; centre, radius and height are carried over unchanged.
    EXPECT_THAT(std::tie(shapes[1]->Shape, shapes[1]->Center, shapes[1]->Radius, shapes[1]->Height,
                         shapes[1]->Rotation),
                FieldsAre(PhysicsShapeType::Capsule, glm::vec3(0, 1, 0), 0.2f, 4, glm::vec3(0, 0, 90)));
    EXPECT_EQ(wall.FindAllInTree<ImportedCollider>().size(), 3u);
    // The converter removes itself when it is done, so later frames cannot convert the same object
    // again.
    EXPECT_FALSE(wall.Find<ColliderToPhysicsShapeConverter>());
}

TEST(ColliderConverter, ATemplateIsConvertedAsItIsBaked) {
    SceneObject crate;
    crate.Layer = ColliderToPhysicsShapeConverter::StaticLayer;
    crate.Add<ImportedBoxCollider>();
    crate.Add<ColliderToPhysicsShapeConverter>();
    EntityManager entities;
    // The first bake changes the template itself. The second must find the finished shape and use
    // it instead of adding another, hence one shape on the crate but a collider on both baked
    // entities.
    for (int matches = 0; matches < 2; matches++)
        Baker(entities, entities.Create()).Bake(crate);
    EXPECT_EQ(crate.FindAll<PhysicsShapeAuthoring>().size(), 1u);
    EXPECT_EQ(std::ranges::count_if(entities.All(),
                                    [&](Entity entity) { return entities.Has<PhysicsCollider>(entity); }),
              2);
}

TEST(RagdollSetupHelper, PutsEachPartWhereItsBoneIs) {
    Tests::Player player;
    // Works on a copy, because the loaded asset would otherwise keep the moved parts.
    auto ragdoll = TreeCopy::Make(*Ref(Assets::Load<SceneObject>("Characters/HeroRagdoll")));
    auto& helper = ragdoll->Add<RagdollSetupHelper>();
    player.ExpectError("Logic config is NULL!");
    // Without a logic config the helper logs the error and returns, so a half set up ragdoll does
    // not crash the editor.
    helper.MatchRagdollToModel();

    helper.LogicConfig = ragdoll->Find<RagdollLogicConfig>();
    const auto& model =
        *dynamic_cast<QuarvelCharacterInfo&>(*helper.LogicConfig->CharacterNetworkInfo).CharacterModel;
    // Moves every part five units away first; a ragdoll that already fitted its model would pass
    // even if the helper did nothing.
    for (SceneObject* part : helper.LogicConfig->GetBodyParts())
        part->LocalPosition += glm::vec3(5, 0, 0);
    helper.MatchRagdollToModel();
    const auto bones = model.GenerateBoneToTransformMap(false);
    // With no body parts the loop below would check nothing and still succeed.
    ASSERT_THAT(helper.LogicConfig->GetBodyParts(), Not(IsEmpty()));
    for (SceneObject* part : helper.LogicConfig->GetBodyParts()) {
        // Parts are matched to bones by approximate name, so the two names need not be identical.
        const SceneObject& bone = *bones.at(model.Skeleton->FindApproximately(part->Name)->Id).Transform;
        EXPECT_LT(glm::distance(part->Position(), bone.Position()), 1e-4) << part->Name;
    }
}

TEST(ConeViews, ShowWhatIsAuthoredBesideThem) {
    Tests::Player player;
    // Puts the given components on one new object, so a view finds the authoring component beside
    // it. Returns the first cone view of that object.
    auto view = [&](const std::string& components) {
        return player.Make(R"({"Name": "Cone", )" + components + "}").Find<IEllipticConeDebugView>();
    };
    const std::string scatter =
        R"("ScatterConeAuthoring": {"ConeParameters": {"Height": 9, "HorizontalAngle": 4}}, )";
    EXPECT_EQ(view(scatter + R"("AimConeSettingsDebugView": "ScatterConfig")")->Cone().Height, 9);
    // The scatter cone is there but the view asks for the aim settings, so it gets an empty cone
    // of height 0 and not the neighbour's 9.
    EXPECT_EQ(view(scatter + R"("AimConeSettingsDebugView": "AimConfig")")->Cone().Height, 0);
    EXPECT_EQ(view(R"("TelekinesisAbilityAuthoring": {}, "AimConeSettingsDebugView": "TelekinesisConfig")")
                  ->Cone()
                  .VerticalAngle,
              45);

    auto* off =
        view(R"("AimConeServerDebugView": {"_shouldVisualize": false, "_useCustomConeParameters": true})");
    EXPECT_TRUE(!off->DrawGizmos() && off->Cone().Height == 0);
    auto* none =
        view(R"("EllipticConeDebugComponent": {"_aimData": {"Height": 1}, "_scatterData": {"Height": 2}})");
    // With both sets of data filled in, the cone comes from the scatter data, height 2, and not
    // from the aim data, height 1.
    EXPECT_TRUE(!none->DrawGizmos() && none->Cone().Height == 2);
}

TEST(AnimationTools, AQueueKeepsOnlyParametersThatItsSetHas) {
    using enum EAnimationParameterType;
    QuarvelAnimationParameterSet set;
    set.Parameters = {{.Id = 3, .Type = Float}};
    Editor::AnimationTools::QuarvelAnimationParametersChangeSettings queue;
    // The first change has no parameters, so the queue has to cope with an empty entry before it
    // reaches the real one.
    queue.Changes = {{},
                     {.Parameters = {{.Parameter = 3, .Type = Trigger}, {.Parameter = 4, .Type = Trigger}}}};
    // This reference is read after both calls, so ChangeParameterSet has to edit the entries in
    // place and leave the list of changes where it is.
    const auto& changes = queue.Changes[1].Parameters;
    queue.ChangeParameterSet(&set);
    // Parameter 3 is in the set and takes over its type, Float in place of Trigger. Parameter 4 is
    // unknown there and is reset to -1 and None.
    EXPECT_THAT(std::tuple(changes[0].Parameter, changes[0].Type, changes[1].Parameter, changes[1].Type),
                FieldsAre(3, Float, -1, None));
    // A null set knows no parameters, so even 3 is reset.
    queue.ChangeParameterSet(nullptr);
    EXPECT_THAT(std::tuple(changes[0].Parameter, changes[0].Type), FieldsAre(-1, None));
}

} // namespace
