// The heroes' packaged animation does what the game asks of it.
#include <gmock/gmock.h>

#include "engine/math/rotation.h"
#include "foundation/characters/character_settings.h"
#include "simulation/animation/character_info.h"
#include "simulation/animation/validation.h"
#include "tests/simulation/fixtures/animation_content.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using enum EAnimationParameter;

namespace {

// Plays a packaged controller without a scene: a test sets parameters, advances time in fixed
// steps and measures the pose that comes out. Positions and directions are in the axes of the
// pelvis's parent, so the hero runs in place and the floor moves beneath him.
struct HeroAnimation : testing::Test {
    // Built before the constructor loads the asset, so messages from loading are caught too.
    LogLines Lines;
    QuarvelAnimationController* Asset = nullptr;
    std::unique_ptr<IAnimationRuntimeController> Hero;

    HeroAnimation() { Be("Anybody"); }
    // Replaces the running instance, so parameters set before are lost. That is why IsGrounded is
    // set again here.
    void Be(const std::string& name) {
        Asset = Engine::Assets::Load<QuarvelAnimationController>("Animation/" + name + "/Hero");
        Hero = Asset->Create();
        Hero->SetBool(IsGrounded, true);
    }

    void Update(float seconds) {
        // Update(0.02f) is exactly one step. Over longer times the rounding of the sum may add a
        // step, so tests do not count on an exact number.
        for (float time = 0; time < seconds; time += 0.02f)
            Hero->Update(0.02f);
    }
    // The name must be in the skeleton, as the result of Find is used directly. A bone that the
    // pose lacks gives an empty record.
    QuarvelAnimationBoneData Bone(std::string_view name) {
        for (auto& bone : Hero->LastSimulationResult())
            if (bone.Id == Asset->Skeleton->Find(name)->Id) return bone;
        return {};
    }
    /// Where the first bone is, by way of those that it hangs on.
    glm::vec3 Place(std::initializer_list<std::string_view> bones) {
        // Goes from the bone up to the pelvis: each pass turns the point by a bone's rotation and
        // adds that bone's position. The names must therefore run from child to parent, the
        // reverse of what Turned takes.
        glm::vec3 place{0};
        for (std::string_view name : bones)
            place = Bone(name).LocalPosition + Bone(name).LocalRotation * place;
        return place;
    }
    glm::vec3 Ankle() { return Place({"FootLeft", "ShinLeft", "ThighLeft", "Pelvis"}); }
    struct Footing {
        // The height of 9 is above any foot, so the first sample replaces it.
        glm::vec3 Place{0, 9, 0}, Velocity{0};
    };
    /// Where the left foot is lowest, and how it moves there.
    Footing LowestStep() {
        Footing lowest;
        // These 0.6 seconds cover a little more than one stride, so the foot is down at some time.
        // Position is the middle of a step and velocity its difference: heights 0.05 and 0.07 give
        // a place at 0.06.
        for (int i = 0; i < 30; i++) {
            const glm::vec3 before = Ankle();
            Hero->Update(0.02f);
            const glm::vec3 after = Ankle();
            if (before.y + after.y < 2 * lowest.Place.y)
                lowest = {(before + after) / 2.f, (after - before) / 0.02f};
        }
        return lowest;
    }
    /// How far a bone's own up axis leans to the front.
    float Lean(std::string_view bone) { return (Bone(bone).LocalRotation * glm::vec3(0, 1, 0)).z; }
    /// As all bones from the pelvis to this one turn it.
    glm::quat Turned(std::initializer_list<std::string_view> bones) {
        // The identity, as this constructor takes w first. The product runs from parent to child.
        glm::quat rotation{1, 0, 0, 0};
        for (std::string_view bone : bones)
            rotation = rotation * Bone(bone).LocalRotation;
        return rotation;
    }
    // The weapon points along the hand's own downward axis. The result has length 1, so a z near 1
    // means straight ahead.
    glm::vec3 Weapon() {
        return Turned({"Pelvis", "Spine", "Chest", "ClavicleRight", "ShoulderRight", "ElbowRight",
                       "HandRight"}) *
               glm::vec3(0, -1, 0);
    }
};

TEST_F(HeroAnimation, IsWhole) {
    EXPECT_THAT(Lines.Texts, testing::IsEmpty());
    std::string error;
    EXPECT_TRUE(AnimationValidationUtils::ValidateLayers(*Asset, error));
    int previousId = 0;
    for (auto& bone : Asset->Skeleton->Bones)
        EXPECT_GT(bone.Id, std::exchange(previousId, bone.Id));
    for (int i = 1; i <= 33; i++) {
        auto parameter = static_cast<EAnimationParameter>(i);
        EXPECT_EQ(Asset->ParameterSet->Find(Hero->GetParameterId(parameter))->Type,
                  AnimationParameterHelper::GetParameterType(parameter));
    }
    auto* preset = Engine::Assets::Load<QuarvelAnimationGameplaySettingsPreset>("Animation/HeroGameplay");
    EXPECT_EQ(preset->DefaultAnimationParameters.Parameters.size(), 2);
}

TEST_F(HeroAnimation, HasAModelWithTheSkeletonsBones) {
    auto* model = Engine::Assets::Load<QuarvelCharacterInfo>("Animation/HeroModel");
    EXPECT_TRUE(Asset->Skeleton->IsSuitable(*model->BonesRoot()));
    EXPECT_FALSE(Asset->Skeleton->IsSuitable(model->Object()));
    auto bones = model->CollectBoneTransforms();
    EXPECT_EQ(bones.size(), 20);
    for (auto& [id, bone] : bones) { // parents come first, and none is left out
        auto* parent = Asset->Skeleton->Find(bone->Parent()->Name);
        // The topmost bone hangs on an object that is no bone, so the parent found for it may be
        // null. The root is tested first, and the parent is read for the others only.
        EXPECT_TRUE(bone.Get() == model->BonesRoot() || (parent->Id < id && bones.contains(parent->Id)))
            << bone->Name;
    }
    for (auto& [index, id] : model->RagdollSyncToBoneIdMap())
        EXPECT_TRUE(model->HasSyncBone(id));
    // The stored lists are what the model gives.
    auto stored = model->ServerBones.ServerBoneUsageData;
    // Rebuilds the list in place, which is why the stored one was copied before.
    model->ActualizeBones();
    // Compares field by field. The ranges must also have the same length to be equal.
    auto same = [](auto& a, auto& b) {
        return std::tie(a.Skeleton, a.Bone, a.IsEnabled, a.IsSyncable) ==
               std::tie(b.Skeleton, b.Bone, b.IsEnabled, b.IsSyncable);
    };
    EXPECT_TRUE(std::ranges::equal(stored, model->ServerBones.ServerBoneUsageData, same));
    EXPECT_THAT(Lines.Texts, testing::IsEmpty());
}

TEST_F(HeroAnimation, RunsToEverySide) {
    Update(1);
    EXPECT_LT(std::abs(Lean("ShinLeft")), 0.6f); // he stands with loose knees
    // Twelve directions from 0 to 5.5 radians, almost the full circle.
    for (float angle = 0; angle < 6; angle += 0.5f) {
        Hero->SetFloat(ForwardSpeed, std::cos(angle));
        Hero->SetFloat(StrafeSpeed, std::sin(angle));
        Update(1);
        float highest = 0;
        for (int i = 0; i < 30; i++) {
            Update(0.02f);
            highest = std::max(highest, std::abs(Lean("ShinLeft")));
        }
        // Lean is the sine of the angle, so the shin must tilt by more than 53 degrees at some
        // time in the stride, against less than 37 when he stands.
        EXPECT_GT(highest, 0.8f) << angle;
    }
    EXPECT_THAT(Lines.Texts, testing::IsEmpty());
}

TEST_F(HeroAnimation, RunsWithHipsAndChestAgainstEachOtherBelowALevelHead) {
    Hero->SetFloat(ForwardSpeed, 0.65f);
    for (float aim : {0.f, 1.f}) {
        Hero->SetFloat(AimWeight, aim);
        Update(1);
        float twist = 0, head = 0, weapon = 1;
        for (int i = 0; i < 30; i++) {
            Hero->Update(0.02f);
            auto ahead = [](const glm::quat& bone) { return bone * glm::vec3(0, 0, 1); };
            const glm::vec3 hips = ahead(Turned({"Pelvis"})), shoulders = ahead(Turned({"Pelvis", "Spine"}));
            const glm::vec3 face = ahead(Turned({"Pelvis", "Spine", "Chest", "Neck", "Head"}));
            // Positive when the shoulders are turned the other way from the hips. The largest
            // value within a stride counts, as the twist changes sides.
            twist = std::max(twist, shoulders.x - hips.x);
            head = std::max(head, std::abs(face.x));
            weapon = std::min(weapon, Weapon().z);
        }
        EXPECT_GT(twist, 0.3f) << aim;
        // About 4 degrees to either side.
        EXPECT_LT(head, 0.07f) << aim;
        // Without aiming the weapon may swing with the arm, so its direction is checked only here.
        if (aim > 0) {
            EXPECT_GT(weapon, 0.95f);
        }
    }
}

TEST_F(HeroAnimation, HoldsTheWeaponStillWhileHeRuns) {
    // Each pair is strafe and forward speed, as parts of full speed.
    for (glm::vec2 way : {glm::vec2(0, 1), {0, 0.7f}, {0.8f, 0}, {-0.6f, 0.6f}, {0, -0.8f}}) {
        Hero->SetFloat(StrafeSpeed, way.x);
        Hero->SetFloat(ForwardSpeed, way.y);
        Update(1);
        const glm::vec3 direction = Weapon();
        EXPECT_GT(direction.z, 0.8f);
        // Both lie beyond the hand's reach, so the first sample sets both corners of the box that
        // the hand moves in. The length of its diagonal is then the limit.
        glm::vec3 least{9}, most{-9};
        for (int i = 0; i < 30; i++) {
            Hero->Update(0.02f);
            const glm::vec3 hand = Place(
                {"HandRight", "ElbowRight", "ShoulderRight", "ClavicleRight", "Chest", "Spine", "Pelvis"});
            least = glm::min(least, hand), most = glm::max(most, hand);
            // Within about 11 degrees of where it pointed at the start.
            EXPECT_GT(glm::dot(Weapon(), direction), 0.98f) << way.x << ' ' << way.y;
        }
        EXPECT_LT(glm::distance(least, most), 0.15f) << way.x << ' ' << way.y;
    }
}

TEST_F(HeroAnimation, FallsAndStandsUp) {
    Hero->SetBool(IsGrounded, false);
    Update(0.5f);
    // A quaternion's z is at most the sine of half the angle, so above 0.6 the arm is turned by
    // more than 73 degrees.
    EXPECT_GT(std::abs(Bone("ShoulderLeft").LocalRotation.z), 0.6f);
    Hero->SetBool(IsGrounded, true);
    for (int state : {1, 2}) {
        // Trigger and state are both set before the next update, so the same step sees them. The
        // second round also shows that he can fall again after standing up.
        Hero->SetTrigger(StandupLoop);
        Hero->SetInt(StandupState, state);
        Update(1);
        EXPECT_NEAR(Lean("Pelvis"), state == 1 ? 1 : -1, 1e-3); // he lies on his face, or on his back
        Hero->SetTrigger(Standup);
        Update(1.2f);
        EXPECT_NEAR(Lean("Pelvis"), 0, 1e-3);
        EXPECT_NEAR(Bone("Pelvis").LocalPosition.y, 0.92f, 0.01f);
    }
}

TEST_F(HeroAnimation, AimsAndShootsWithTheUpperBody) {
    Hero->SetFloat(AimWeight, 1);
    Update(0.5f);
    // The aiming pose is the measure for the recoil: more than 5 degrees away shortly after the
    // shot, and back within half a degree later.
    const glm::quat level = Bone("ShoulderRight").LocalRotation;
    EXPECT_GT(Weapon().z, 0.99f); // it points ahead
    Hero->SetTrigger(Fire);
    Update(0.1f);
    EXPECT_GT(Engine::Math::Angle(Bone("ShoulderRight").LocalRotation, level), 5);
    Update(0.5f);
    EXPECT_LT(Engine::Math::Angle(Bone("ShoulderRight").LocalRotation, level), 0.5f);
    Hero->SetFloat(AimWeight, 0);
    Update(0.5f);
    EXPECT_NEAR(Lean("ShoulderRight"), 0, 0.05f);
}

TEST_F(HeroAnimation, AFootOnTheFloorStaysWhereItIs) {
    const float fullSpeed =
        Engine::Assets::Load<QuarvelAnimationGameplaySettingsPreset>("Animation/HeroGameplay")
            ->MovementSpeed.Forward;
    for (glm::vec2 way : {glm::vec2(0, 1), {0, 0.7f}, {1, 0}, {0, -0.7f}}) {
        Hero->SetFloat(StrafeSpeed, way.x);
        Hero->SetFloat(ForwardSpeed, way.y);
        Update(1);
        const auto [place, velocity] = LowestStep();
        EXPECT_NEAR(place.y, 0.06f, 0.05f);
        // The body does not travel in these poses, so a foot on the floor has to move backwards as
        // fast as he would run forwards. At way (0, 0.7) its z velocity is -0.7 of full speed and
        // the sum is near zero.
        EXPECT_LT(glm::length(glm::vec2(velocity.x, velocity.z) + way * fullSpeed), 0.15f * fullSpeed)
            << way.x << ' ' << way.y;
    }
}

TEST_F(HeroAnimation, LeansIntoACurveAndHisFeetStayOnTheFloor) {
    const float fullSpeed =
        Engine::Assets::Load<QuarvelAnimationGameplaySettingsPreset>("Animation/HeroGameplay")
            ->MovementSpeed.Forward;
    for (float speed : {1.f, 0.65f})
        for (float curve : {-1.f, 0.f, 1.f}) {
            Hero->SetFloat(ForwardSpeed, speed);
            Hero->SetFloat(TurnSpeed, curve);
            Update(1);
            glm::vec3 up(0);
            for (int i = 0; i < 80; i++) { // three strides
                Hero->Update(0.02f);
                // The average over whole strides cancels the sway of each step and leaves the lean
                // into the curve.
                up += Turned({"Pelvis", "Spine"}) * glm::vec3(0, 1, 0) / 80.f;
            }
            // A full curve tilts him by about 17 degrees, as sin(17.5°) is 0.3, and running
            // straight by none.
            EXPECT_NEAR(up.x, 0.3f * curve, 0.06f) << speed;
            const auto [place, velocity] = LowestStep();
            EXPECT_LT(std::abs(velocity.x), 0.15f * fullSpeed) << curve;
            EXPECT_NEAR(velocity.z, -speed * fullSpeed, 0.15f * fullSpeed) << curve;
        }
}

TEST_F(HeroAnimation, AFootStaysWhereItIsWhileHeTurnsOnTheSpot) {
    const float fullSpeed =
        Engine::Assets::Load<QuarvelAnimationGameplaySettingsPreset>("Animation/HeroGameplay")
            ->MovementSpeed.Turn;
    for (const char* name : {"Anybody", "Bulwark", "Lynx", "Pangolin", "Shrike", "Willow"}) {
        Be(name);
        for (float turn : {1.f, 0.4f, -0.7f}) {
            Hero->SetFloat(TurnSpeed, turn);
            Update(1);
            const auto [place, velocity] = LowestStep();
            // The setting is in degrees a second, while the cross product needs radians.
            const glm::vec3 turning(0, glm::radians(turn * fullSpeed), 0);
            // Guards the next check, which a foot that hardly moves could pass when he turns
            // slowly.
            EXPECT_GT(glm::length(velocity), 0.1f) << name << ' ' << turn;
            // Seen from a turning body, a fixed point moves by the negative cross product of
            // turning and place, so the two cancel when the foot does not slide.
            EXPECT_LT(glm::length(velocity + glm::cross(turning, place)), 0.12f) << name << ' ' << turn;
        }
    }
}

TEST_F(HeroAnimation, EveryHeroHasAStanceOfHisOwn) {
    std::vector<glm::vec3> feet;
    for (const char* name : {"Anybody", "Bulwark", "Corona", "Kestrel", "Lynx", "Magpie", "Pangolin",
                             "Shrike", "Willow", "Wisp"}) {
        Be(name);
        Update(1);
        // Compares him with each hero before him, so no two of the ten may stand alike.
        for (const glm::vec3& other : feet)
            EXPECT_GT(glm::distance(other, Ankle()), 0.01f) << name;
        feet.push_back(Ankle());
    }
    EXPECT_THAT(Lines.Texts, testing::IsEmpty());
}

TEST_F(HeroAnimation, AllThatTheGameSaysMovesHimAndPasses) {
    Hero->SetFloat(AimWeight, 1);
    // A second instance with the same parameters that never gets a cue. Both are stepped together,
    // so a difference between them comes from the cue and not from idle movement.
    auto still = Asset->Create();
    still->SetBool(IsGrounded, true);
    still->SetFloat(AimWeight, 1);
    // Also the only thing that moves time on here, for both instances at once. Bones are compared
    // by index, as both come from one asset.
    auto largestDifference = [&](int frames) {
        float largest = 0;
        for (int i = 0; i < frames; i++) {
            Hero->Update(0.02f);
            still->Update(0.02f);
            const auto pose = Hero->LastSimulationResult(), stillPose = still->LastSimulationResult();
            for (std::size_t bone = 0; bone < pose.size(); bone++)
                largest = std::max(
                    largest, Engine::Math::Angle(pose[bone].LocalRotation, stillPose[bone].LocalRotation));
        }
        return largest;
    };
    // Hit stands here twice, so it must work again after it has passed.
    for (auto cue : {Ability1, Ability2, AbilityUlt, Melee, Taunt, Land, Hit, Hit, IsFiring, Ability1Loop,
                     IsDashing, AimHorizontal, TurnSpeed}) {
        auto say = [&](bool isOn) {
            const EAnimationParameterType type = AnimationParameterHelper::GetParameterType(cue);
            if (type == EAnimationParameterType::Trigger && isOn) Hero->SetTrigger(cue);
            // A trigger has nothing to switch off, so say(false) leaves it alone. For a float,
            // true becomes 1 and false 0.
            if (type == EAnimationParameterType::Boolean) Hero->SetBool(cue, isOn);
            if (type == EAnimationParameterType::Float) Hero->SetFloat(cue, isOn);
        };
        say(true);
        // After a dash he waits from the beginning, while the other goes on.
        const bool isDash = cue == IsDashing;
        EXPECT_GT(largestDifference(20), cue == IsFiring ? 1.5f : isDash ? 40 : 15) << Engine::EnumText(cue);
        say(false);
        // Called only to let two seconds pass, so its result is dropped.
        largestDifference(100);
        EXPECT_LT(largestDifference(5), isDash ? 15 : 0.5f) << Engine::EnumText(cue);
    }
    // Comes last and outside the loop, as nothing here expects this pose to pass.
    Hero->SetTrigger(Victory);
    EXPECT_GT(largestDifference(20), 15);
    EXPECT_THAT(Lines.Texts, testing::IsEmpty());
}

TEST(HeroAnimationTool, WritesWhatIsPackaged) {
    // The path is relative, so the test has to run from the directory that holds tools.
    EXPECT_EQ(std::system("tools/draw_hero_animation --check"), 0);
}

} // namespace
