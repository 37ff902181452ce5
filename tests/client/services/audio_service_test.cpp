/*
 * Listens to the mixer's own recording to check what the audio components and AudioService let
 * through. Most tests compare loudness before and after a change, as ratios, so they don't depend
 * on how loud a sound was made. Sounds need time to start, fade and ring out, hence the waits. The
 * mixer is shared by the whole program, and the fixture puts its buses back.
 */
#include "client/services/audio/audio_service.h"

#include "client/view_components/states/state_component.h"
#include "foundation/settings/services_settings.h"
#include "tests/client/elements_fixture.h"
#include "tests/memory_storage.h"

namespace Quarvel {
namespace {

using namespace Engine;

struct HeroSounds : SceneComponent, IRootAudioComponent {
    AudioEntityType Type() const override { return AudioEntityType::Hero; }
};
REGISTER_CONTENT(HeroSounds);

class Audio : public Tests::ElementsFixture {
protected:
    // The buses outlive the test, and a muted one would silence those that follow.
    ~Audio() {
        for (const char* bus : {Mixer::Master, "bus:/Music", "bus:/SFX"})
            MainMixer().BusAt(bus) = {};
    }
    float Loudness() {
        Player.Wait(0.2);
        // Throws away what was recorded while the last change settled, so that just the next 0.2
        // seconds are measured. The whole call takes 0.4 seconds of play.
        MainMixer().TakeRecording();
        Player.Wait(0.2);
        return MainMixer().TakeRecording().Loudness();
    }
    // The fields are put right behind the closing quote of the event, so they have to begin with a
    // comma.
    AudioComponent& Hum(const std::string& fields = "") {
        return Make<AudioComponent>(
            R"({"Name": "Hum", "Audio": {"_eventReference": "Sounds/../../tests/client/services/hum")" +
            fields + "}}");
    }

    MemoryStorage Storage{JsonSerializator(Json::Defaults::LeaveOut)};
    Subscription Output = MainMixer().OpenRecording();
};

TEST_F(Audio, MusicThatWasSwitchedOffStaysSilentAfterARestart) {
    auto& music = Make<AudioComponent>(R"({"Name": "Music", "Audio": "Sounds/Music/Lobby"})");
    float packagedFactor =
        Assets::Read<ServicesSettings>("Settings/Client/ServicesSettings")->AudioVolumeFactor;
    AudioService service(Storage, packagedFactor);
    service.SetMusicInstance(&music);
    Player.Wait(1);
    EXPECT_GT(Loudness(), 0.005);
    service.SetIsMusic(false);
    service.Dispose();
    // Switched-off music shows by its absence, since defaults are left out of the text.
    EXPECT_EQ(Storage.Texts[""], R"({"Volume":50,"IsSoundEffects":true})");

    // Opens the bus again, so that the silence below can come only from what the new service has
    // read.
    MainMixer().BusAt("bus:/Music") = {};
    AudioService restarted(Storage, 0.01f);
    restarted.SetMusicInstance(&music);
    EXPECT_LT(Loudness(), 1e-5);
    EXPECT_TRUE(music.IsPlaying());

    restarted.AddAmbienceInstance(&Hum());
    float half = Loudness();
    restarted.SetVolume(100);
    // The stored volume was 50, and 100 is twice as loud.
    EXPECT_NEAR(Loudness() / half, 2, 0.02);
    restarted.Clear();
    Player.Wait(1.1);
    EXPECT_FALSE(music.IsPlaying());
    EXPECT_LT(Loudness(), 1e-5);
}

TEST_F(Audio, AnElementPlaysOnlyForItsRelationsAndKnowsItsOccasion) {
    auto& audio = *Make(R"({"HeroSounds": {}, "Children": [{"Audio": {"_eventReference": "Sounds/Ui/Coin",
        "_heroEvent": "Respawn", "_weaponEvent": "Shot", "_activationTargets": ["Ally", "Enemy"]}}]})")
                       .FindInTree<AudioComponent>();
    EXPECT_EQ(audio.EventType(), 6);
    // The local player isn't among the targets, so Play does nothing until the relation is one of
    // them.
    audio.UpdateRelationToLocalPlayer(AudioActivationRelationType::LocalPlayer);
    audio.Play();
    EXPECT_FALSE(audio.IsPlaying());
    audio.UpdateRelationToLocalPlayer(AudioActivationRelationType::Enemy);
    audio.Play();
    audio.Play();
    audio.Stop();
    // Two plays and one Stop: the sound isn't cut off but rings out during the 0.4 seconds that
    // Loudness takes.
    EXPECT_TRUE(audio.IsPlaying());
    EXPECT_GT(Loudness(), 1e-4); // the first of the two rings on
    EXPECT_FALSE(audio.IsPlaying());
    Player.Wait(2);
}

