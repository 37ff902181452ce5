/*
 * Plays sound events through the main mixer, steps the main loop in frames of 0.05 s and measures
 * what was recorded. The fixture supplies a looping hum, a short beep, an object to listen from
 * and an open recording, and undoes its changes to the mixer afterwards. Other tests read scores
 * from text and examine the packaged sounds directly from their synthesised samples, without
 * playing them.
 */
#include <gmock/gmock.h>

#include "engine/audio/mixer.h"
#include "engine/math/rotation.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

namespace Engine {
namespace {

float Frequency(const Samples& samples) {
    int rises = 0;
    for (size_t i = samples.Channels; i < samples.Values.size(); i += samples.Channels)
        rises += samples.Values[i - samples.Channels] < 0 && samples.Values[i] >= 0;
    return rises / samples.Seconds();
}

class Mixing : public testing::Test {
protected:
    Mixing() {
        Hum.Voices = {{.Notes = Score::Parse("A4"), .Attack = 0.05f, .Sustain = 1}};
        Hum.Loop = true;
        Beep.Voices = {{.Attack = 0, .Decay = 0.3f}};
    }
    // The mixer outlives the fixture, so sounds and bus settings left behind would be heard in the
    // next test. Fades are skipped because just one more frame is run here.
    ~Mixing() {
        for (const Sound& sound : Sounds)
            sound.Stop(Sound::Fade::None);
        Mix.BusAt("bus:/SFX") = Mix.BusAt(Mixer::Master) = {};
        Destroy(Ears);
        Pass(0.05);
    }

    // Keeps a handle in Sounds as well, so that the destructor can stop whatever a test leaves
    // playing.
    Sound Play(const SoundEvent& event, SceneObject* at = nullptr) {
        return Sounds.emplace_back(Mix.Play(event, at));
    }
    // Rounds the number of frames, as a quotient such as 0.3 / 0.05 can come out just below 6 and
    // would lose a frame if it were cut.
    static void Pass(double seconds) {
        for (int i = 0; i < std::lround(seconds / 0.05); i++)
            MainLoop().Step(0.05);
    }
    /// Once the last change has settled.
    Samples Hear() {
        Pass(0.1);
        // Throws away what was recorded up to now, so that the result holds just the 0.2 s that
        // follow.
        Mix.TakeRecording();
        Pass(0.2);
        return Mix.TakeRecording();
    }

