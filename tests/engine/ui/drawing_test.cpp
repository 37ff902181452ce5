/*
 * Builds small interfaces from JSON text, draws the screen and compares chosen pixels with the
 * colours expected there. Show puts an object into a square in the corner, Picture draws what the
 * scene holds at that moment, and Seen makes a pixel comparable with a literal. Two tests count
 * draw calls after a picture instead, and the last follows particles by their positions.
 */
#include <gmock/gmock.h>

#include "engine/ui/image.h"
#include "engine/ui/particle_image.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Engine::Ui;

namespace {

class InterfaceDrawingTest : public testing::Test, public Tests::Player {
protected:
    /// Into a square of 200 in the lower left corner of a black screen.
    SceneObject& Show(const std::string& object) {
        // The object is spliced in behind the given Rect, so it is a list of members without outer
        // braces. A Rect of its own comes later in the text and changes the square, as in the test
        // of the cards.
        return Make(R"({"Canvas": {}, "Children": [{"Name": "It", "Rect": "left 0 bottom 0 size 200", )" +
                    object + "}]}");
    }
    static std::string Seen(const Engine::Picture& picture, glm::ivec2 at) {
        Color color = picture.At(at.x, at.y);
        // Three levels forgive rounding and smoothed edges: below 0.1 is 0, above 0.9 is f, and 8
        // lies between. Halfway from red to blue, 0.5 0 0.5 reads 808.
        auto level = [](float value) { return value < 0.1f ? '0' : value > 0.9f ? 'f' : '8'; };
        return {level(color.R), level(color.G), level(color.B)};
    }
};

TEST_F(InterfaceDrawingTest, FiguresLookAsTheyAreWritten) {
    using Pixels = std::vector<std::pair<glm::ivec2, const char*>>;
    // Pixels count from the lower left. A radial fill starts at the top and goes clockwise: 0.7 is
    // 252 degrees, so the right at 90 and the bottom at 180 are lit and the left at 270 isn't. A
    // slant leans about the middle: at height 180, 30 degrees move the square by 80 * tan 30,
    // about 46, to 46..246, which takes in 230 but not 10.
    const std::pair<const char*, Pixels> cases[] = {
        {R"("Image": {"Leaf": 90, "Color": "#FF0000", "Border": 4, "BorderColor": "#00FF00", "LipHeight": 8, "Lip": "#000000"})",
         {{{15, 185}, "000"}, {{185, 185}, "f00"}, {{100, 198}, "0f0"}, {{80, 8}, "000"}, {{80, 14}, "f00"}}},
        {R"("Image": {"Top": "#FF0000", "Bottom": "#0000FF"})",
         {{{9, 198}, "f00"}, {{100, 100}, "808"}, {{9, 1}, "00f"}}},
        {R"("Image": {}, "GradientEffect": {"Gradient": ["#FF0000", "#00FF00", "#0000FF"]})",
         {{{100, 100}, "0f0"}}},
        {R"("Image": {"Form": "Circle", "Ring": 20, "Fill": "Radial", "FillAmount": 0.7})",
         {{{190, 100}, "fff"}, {{100, 10}, "fff"}, {{10, 100}, "000"}, {{110, 110}, "000"}}},
        {R"("Image": {"Fill": "Radial", "FillAmount": 0.5})", {{{150, 100}, "fff"}, {{50, 100}, "000"}}},
        {R"("Image": {"Fill": "Radial", "FillAmount": 0.2, "IsFillReversed": true})",
         {{{80, 180}, "fff"}, {{120, 180}, "000"}}},
        {R"("Image": {"Fill": "Horizontal", "FillAmount": 0.25})", {{{48, 9}, "fff"}, {{52, 9}, "000"}}},
        {R"("Image": {"Slant": 45})", {{{250, 190}, "fff"}, {{50, 190}, "000"}}},
        {R"("Image": {"CellWidth": 50, "Border": 4, "BorderColor": "#FF0000"})",
         {{{52, 100}, "f00"}, {{60, 100}, "fff"}}},
        {R"("Image": {"StripeWidth": 50, "OtherTop": "#00FF00", "OtherBottom": "#00FF00"})",
         {{{25, 9}, "fff"}, {{75, 9}, "0f0"}}},
        {R"("Image": {"Glow": 40, "GlowColor": "#00FF00"})", {{{210, 100}, "080"}, {{245, 100}, "000"}}},
        {R"("Image": {"Glyph": "plus", "Border": 10, "BorderColor": "#FF0000"})",
         {{{100, 100}, "fff"}, {{113, 140}, "f00"}}},
        {R"("Label": {"Text": "<color=green>I</color>", "Size": 120})",
         {{{100, 100}, "0f0"}, {{120, 100}, "000"}}},
        {R"("CanvasGroup": {"Alpha": 0.7}, "Children": [{"CanvasGroup": {"Alpha": 0.7}, "Image": {}}])",
         {{{99, 99}, "888"}}},
        {R"("CanvasGroup": {"Alpha": 0.5}, "Children": [{"Label": {"Text": "I", "Size": 120, "Color": "#00FF00", "Outline": 8, "OutlineColor": "#FF0000", "Drop": 8}}])",
         {{{100, 100}, "080"}}},
        {R"("Image": {"Form": "Circle"}, "Mask": {}, "Children": [{"Rect": "size 900", "Image": {"Color": "#FF0000"}}])",
         {{{100, 100}, "f00"}, {{10, 10}, "000"}, {{300, 100}, "000"}}},
        {R"("Image": {"Slant": 30}, "Mask": {}, "Children": [{"Rect": "size 900", "Image": {"Color": "#FF0000"}}])",
         {{{100, 100}, "f00"}, {{10, 180}, "000"}, {{230, 180}, "f00"}, {{190, 20}, "000"}}},
        {R"("Children": [{"Dimmer": {"Color": "#0000FF"}}, {"Rect": "size 50", "Spotlight": {}}])",
         {{{100, 100}, "000"}, {{130, 100}, "00f"}}},
    };
    // Text in a half transparent group has to fade as one. Green at 0.5 over black reads 080,
    // while a red outline fading by itself beneath the letter would leave 0.25 of red and read
    // 880.
    for (const auto& [object, pixels] : cases) {
        SceneObject& root = Show(object);
        Engine::Picture picture = Picture();
        for (auto [at, color] : pixels)
            EXPECT_EQ(Seen(picture, at), color) << object << " at " << at.x << ", " << at.y;
        root.SetActive(false);
    }
}

TEST_F(InterfaceDrawingTest, TheEdgesOfASlicedTextureKeepTheirSize) {
    // Blue fills texels 10 to 20 of a red texture. Stretched whole to 200, x = 30 falls on texel
    // 4.5, which is red. With slices of 10 the edges keep 10 pixels, and x = 30 falls on 10 + 20 /
    // 180 * 10, about 11, which is blue.
    Engine::Picture pixels({30, 30}, Color::Hex(0xFF0000));
    pixels.Paste(Engine::Picture({10, 10}, Color::Hex(0x0000FF)), {10, 10});
    Texture texture(pixels);
    Sprite sprite;
    sprite.Texture = &texture;
    Show(R"("Image": {})");
    Find<Image>("It").Sprite = &sprite;
    EXPECT_EQ(Seen(Picture(), {30, 100}), "f00");
    sprite.Slices = glm::vec4(10);
    EXPECT_EQ(Seen(Picture(), {30, 100}), "00f");
    EXPECT_EQ(Seen(Picture(), {5, 100}), "f00");
}

TEST_F(InterfaceDrawingTest, AMaterialGreysTintsAndCutsItsGraphicOnly) {
    Show(
        R"("Image": {"Color": "#0000FF"}, "Children": [{"Name": "Bar", "Image": {"Material": "Gui/Materials/Faint", "Color": "#000000"}}])");
    auto& bar = Find<Image>("Bar");
    std::unique_ptr<Material> own = bar.Material->Copy();
    bar.Material = own.get();
    own->SetFloat("_Grey", 1);
    own->Blend = Blend::Off;
    EXPECT_EQ(Seen(Picture(), {100, 100}), "888");

    own->SetFloat("_Grey", 0);
    own->SetMainColor(Color::Hex(0xFF0000));
    // The red main colour turns the white bar red, and adding that to the blue below gives f0f.
    own->Blend = Blend::Additive;
    bar.Color = Color::White;
    EXPECT_EQ(Seen(Picture(), {100, 100}), "f0f");

    own->SetMainColor(Color::White);
    own->Blend = Blend::Off;
    // Up to 50 from the left the bar keeps its own colour, from there to 100 it takes _Color2, and
    // beyond that it is cut. With blending off the cut part comes out black instead of showing the
    // blue behind.
    own->SetFloat("_Margin1", 50);
    own->SetFloat("_Margin2", 100);
    own->SetColor("_Color2", Color::Hex(0x00FF00));
    Engine::Picture picture = Picture();
    EXPECT_EQ(Seen(picture, {45, 100}) + Seen(picture, {55, 100}) + Seen(picture, {105, 100}), "fff0f000f");
}

TEST_F(InterfaceDrawingTest, FiguresAndTextsShareOneCall) {
    SceneObject& root = Show(R"("Row": {})");
    for (int i = 0; i < 50; i++)
        Make(R"({"Rect": "size 20", "Image": {"Round": 4, "Shadow": 2}, "Children": [{"Label": "Hi"}]})",
             root.FindChild("It"));
    Picture();
    EXPECT_EQ(Display().Gpu().Drawn().Calls, 1);
}

TEST_F(InterfaceDrawingTest, CardsSideBySideShareTheirCallsAndOneOnTopStaysThere) {
    SceneObject& root = Show(R"("Rect": "left 0 bottom 0 w 1000 h 200", "Row": 40)");
    auto add = [&](const char* rect, const char* color) {
        Make(fmt::format(R"({{"Rect": "{0}", "Image": {{"Round": 20, "Border": 4, "Color": "{1}"}},
                              "Children": [{{"Rect": "size 40", "Image": {{"Color": "#FF0000"}}}}]}})",
                         rect, color),
             root.FindChild("It"));
        Picture();
        return Display().Gpu().Drawn().Calls;
    };
    const int calls = add("size 200", "#00FF00");
    EXPECT_EQ(add("size 200", "#00FF00"), calls);
    EXPECT_EQ(add("size 200", "#00FF00"), calls);
    // A loose child isn't lined up by the row: it spans 30 to 230 and has to hide the first card's
    // red square at 100, while its own shows at 130. Sharing calls without regard to overlap would
    // break this order.
    add("left 30 bottom 0 size 200 loose", "#0000FF");
    const Engine::Picture picture = Picture();
    EXPECT_EQ(Seen(picture, {100, 100}) + Seen(picture, {130, 100}) + Seen(picture, {340, 100}), "00ff00f00");
}

TEST_F(InterfaceDrawingTest, ParticlesReachTheirAttractorAndThenThePlayEnds) {
    Show(
        R"("ParticleImage": {"Burst": 5, "Attractor": "./Goal"}, "Children": [{"Name": "Goal", "Rect": "x 800 y 400 size 10"}])");
    auto& particles = Find<ParticleImage>("It");
    particles.Play();
    // The play lasts about a second: after 59 frames the particles still live close to the goal,
    // two frames later it is over.
    Frames(59);
    ASSERT_EQ(particles.Positions().size(), 5u);
    for (glm::vec2 position : particles.Positions())
        EXPECT_LT(glm::distance(position, BoxOf("Goal").Center()), 100);
    Frames(2);
    EXPECT_FALSE(particles.IsPlaying());
}

} // namespace
