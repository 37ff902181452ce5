/*
 * Checks that lines of text such as "Scale to 3 Linear" set and animate the fields of scene
 * objects, and that clips and an animator move them over time. A line is parsed and started,
 * simulated time passes in Player.Wait, and the value on the object is compared with one worked
 * out by hand. The tween tests share the fixture's small canvas of an image and a label; the clip
 * and animator tests build their own objects. Waits within a test add up, so changing one shifts
 * the values expected after it.
 */
#include <gmock/gmock.h>

#include "engine/motion/animator.h"
#include "engine/motion/channel_tween.h"
#include "engine/motion/clip_player.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "tests/support/player.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class Channels : public testing::Test {
protected:
    // Gives just the x part of a channel, so a value of several parts is checked through a
    // narrower channel, as Opacity is for the alpha of a colour.
    static float Read(SceneObject& object, const char* channel) {
        return Channel::Of(object, channel).Get().x;
    }
    // The first word names the channel and the rest is left in words for Assignment, whose result
    // is run at once. A bad line throws out of here, which the test of mistakes relies on.
    static void Set(SceneObject& object, std::string_view line) {
        Words words(line);
        std::string name = words.Next();
        Assignment(object, name, words)();
    }

    // Must stay first: Panel is made through it, and Card and Goal are looked up in Panel.
    Tests::Player Player;
    SceneObject& Panel = Player.Make(R"({"Name": "Panel", "Canvas": {}, "Children": [
        {"Name": "Card", "Rect": "left 100 top 0 w 40 h 40", "Image": {"Glow": 4}},
        {"Name": "Goal", "Rect": "right 0 bottom 0 w 40 h 40", "Label": "abcd"}]})");
    SceneObject& Card = *Panel.FindChild("Card");
    SceneObject& Goal = *Panel.FindChild("Goal");
};

TEST_F(Channels, ALineSaysWhereATweenBeginsAndEnds) {
    struct {
        const char *Before, *Line, *Channel;
        // Values after 0, 0.5 and 1 second. The default ease is 0.75 done at halfway, hence Alpha
        // 0.75. Size reaches 40 + 5 * 0.25 = 41.25 and snaps to 41. Glow covers 20 units at 20 a
        // second, and its curve stands at 2 halfway: 4 + 20 * 2 = 44. An angle goes the short way,
        // from 10 through 0 to -10 for 350; with beyond it goes through 160 to 310, which reads as
        // -50.
        float AtOnce, Halfway, AtEnd;
    } cases[] = {
        {"Scale 1", "Scale to 3 Linear", "ScaleY", 1, 2, 3},
        {"Scale 1", "Scale from 0.5 to 1.5 after 0.5 in 0.5", "ScaleX", 0.5, 0.5, 1.5},
        {"ShiftY 10", "ShiftY from by -24 Linear", "ShiftY", -14, -2, 10},
        {"Width 40", "Size by 5 0 snap InQuad", "Width", 40, 41, 45},
        {"Alpha 1", "Alpha from 0", "CanvasGroup.Alpha", 0, 0.75, 1},
        {"Color #FFFFFF", "Color to #000000 0.5 Linear", "Opacity", 1, 0.75, 0.5},
        {"Glow 4", "Image.Glow to 24 at 20 curve 0 2 1", "Glow", 4, 44, 24},
        {"Angle 10", "Angle to 350 Linear", "Angle", 10, 0, -10},
        {"Angle 10", "Angle to 310 beyond Linear", "Angle", 10, 160, -50},
        {"Angle 10", "Rotation by 0 0 90 around-self Linear", "Angle", 10, 55, 100},
    };
    for (auto [before, line, channel, atOnce, halfway, atEnd] : cases) {
        SCOPED_TRACE(line);
        // Card keeps what the previous case left on it, so the starting value is set again.
        Set(Card, before);
        Tween tween = Animate(Card, line);
        for (float expected : {atOnce, halfway, atEnd}) {
            EXPECT_NEAR(Read(Card, channel), expected, 0.01);
            // Waiting after the check puts the first reading at time 0 and the end of the loop at
            // 1.5 seconds, when the tween must be over.
            Player.Wait(0.5);
        }
        EXPECT_FALSE(tween.IsActive());
    }
}

TEST_F(Channels, TheStartIsReadWhenTheDelayIsOver) {
    Tween tween = Animate(Card, "Scale by 1 after 0.5 in 0.1");
    Player.Wait(0.25);
    // Changed during the delay, so the tween has to add its 1 to this 5. A start read at creation
    // would miss it.
    Card.LocalScale = glm::vec3(5);
    Player.Wait(0.5);
    EXPECT_EQ(Card.LocalScale, glm::vec3(6));
}

TEST_F(Channels, ARectangleGoesToAnotherWhileATextIsTyped) {
    // With no end given, the text runs from empty to the present "abcd", so half the time shows
    // two letters.
    Tween going = Animate(Card, "Position to ../Goal"), typing = Animate(Goal, "Text from '' Linear");
    Player.Wait(0.5);
    EXPECT_EQ(Goal.Find<Ui::Label>()->Text(), "ab");
    Player.Wait(0.5);
    EXPECT_LT(glm::distance(Card.Position(), Goal.Position()), 0.01);
}

