/*
 * Parses colours and gradients, sends pictures through PNG files and draws into small offscreen
 * displays whose pixels are read back. A display test registers a callback with On for a stage and
 * keeps the returned handle in a local. Capture or Draw then runs the callbacks, and At reads
 * single pixels of the captured picture. The main screen, loop and input belong to the whole
 * process, so each display lives only as long as its test or loop body.
 */
#include <thread>

#include <gtest/gtest.h>

#include "engine/graphics/gradient.h"
#include "engine/input/input.h"
#include "engine/json/json.h"
#include "engine/time/frame_loop.h"
#include "engine/window/display.h"

using namespace Engine;
using namespace std::chrono_literals;

namespace {

const DisplaySettings Small{.Place = {.Size = {64, 32}}, .IsOffscreen = true, .DrawsEachFrame = false};

// Covers the current target with the texture. Premultiplied blending adds the source as it is and
// scales what lies below by one minus the source's opacity.
void Show(Gpu& gpu, const Texture& texture) {
    Program& copy = gpu.ProgramOf("Copy");
    copy.Set("Source", &texture);
    gpu.Cover(copy, {.Blend = Blend::Premultiplied});
}

} // namespace

TEST(Colors, AreReadInAllTheirForms) {
    // ToHex writes capitals and adds the opacity digits only for a colour that isn't opaque: six
    // digits here, eight in the next line.
    EXPECT_EQ(Json::Read<Color>(R"("#FF8000")").ToHex(), "#FF8000");
    EXPECT_EQ(Json::Read<Color>(R"("#ff800040")").ToHex(), "#FF800040");
    EXPECT_EQ(Json::Read<Color>(R"("#FF0000 0.25")"), Color(1, 0, 0, 0.25f));
    EXPECT_EQ(Json::Read<Color>("[0, 1, 0]"), Color(0, 1, 0));
    for (const char* wrong : {R"("#FF80")", R"("#GG8000")", R"("#FF8000 much")", "[1, 2]", "3"})
        EXPECT_THROW(Json::Read<Color>(wrong), Json::Error) << wrong;
}

TEST(Gradients, BlendColourAndOpacityEachBetweenTheirOwnKeys) {
    // Entries without a time are spread evenly, here to 0, 0.5 and 1. So 0.25 lies halfway between
    // red and blue, and -1 is held at the first key.
    auto gradient = Json::Read<Gradient>(R"(["#FF0000", "#0000FF", "#0000FF 0"])");
    EXPECT_EQ(gradient.Evaluate(-1), Color(1, 0, 0));
    EXPECT_EQ(gradient.Evaluate(0.25f), Color(0.5f, 0, 0.5f));
    // Each key gives its value first and its time second: opacity 0 at 0.5 and 1 at 1. At 0.75
    // that makes 0.5, while the colour keys still give plain blue.
    gradient.AlphaKeys = {{0, 0.5f}, {1, 1}};
    EXPECT_EQ(gradient.Evaluate(0.75f), Color(0, 0, 1, 0.5f));
    EXPECT_EQ(Json::Read<Gradient>(Json::Write(gradient)), gradient);
}

TEST(Pictures, ComeBackFromTheirFileTheRightWayUp) {
    Picture picture({3, 2}, Color::Black);
    // Only one pixel of the pasted square fits into 3 by 2, the rest is cut off. A single red
    // corner shows up rows that were flipped on the way through the file.
    picture.Paste(Picture({5, 5}, Color(1, 0, 0)), {2, 1});
    const auto file = std::filesystem::path(testing::TempDir()) / fmt::format("picture{0}.png", getpid());
    picture.SavePng(file);
    Picture read = Picture::LoadPng(file);
    std::filesystem::remove(file);
    EXPECT_EQ(read.Pixels, picture.Pixels);
    EXPECT_EQ(read.At(2, 1), Color(1, 0, 0));
    EXPECT_THROW(Picture::DecodePng(std::vector<std::uint8_t>{'B', 'M', 0, 0, 0}), std::runtime_error);
}

TEST(Displays, DrawTheStagesInTheirOrderAndFollowTheirSize) {
    Display display(Small);
    RenderTexture half({8, 8}, RenderTexture::Holds::ColorAndDepth, 4);
    // Registered first but drawn last. If the order of registration counted, the blue clear of the
    // cameras would wipe this out.
    auto interface = display.On(DrawStage::Interface, [&](Gpu& gpu) { Show(gpu, half); });
    auto cameras = display.On(DrawStage::Cameras, [&](Gpu& gpu) {
        gpu.Clear(Color(0, 0, 1));
        gpu.SetTarget(&half);
        gpu.Clear(Color(1, 0, 0, 0.4f));
    });
    // Red at 0.4 over blue: 0.4 * 255 = 102 is 66 in hex, and 0.6 * 255 = 153 is 99.
    EXPECT_EQ(display.Capture().At(63, 31).ToHex(), "#660099");

    display.Resize({200, 100});
    EXPECT_EQ(MainScreen().Size(), glm::ivec2(200, 100));
    EXPECT_EQ(display.Capture().At(199, 99).ToHex(), "#660099");
}

TEST(Displays, RememberNoSizeThatTheWindowSystemPassesThrough) {
    Display display(Small);
    auto wait = [](std::chrono::milliseconds time) {
        std::this_thread::sleep_for(time);
        MainLoop().Step(0.1);
    };
    for (bool isFullScreen : {true, false}) {
        // The pause lets the size settle before the next switch. In the second round it passes in
        // full screen, and the size reached there must still not be remembered.
        wait(600ms);
        MainInput().FullScreenRequested();
        display.Resize({200, 100});
        // Steps the loop without a pause, so the new size is too fresh to count as chosen.
        wait(0ms);
        EXPECT_EQ(display.Place().Size, Small.Place.Size);
        EXPECT_EQ(display.Place().IsFullScreen, isFullScreen);
    }
    wait(600ms);
    EXPECT_EQ(display.Place().Size, glm::ivec2(200, 100)) << "that stayed, so it is the player's";
}

TEST(Displays, ATextureOutlivesThemAndKeepsWhatWasWritten) {
    const Picture green({2, 2}, Color(0, 1, 0));
    const auto file = std::filesystem::path(testing::TempDir()) / fmt::format("texture{0}.png", getpid());
    green.SavePng(file);
    Texture made(green), packaged;
    packaged.File = file;
    for (Texture* texture : {&made, &packaged}) {
        // Without smoothing each quarter of the display shows one texel unmixed, so the corner
        // pixels can be compared exactly.
        texture->IsSmooth = false;
        for (std::uint8_t red : {100, 200}) {
            Display display(Small);
            auto drawing = display.On(DrawStage::Cameras, [&](Gpu& gpu) { Show(gpu, *texture); });
            // Drawing first puts the texture on this display, so the write has to change one that
            // is already in use.
            display.Draw();
            texture->Write({1, 1}, {1, 1}, std::array<std::uint8_t, 4>{red, 0, 0, 255});
            Picture picture = display.Capture();
            EXPECT_EQ(picture.At(0, 0), Color(0, 1, 0));
            EXPECT_EQ(picture.At(63, 31), Color(red / 255.f, 0, 0));
        }
    }
    std::filesystem::remove(file);
}

TEST(Displays, ATextureThatIsPaintedIsOnEachOfThem) {
    int painted = 0;
    Texture texture([&] {
        painted++;
        return Picture({2, 2}, Color(0, 1, 0));
    });
    // Only the painter knows the size. As the count is still 1 after the first display, that
    // display must use the picture painted for this question.
    EXPECT_EQ(texture.Size(), glm::ivec2(2));
    for (int displays : {1, 2}) {
        Display display(Small);
        auto drawing = display.On(DrawStage::Cameras, [&](Gpu& gpu) { Show(gpu, texture); });
        display.Draw();
        display.Draw();
        EXPECT_EQ(display.Capture().At(0, 0), Color(0, 1, 0));
        EXPECT_EQ(painted, displays) << "it isn't kept, but painted once for each";
    }
}
