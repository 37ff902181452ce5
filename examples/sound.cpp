// Plays a sound of the content aloud: examples_sound Sounds/Music/Lobby
#include "engine/audio/mixer.h"
#include "engine/time/frame_loop.h"

using namespace Engine;

// Plays one sound event and runs the main loop until it has ended, or returns 1 without an event
// or speakers. Both subscriptions must outlive Run.
int main(int count, char** arguments) {
    auto* event = Assets::Load<SoundEvent>(count > 1 ? arguments[1] : "Sounds/Ui/Reward");
    Subscription speakers = MainMixer().OpenSpeakers();
    if (!event || !speakers) return 1;

    Sound sound = MainMixer().Play(*event);
    Subscription watching = MainLoop().On(Phase::Update, [&] {
        if (!sound.IsPlaying()) MainLoop().Stop();
    });
    MainLoop().Run();
}