    Mixer& Mix = MainMixer();
    SoundEvent Hum, Beep;
    std::vector<Sound> Sounds;
    SceneObject& Ears = Scenes::Active().Top.AddChild("Ears");
    // Has to stay below Mix, which its initialiser uses. Assigning an empty Subscription ends the
    // recording.
    Subscription Output = Mix.OpenRecording();
};

TEST(Scores, AreReadWordByWord) {
    // The bar takes no step, which leaves six. The first "-" lengthens both notes of the chord to
    // two steps, while the one after the rest has nothing to hold. The bare number counts as a
    // note, so there are four.
    Score score = Score::Parse("A4+C#5*0.5 - | . - Bb3 100");
    ASSERT_EQ(score.Notes.size(), 4u);
    EXPECT_EQ(score.Steps, 6);
    EXPECT_THAT(score.Notes[1], testing::FieldsAre(0, 2, testing::FloatNear(554.37, 0.01), 0.5));
    EXPECT_THAT(score.Notes[2], testing::FieldsAre(4, 1, testing::FloatNear(233.08, 0.01), 1));
    for (const char* wrong : {"H4", "C", "C4*", "C#", "+"})
        EXPECT_THROW(Score::Parse(wrong), std::runtime_error) << wrong;
}

TEST_F(Mixing, ASoundToTheRightIsLouderOnTheRightAndSilentFarAway) {
    Hum.Is3D = true;
    Ears.Add<AudioListener>();
    SceneObject source;
    source.LocalPosition = {8, 0, 0};
    Play(Hum, &source);
    Samples heard = Hear();
    EXPECT_GT(heard.Loudness(1), 3 * heard.Loudness(0));
    // Half a turn about the vertical axis swaps the ears: the source stays where it is but is now
    // on the left.
    Ears.LocalRotation = Math::FromEuler({0, 180, 0});
    heard = Hear();
    EXPECT_GT(heard.Loudness(0), 3 * heard.Loudness(1));
    source.LocalPosition.x = Hum.MaxDistance;
    EXPECT_LT(Hear().Peak(), 1e-4);
}

TEST_F(Mixing, BusesSnapshotsAndParametersScaleWhatIsHeard) {
    Hum.Bus = "bus:/SFX/Ui";
    Hum.Parameters["Power"] = {.Range = {0, 10}, .Volume = {1, 0.5f}, .Pitch = {1, 2}};
    Sound hum = Play(Hum);
    EXPECT_NEAR(Frequency(Hear()), 440, 6);
    EXPECT_NEAR(Hear().Peak(), 0.5, 0.01);

    // 99 lies beyond the range and acts like its upper end, 10, where the pitch is doubled and the
    // volume halved.
    hum.SetParameter(*Hum.ParameterId("Power"), 99);
    EXPECT_NEAR(Frequency(Hear()), 880, 6);
    // The factors multiply: a peak of 0.5, halved by the parameter and scaled by 0.8, gives 0.2.
    // The snapshot halves that to 0.1 for as long as it plays, and it reaches the hum because
    // bus:/SFX lies above bus:/SFX/Ui.
    Mix.BusAt(Mixer::Master).Volume = 0.8f;
    EXPECT_NEAR(Hear().Peak(), 0.2, 0.01);
    SoundEvent hush;
    hush.Snapshot["bus:/SFX"] = 0.5f;
    Sound snapshot = Play(hush);
    EXPECT_NEAR(Hear().Peak(), 0.1, 0.01);
    snapshot.Stop(Sound::Fade::None);
    EXPECT_NEAR(Hear().Peak(), 0.2, 0.01);

    Mix.BusAt("bus:/SFX").IsMuted = true;
    EXPECT_LT(Hear().Peak(), 1e-4);
    EXPECT_TRUE(hum.IsPlaying());
}

TEST_F(Mixing, AParameterMayTakeItsTime) {
    Hum.Parameters["Power"] = {.Pitch = {1, 2}, .Seconds = 1};
    Sound hum = Play(Hum);
    Pass(0.05);
    hum.SetParameter(0, 1);
    // Hear records from 0.1 to 0.3 s after the change. With the value moving on by 0.05 each
    // frame, the four recorded frames have 0.15, 0.2, 0.25 and 0.3, on average 0.225 of the way
    // from pitch 1 to 2.
    EXPECT_NEAR(Frequency(Hear()), 440 * 1.225, 10);
}

TEST_F(Mixing, ALoopThatIsStartedAgainWhileItFadesGoesOn) {
    // One note and nine rests make it audible whether the loop went on or began anew: going on
    // lands in the rests, beginning anew sounds the note.
    Hum.Voices[0].Notes = Score::Parse("A4 . . . . . . . . .");
    Hum.FadeOut = 0.3f;
    Sound hum = Play(Hum);
    EXPECT_GT(Hear().Peak(), 0.1); // its note
    hum.Stop();
    Pass(0.1);
    hum.Start();
    EXPECT_LT(Hear().Peak(), 1e-4) << "it rests, as it would have";
    // No frame passes between Stop and Start this time, and the sound begins anew instead of going
    // on.
    hum.Stop();
    hum.Start();
    Pass(0.05);
    EXPECT_GT(Mix.TakeRecording().Peak(), 0.1) << "from its beginning";
}

TEST_F(Mixing, ACrowdDoesNotClipAndTheOldestMakesRoom) {
    Beep.Volume = 1;
    // Starts one voice more than the event allows, so the first has to give way.
    for (int i = 0; i <= Beep.MaxVoices; i++)
        Play(Beep);
    EXPECT_FALSE(Sounds[0].IsPlaying());
    EXPECT_TRUE(Sounds[1].IsPlaying());
    Pass(0.2);
    EXPECT_THAT(Mix.TakeRecording().Peak(), testing::AllOf(testing::Gt(0.5), testing::Le(1.001)));
}

TEST_F(Mixing, SoundsLiveAndEndAlikeWithAndWithoutAnOutput) {
    for (bool isHeard : {true, false}) {
        // Without an output nobody fetches samples, yet sounds have to end after the same number
        // of frames.
        if (!isHeard) Output = {};
        Hum.FadeOut = 0.3f;
        // Play gives a handle that turns invalid when its sound ends, while a sound from Create
        // stays valid until it is released and can be started again.
        Sound beep = Play(Beep), hum = Play(Hum), kept = Mix.Create(Beep);
        kept.Start();
        hum.Stop();
        Pass(0.2);
        EXPECT_TRUE(beep.IsPlaying() && hum.IsPlaying());
        // Started again at 0.2 s, kept is still within its 0.3 s decay at 0.4 s, when beep and hum
        // are over. By 0.6 s it has ended too, and starting the invalid beep in between has had no
        // effect.
        kept.Start();
        Pass(0.2);
        EXPECT_FALSE(beep.IsValid() || hum.IsValid());
        EXPECT_TRUE(kept.IsPlaying());
        beep.Start();
        Pass(0.2);
        EXPECT_TRUE(kept.IsValid() && !kept.IsPlaying() && !beep.IsPlaying());
        kept.Release();
        EXPECT_FALSE(kept.IsValid());
    }
}

TEST(Speakers, ThatAreMissingAreToldInOneLine) {
    testing::internal::CaptureStderr();
    Subscription speakers = MainMixer().OpenSpeakers();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AnyOf("", "warning: Nothing will be heard: there is no sound device\n"));
}

TEST(PackagedSounds, NoneClicksOrLeansToOneSide) {
    int count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(Assets::Root() / "Sounds")) {
        if (file.path().extension() != ".json") continue;
        std::string path = std::filesystem::relative(file, Assets::Root()).replace_extension();
        SCOPED_TRACE(path);
        auto* event = Assets::Load<SoundEvent>(path);
        ASSERT_NE(event, nullptr);
        if (event->IsSnapshot()) continue;
        count++;
        std::vector<float> values = event->Synthesise(1).Values;
        double sum = 0;
        float steepest = 0;
        for (size_t i = 1; i < values.size(); i++) {
            sum += values[i];
            steepest = std::max(steepest, std::abs(values[i] - values[i - 1]));
        }
        EXPECT_GT(steepest, 0);
        EXPECT_LT(std::abs(sum / values.size()), 0.02);
        // A loop jumps from its last value to its first, which may not be a bigger step than the
        // steepest within the sound. Other sounds have to begin and end close to zero instead.
        if (event->Loop)
            EXPECT_LE(std::abs(values.front() - values.back()), steepest);
        else
            EXPECT_LT(std::abs(values.front()) + std::abs(values.back()), 0.01);
    }
    // Without this the test would also pass if the loop had found nothing to measure.
    EXPECT_GT(count, 10);
}