TEST_F(Audio, ParametersOutlastAStopUntilTheyAreReset) {
    AudioComponent& hum = Hum(R"(, "_params": [{"Name": "Power", "Value": 0.25}], "_allowFadeout": false)");
    auto replayed = [&] {
        // Without the fade-out the sound ends within this call, so what is measured next belongs
        // to the new start alone.
        hum.Stop();
        EXPECT_FALSE(hum.IsPlaying());
        hum.Play();
        return Loudness();
    };
    float authored = replayed();
    hum.SetParameters({{"Power", 1}, {"Unknown", 1}});
    // Power went from 0.25 to 1, hence the factor of 4, and it holds through a stop and a new
    // start. The unknown name beside it is passed over.
    EXPECT_NEAR(replayed() / authored, 4, 0.05);
    hum.ResetParameters();
    EXPECT_NEAR(replayed() / authored, 1, 0.02);

    Player.ExpectError("Available params = [0: Power]");
    EXPECT_FALSE(hum.HasParameter("Unknown", true));
}

TEST_F(Audio, TheInterfaceIsHeardFromNearbyWhateverItPlays) {
    Player.Make(R"({"Name": "Ears", "Position": [0, 0, -500], "AudioListener": {}})");
    auto& card = Make<StateComponent>(
        R"({"Name": "Card", "Rect": "x 300", "Audio": "Sounds/Heroes/Damage", "States": {"Hit": "sound .", "Win": "sound Sounds/Things/Sparkle"}})");
    for (const char* state : {"Hit", "Win"}) {
        // Together with the long wait at the end of the loop, this keeps the first sound out of
        // the second one's peak.
        MainMixer().TakeRecording();
        card.SetValue(state);
        Player.Wait(0.3);
        // The listener is 500 away, yet the sound is loud in both states.
        EXPECT_GT(MainMixer().TakeRecording().Peak(), 0.1) << state;
        Player.Wait(2);
    }
}

TEST_F(Audio, ALoopInSpaceRunsOnlyWhileSomebodyIsNear) {
    auto& hum = *Player
                     .Make(R"({"Name": "Hum", "Audio": {"_eventReference": "Sounds/Things/Haunting",
        "_overrideAttenuation": true, "_overrideMinDistance": 1, "_overrideMaxDistance": 10}})")
                     .Find<AudioComponent>();
    SceneObject& ears = Player.Make(R"({"Name": "Ears", "AudioListener": {}})");
    auto playsAt = [&](float distance) {
        ears.SetPosition(hum.Object().Position() + glm::vec3(distance, 0, 0));
        Player.Wait(0.2);
        return hum.IsPlaying();
    };
    // Moves the ears out of reach before the start, as they were made without a position.
    playsAt(11);
    hum.Play();
    EXPECT_FALSE(playsAt(11));
    // The Play from out of reach was remembered: the loop starts by itself within the maximum of
    // 10 and stops again beyond it. After Dispose not even a distance of 0 starts it.
    EXPECT_TRUE(playsAt(9));
    EXPECT_FALSE(playsAt(11));
    hum.Dispose();
    EXPECT_FALSE(playsAt(0));
}

} // namespace
} // namespace Quarvel
