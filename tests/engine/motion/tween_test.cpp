/*
 * Steps the main loop by hand in tenths of a second and checks what tweens, sequences, eases and
 * typed text give at each step. In the fixture a tween writes to Value and callbacks write to
 * Notes, so a test can tell both where a tween stood and which callbacks ran, in what order.
 * Tweens are owned by the handles the tests hold, and several tests turn on what happens when a
 * handle is completed, killed, replaced or destroyed.
 */
#include "engine/motion/tween.h"

#include <gmock/gmock.h>

#include "engine/motion/typed_text.h"
#include "engine/scenes/scene_object.h"
#include "engine/time/frame_loop.h"

namespace Engine {
namespace {

using namespace testing;

class Tweens : public Test {
protected:
    Tween ToTen(Timing timing) {
        return Tween::Number(0, 10, timing, [this](float value) { Value = value; });
    }
    // Collects Value after each step, rounded to hundredths so that the sums of 0.1 compare equal
    // to whole numbers.
    std::vector<float> Frames(int count) {
        std::vector<float> values;
        while (count-- > 0) {
            MainLoop().Step(0.1);
            values.push_back(std::round(Value * 100) / 100);
        }
        return values;
    }
    std::function<void()> Note(std::string text) {
        return [=, this] { Notes.push_back(text); };
    }