/// Of its loudest fifth of a second, in decibels.
float Level(const std::string& path) {
    // Slides a window over the squared samples, adding the newest and taking off the one that
    // drops out, so each position costs one step. Shorter sounds are padded with silence and so
    // count as quieter. Power takes 10 and volume, an amplitude, takes 20 times the logarithm: a
    // volume of 0.5 lowers the level by about 6 dB.
    auto& event = *Assets::Load<SoundEvent>(path);
    std::vector<float> values = event.Synthesise(1).Values;
    size_t window = Samples::Rate / 5;
    values.resize(std::max(values.size(), window));
    double sum = 0, loudest = 0;
    for (size_t i = 0; i < values.size(); i++) {
        sum += values[i] * values[i] - (i < window ? 0 : values[i - window] * values[i - window]);
        loudest = std::max(loudest, sum);
    }
    return float(10 * std::log10(loudest / window)) + 20 * std::log10(event.Volume);
}

TEST(PackagedSounds, WhatMattersMoreIsLouder) {
    // Each row climbs from the least to the most important sound, and each rung has to be more
    // than 1 dB above the one before.
    constexpr const char* ladders[][5] = {
        {"Heroes/Run", "Weapons/Carbine", "Heroes/Damage", "Weapons/Hammer", "Things/Explosion"},
        {"Ambience/Sky", "Music/Match", "Match/AbilityReady", "Match/Ready", "Match/Start"},
        {"Ui/Tick", "Ui/Click", "Ui/Coin", "Ui/Reward", "Rewards/Burst"}};
    for (const auto& ladder : ladders) {
        for (int i = 1; i < 5; i++)
            EXPECT_GT(Level(std::string("Sounds/") + ladder[i]),
                      Level(std::string("Sounds/") + ladder[i - 1]) + 1)
                << ladder[i];
    }
}

} // namespace
} // namespace Engine
