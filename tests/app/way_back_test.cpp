// What a player sees from his knock-out until he is back.
#include <gtest/gtest.h>

#include "client/view_components/states/state_component.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/stage.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Tests;

namespace {

constexpr float Width = 1280, Slanted = 110; // of the stripes' ends

/// Stripes and their edges are blue throughout; keys, faces and numbers are not.
bool ShowsOnlyStripes(const Picture& picture) {
    // Every fifth pixel each way is sampled, and the first whose blue is less than 0.05 above its
    // red ends the scan with false.
    for (int y = 0; y < picture.Size.y; y += 5)
        for (int x = 0; x < picture.Size.x; x += 5)
            if (const glm::vec3 color = picture.At(x, y).Rgb(); color.b < color.r + 0.05f) return false;
    return true;
}

TEST(WayBack, ShowsTheNearestFightAndStripesHideTheCutsToItAndBack) {
    StagedMatch match("FlashPoint", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Put(Me, {-21, 14});
    match.Face({-30, 14});
    match.Hold(Ally, {7, -1}); // beyond a lantern
    match.Hold(Enemy, {9, 1});
    match.Player.Wait(0.5);
    auto eye = [] { return Camera::Main()->Object().Position(); };
    auto yaw = [] { return Math::ToEuler(Camera::Main()->Object().Rotation()).y; };
    // std::exchange hands back the eye of the last check and stores the present one, so the
    // distance is the step between two checks. A smooth glide therefore doesn't add up to a cut; a
    // single step of more than 3 does.
    auto passCut = [&] {
        glm::vec3 before = eye();
        match.Player.WaitUntil([&] { return glm::distance(std::exchange(before, eye()), eye()) > 3; },
                               "the cut", 3);
        const Ui::Box band = match.Player.BoxOf("Sweep/Band");
        // With Width 1280 and Slanted 110 the band has to reach from below -110 to beyond 1390, so
        // that its slanted ends stay out of the picture at the moment of the cut.
        EXPECT_TRUE(band.Min.x < -Slanted && band.Max.x > Width + Slanted) << band.Min.x << " " << band.Max.x;
        EXPECT_TRUE(ShowsOnlyStripes(match.Player.Picture())) << "the HUD is below them, too";
        match.Player.Wait(0.4);
        EXPECT_FALSE(match.Player.Sees("Sweep/Band"));
    };
    const float looked = yaw();
    match.Kill(Me, Enemy);
    passCut();
    EXPECT_LT(std::abs(Math::DeltaAngle(looked, yaw())), 45) << "left stays left";
    match.Player.Wait(1.5);
    match.Player.Hit(KeyCode::Q);
    EXPECT_FALSE(match.Player.Find<StateComponent>("First/Notice").IsIn("NotReadyNotificationUnavailable"))
        << "his abilities are grey, that is enough";
    for (int player : {Ally, Enemy}) {
        const glm::vec3 place =
            match.Facade().CurrentTarget.GetTarget(match.HeroOf(player))->Object().Position();
        // Head and feet are one Up above and below the target's position. A positive z means in
        // front of the camera, and the limits keep the body off the edges, with more room left at
        // the bottom.
        const glm::vec3 head = Camera::Main()->WorldToViewportPoint(place + Math::Up),
                        feet = Camera::Main()->WorldToViewportPoint(place - Math::Up);
        EXPECT_TRUE(feet.z > 0 && feet.x > 0.1f && feet.x < 0.9f && feet.y > 0.25f && head.y < 0.9f)
            << player << ": " << feet.x << " " << feet.y;
        // The height is a share of the view, so 60 of 720 pixels asks for more than about 0.083 of
        // it.
        EXPECT_GT(720 * (head.y - feet.y), 60) << player;
    }
    const glm::vec4 followed = MainStage().Globals.GetVector("LocalCharacterPos");
    // Ally is held at x = 7 and Enemy at x = 9, so a tolerance of 0.5 tells which of them is
    // followed.
    EXPECT_NEAR(followed.x, 7, 0.5f) << "what stands before him makes way";
    match.Kill(Ally, Enemy);
    match.Player.Wait(0.3);
    EXPECT_TRUE(MainStage().Globals.Has("LocalCharacterPos")) << "it would come back before the fight";

    passCut();
}

TEST(WayBack, ShowsWhoStandsWhileHisWholeTeamIsOut) {
    StagedMatch match("Arena", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Put(Me, {-12, -10});
    match.Hold(Enemy, {12, 10});
    match.Player.Wait(0.5);
    // Me falls last, when both allies are already out and no teammate is left to be shown.
    for (int player : {Ally, Ally + 1, Me})
        match.Kill(player, Enemy);
    match.Player.Wait(2.5);
    const SceneObject& enemy = match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy))->Object();
    const glm::vec3 shown = Camera::Main()->WorldToViewportPoint(enemy.Position());
    EXPECT_TRUE(shown.z > 0 && std::abs(shown.x - 0.5f) < 0.4f && std::abs(shown.y - 0.5f) < 0.4f)
        << shown.x << " " << shown.y;
}

} // namespace
