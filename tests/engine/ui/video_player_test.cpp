/*
 * Plays a clip of two frames and checks that the image shows them in turn, starts over, and stays
 * disabled while there is no clip.
 */
#include "engine/ui/video_player.h"

#include <gtest/gtest.h>

#include "tests/support/player.h"

namespace Engine::Ui {
namespace {

TEST(VideoPlayer, ShowsTheFramesInALoopAndNothingWithoutAClip) {
    Tests::Player player;
    SceneObject& screen = player.Make(R"({"Image": {}, "VideoPlayer": {}})");
    Image& image = *screen.Find<Image>();
    EXPECT_FALSE(image.IsEnabled());

    Sprite first, second;
    VideoClip clip;
    clip.Frames = {&first, &second};
    clip.FramesPerSecond = 2;
    screen.Find<VideoPlayer>()->SetClip(&clip);
    // With this quarter second ahead, the checks at 0.25, 0.75 and 1.25 seconds fall into the
    // middle of frames of 0.5.
    player.Wait(0.25);
    for (Sprite* frame : {&first, &second, &first}) {
        EXPECT_TRUE(image.IsEnabled() && image.Sprite.Get() == frame);
        player.Wait(0.5);
    }
}

} // namespace
} // namespace Engine::Ui
