// What a player sees from his knock-out until he is back.
#include <gtest/gtest.h>

#include "engine/rendering/camera.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Tests;

namespace {

constexpr float Width = 1280, Slanted = 110; // of the stripes' ends

TEST(WayBack, ShowsThePointAndStripesHideTheCutToTheHero) {
    StagedMatch match("FlashPoint", Kestrel);
    match.WaitForSpawn();
    match.CalmBots();
    match.Put(Me, {-12, 3});
    match.Face({-30, 3});
    match.Player.Wait(0.5);
    match.Kill(Me, Enemy);
    match.Player.Wait(4.5);
    const int point = match.Facade().Helper.CapturePointNetworkId;
    const glm::vec3 seen = Camera::Main()->WorldToViewportPoint(
        match.Facade().CurrentTarget.GetTarget(point)->Object().Position());
    EXPECT_TRUE(seen.z > 0 && seen.x > 0.2f && seen.x < 0.8f && seen.y > 0.3f && seen.y < 0.85f)
        << seen.x << " " << seen.y;

    auto eye = [] { return Camera::Main()->Object().Position(); };
    glm::vec3 before = eye();
    match.Player.WaitUntil([&] { return glm::distance(std::exchange(before, eye()), eye()) > 3; }, "the cut",
                           3);
    const Ui::Box band = match.Player.BoxOf("Sweep/Band");
    EXPECT_TRUE(band.Min.x < -Slanted && band.Max.x > Width + Slanted) << band.Min.x << " " << band.Max.x;
    match.Player.Wait(0.4);
    EXPECT_FALSE(match.Player.Sees("Sweep/Band"));
}

} // namespace