TEST_F(Channels, AnyFieldCanBeSetAndMistakesAreNamed) {
    Set(Card, "Glyph lock");
    Set(Card, "Fill Radial");
    Set(Card, "Bottom #FF0000");
    EXPECT_EQ(Card.Find<Ui::Image>()->Glyph.Name, "lock");
    EXPECT_EQ(Card.Find<Ui::Image>()->Fill, Ui::FillMethod::Radial);
    EXPECT_EQ(Card.Find<Ui::Image>()->Bottom, Color(1, 0, 0));

    SceneObject& sparks = Player.Make(R"({"Name": "Sparks", "ParticleSystem": {}})");
    auto& particles = *sparks.Find<ParticleSystem>();
    Set(sparks, "ColorOverLifetime #FF0000 #0000FF");
    // On a particle system Color lands in StartColor, and _Power below lands in the material
    // overrides.
    Set(sparks, "Color #00FF00");
    Set(sparks, "_Power 3");
    Set(sparks, "Materials Materials/Lit");
    EXPECT_EQ(particles.ColorOverLifetime.Evaluate(1), Color(0, 0, 1));
    EXPECT_EQ(particles.StartColor.Evaluate(0), Color(0, 1, 0));
    EXPECT_EQ(particles.Overrides.GetFloat("_Power"), 3);
    EXPECT_EQ(particles.SharedMaterial()->Path, "Materials/Lit");

    // Wrong in turn: an unknown name, a word too many, unreadable or unknown values, and a field
    // of a Label that Card doesn't have.
    for (const char* wrong :
         {"Sclae 1", "Alpha 1 2", "Color red", "Glyph no-such", "Sprite No/Such", "Label.Size 3"})
        EXPECT_THROW(Set(Card, wrong), std::runtime_error) << wrong;
    // A glyph can be set, as above, but has nothing between two values to pass through, so a tween
    // of it must throw.
    for (const char* wrong :
         {"Glyph to 1", "Scale to", "Scale to 1 quickly", "Alpha to ../Goal", "Text to a"})
        EXPECT_THROW((void)Animate(Card, wrong), std::runtime_error) << wrong;
}

TEST_F(Channels, ClipsPlayQueueAndCall) {
    // The raw string needs its own delimiter because SetText(shown)" contains the characters that
    // would end a plain one.
    SceneObject& ball = Player.Make(R"json({"Children": [{"Name": "Spark", "Label": "-"}], "ClipPlayer": {
        "Show": {". X": "0: 0, 0.5: 10, 1: 20 InQuad", "./Spark Active": "0: 0, 0.5: 1",
                 "Events": {"1": "./Spark:SetText(shown)"}},
        "Idle": {"Loops": true, "Start": 0.25, ". X": "0: 100, 1: 200"}}})json");
    auto& clips = *ball.Find<ClipPlayer>();
    SceneObject& spark = *ball.FindChild("Spark");
    clips.Play();
    clips.PlayQueued("Idle");
    Signal<> ended = clips.Ended();
    Player.Wait(0.4);
    EXPECT_FALSE(spark.IsActive());
    Player.Wait(0.35);
    EXPECT_TRUE(spark.IsActive());
    // At 0.75 seconds the second stretch is half done: 10 + 10 * 0.25 = 12.5 with InQuad.
    EXPECT_NEAR(ball.LocalPosition.x, 12.5, 0.01);
    EXPECT_EQ(spark.Find<Ui::Label>()->Text(), "-");
    Player.Wait(0.25 + 1.5);
    EXPECT_EQ(spark.Find<Ui::Label>()->Text(), "shown");
    // Show ended after 1 second, so Idle has run for 1.5. From its start at 0.25 that makes 1.75,
    // which loops to 0.75: 100 + 75.
    EXPECT_NEAR(ball.LocalPosition.x, 175, 0.01);

    clips.Play("Show");
    EXPECT_EQ(ball.LocalPosition.x, 0);
    // The signal was taken before Show first ended; neither the queued clip nor this new Play may
    // complete it, only the player coming to a stop.
    EXPECT_FALSE(ended.Done());
    Player.Wait(1);
    EXPECT_TRUE(ended.Done() && !clips.IsPlaying());

    Player.ExpectError("\". X\": its times must rise");
    Player.Make(R"({"Name": "Wrong", "ClipPlayer": {"Wrong": {". X": "1: 0, 0: 1"}}})");
}

TEST_F(Channels, AnAnimatorFollowsItsTriggersAndFades) {
    SceneObject& box = Player.Make(R"({"Name": "Box", "Animator": "../tests/engine/motion/box_controller"})");
    Animator& animator = *box.Find<Animator>();
    std::vector<std::string> ended;
    Subscription listening =
        animator.ClipEnded.Subscribe([&](const std::string& state) { ended.push_back(state); });

    animator.SetTrigger("Pop"); // waits until the box is open
    Player.Wait(1);
    EXPECT_EQ(animator.CurrentState(), "Idle");
    animator.Integers["Size"] = 2;
    animator.SetTrigger("Open");
    Player.Wait(0.25);
    EXPECT_EQ(animator.CurrentState(), "Open");
    // Halfway through the fade y is the mean of the two states' 1 and 5, which is 3.
    EXPECT_NEAR(box.LocalPosition.y, (1 + 5) / 2., 0.01);
    Player.Wait(1);
    EXPECT_EQ(animator.CurrentState(), "BigPop");
    EXPECT_THAT(ended, ElementsAre("Idle", "Open", "BigPop"));

    // Switching the object off and on must start the state machine over from Idle.
    box.SetActive(false);
    box.SetActive(true);
    Player.Frames();
    EXPECT_EQ(animator.CurrentState(), "Idle");
}

} // namespace
} // namespace Engine