    // No tween here writes -1, so finding it means that nothing has been applied yet.
    float Value = -1;
    std::vector<std::string> Notes;
};

TEST(Eases, AllLeadFromZeroToOneInTheirOwnWay) {
    // Sampled just inside both ends; 0 is left to the table below.
    for (int i = 1; i <= 35; i++) {
        EXPECT_NEAR(Evaluate(Ease(i), 1e-5f), 0, 0.01) << i;
        EXPECT_NEAR(Evaluate(Ease(i), 1 - 1e-5f), 1, 0.01) << i;
    }
    std::tuple<int, float, float> known[] = {{0, 0.5, 0.75},     {5, 0.5, 0.25},   {9, 0.5, 0.875},
                                             {10, 0.25, 0.0625}, {27, 0.5, 1.088}, {30, 0.3636, 1.0},
                                             {32, 0.5, 0.5},     {32, 0.6667, 0}};
    for (auto [ease, time, share] : known)
        EXPECT_NEAR(Evaluate(Ease(ease), time), share, 1e-3) << ease;
    // The curve's own times are stretched over the tween: half of a curve that runs from 0 to 2 is
    // its time 1, where it stands at 2. Unstretched, time 0.5 would give 1.
    EXPECT_FLOAT_EQ(Evaluate(Ease(37), 0.5f, {{{0, 0}, {2, 4}}}), 2);
}

TEST_F(Tweens, WaitOnceAndThenLoop) {
    // The delay leaves -1 after 0.1 and gives 0 after 0.2 seconds. At 0.4 one round ends and the
    // next begins: Restart is back at 0, while the others show 10 and then go down or on to 20. A
    // delay taken again before the second round would shift the last values.
    std::pair<LoopType, std::vector<float>> cases[] = {{LoopType::Restart, {-1, 0, 5, 0, 5, 10, 10}},
                                                       {LoopType::Yoyo, {-1, 0, 5, 10, 5, 0, 0}},
                                                       {LoopType::Incremental, {-1, 0, 5, 10, 15, 20, 20}}};
    for (auto& [loop, values] : cases) {
        Value = -1;
        Tween tween = ToTen({.Seconds = 0.2f, .Delay = 0.2f, .Ease = Ease::Linear, .Loops = 2, .Loop = loop});
        EXPECT_EQ(Frames(7), values);
        EXPECT_FALSE(tween.IsActive());
    }
}

TEST_F(Tweens, GoBySpeedAndByTheirOwnClock) {
    // With IsSpeedBased the 50 is units a second, so the way from 0 to 10 takes 0.2 seconds, two
    // steps.
    Tween tween = ToTen({.Seconds = 50, .Ease = Ease::Linear, .IsSpeedBased = true, .IsUnscaled = true});
    Tween paused = Tween::Number(0, 1, {.Seconds = 0.1f}, [](float) {});
    MainLoop().Clock.TimeScale = 0;
    EXPECT_THAT(Frames(2), ElementsAre(5, 10));
    // The loop outlives this test, and a scale left at 0 would stop the scaled tweens of later
    // ones.
    MainLoop().Clock.TimeScale = 1;
    EXPECT_TRUE(paused.IsActive());
}

TEST_F(Tweens, EachWayToEndTellsWhatItShould) {
    using Texts = std::vector<std::string>;
    // The tween is on the heap so that a case can destroy it, and the signal is taken beforehand
    // because it is asked after the tween may be gone. One step brings Value to 1, then how ends
    // the tween, and another step shows whether it still moves.
    auto end = [&](auto how) {
        Notes.clear();
        auto tween = std::make_unique<Tween>(ToTen({.Ease = Ease::Linear}));
        tween->OnComplete(Note("complete"));
        tween->OnKill(Note("kill"));
        Signal<> ended = tween->Ended();
        Frames(1);
        how(tween);
        return std::tuple(Frames(1)[0], Notes, ended.Done());
    };
    EXPECT_EQ(end([](auto& tween) { tween->Complete(); }), std::tuple(10, Texts{"complete", "kill"}, true));
    EXPECT_EQ(end([](auto& tween) { tween->Kill(); }), std::tuple(1, Texts{"kill"}, true));
    EXPECT_EQ(end([](auto& tween) { *tween = {}; }), std::tuple(1, Texts{"kill"}, true));
    // Destroying the handle stops the tween silently, with no callback and no signal, unlike
    // assigning an empty tween over it.
    EXPECT_EQ(end([](auto& tween) { tween.reset(); }), std::tuple(1, Texts{}, false));
    EXPECT_EQ(end([](auto& tween) { tween->Rewind(), tween->Kill(); }), std::tuple(0, Texts{"kill"}, true));
}

TEST_F(Tweens, SurviveCallbacksThatDestroyThemAndTargetsThatGo) {
    std::vector<Tween> all;
    // The first step destroys the running tween from within its own setter, along with the one
    // after it, which then must not write to Value.
    all.push_back(Tween::Number(0, 1, {}, [&](float) { all.clear(); }));
    all.push_back(ToTen({}));
    auto target = std::make_unique<SceneObject>();
    // Its target is gone before the first step, so the 7 must never be written; Each(-1) covers
    // this tween and the cleared ones.
    Tween orphan({.Apply = [&](float) { Value = 7; }, .Target = target.get()}, {});
    target.reset();
    EXPECT_THAT(Frames(2), Each(-1));
    EXPECT_FALSE(orphan.IsActive());
}

TEST_F(Tweens, ASkippedSequenceStillDoesEverythingInOrder) {
    auto make = [&] {
        return Sequence()
            .Then(ToTen({.Seconds = 0.2f, .Ease = Ease::Linear}))
            .Call(Note("middle"))
            .Wait(0.1f)
            .Then(Tween::Number(10, 30, {.Seconds = 0.2f, .Ease = Ease::Linear},
                                [this](float v) { Value = v; }))
            .Call(Note("end"))
            .Play();
    };
    Tween whole = make();
    EXPECT_THAT(Frames(5), ElementsAre(5, 10, 10, 20, 30));
    whole = make();
    Frames(1);
    // Skips from 0.1 seconds to the end: both calls must still run, once and in order, and the
    // last tween must leave its 30. Notes still holds the pair from the first run.
    whole.Complete();
    EXPECT_EQ(Value, 30);
    EXPECT_THAT(Notes, ElementsAre("middle", "end", "middle", "end"));
}

TEST(TypedTexts, CountLettersAndKeepTagsWhole) {
    // Four letters count here, as tags don't, so a quarter is one letter; it is a whole character
    // of two bytes, and the open tag gets closed.
    EXPECT_EQ(TypedText("", "<b>да</b>ab", 0.25f), "<b>д</b>");
    EXPECT_EQ(TypedText("wxyz", "abcd", 0.5f), "abyz");
    EXPECT_EQ(TypedText("", "<b>x", 0.5f, {.IsRich = false}), "<b");
    EXPECT_THAT(TypedText("", "abcd", 0.5f, {.Scramble = Scramble::Numerals}), MatchesRegex("ab[0-9]{2}"));
    EXPECT_EQ(TypedText("", "abcd", 0.25f, {.Scramble = Scramble::Custom, .ScrambleLetters = "ж"}), "aжжж");
}

} // namespace
} // namespace Engine
