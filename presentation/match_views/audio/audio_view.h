// What all views that sound have in common. Each plays the audio elements on and below its object, which say
// on what occasion they are heard:
//
//     "ExplosionAudioViewComponent": {},
//     "Children": [{"Name": "Bang", "Audio": {"_eventReference": "Sounds/Things/Explosion",
//     "_explosionEvent": "Activate"}}]
#pragma once

#include "client/services/audio/audio_component.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

class BaseAudioViewComponent : public MatchView, public IRootAudioComponent {
public:
    AudioEntityType Type() const final { return _type; }

protected:
    /// A value of the enum that belongs to the view's type.
    struct Key {
        int Value;
        template<class Occasion>
        requires std::is_enum_v<Occasion> Key(Occasion occasion) : Value(static_cast<int>(occasion)) {}
    };

    explicit BaseAudioViewComponent(AudioEntityType type, Target target = Target::Entity);

    /// Who overrides it calls it first. A view that is switched off then stays silent.
    void Init() override;
    void OnDisposing() override;

    /// What still sounds is left alone, unless it is forced or the view has stopped anything since.
    void Play(Key key, bool forced = false);
    void Stop(Key key);
    void SetPlaying(Key key, bool plays) { plays ? Play(key) : Stop(key); }
    /// Of those elements that have it. No name is no parameter.
    void SetParameter(const std::string& name, float value) const;
    const std::vector<Engine::Ref<AudioComponent>>& AudioComponents() const { return _audioComponents; }

private:
    void SetCurrentTeam(Team team) const;

    bool _automaticallyDetectAudioComponents = true;
    std::vector<Engine::Ref<AudioComponent>> _audioComponents;

    const AudioEntityType _type;
    Watch<ITeamOutputComponent> _team{*this};
    std::map<int, std::vector<Engine::Ref<AudioComponent>>> _mapEvents; ///< empty while it is to be silent
    bool _stop = false;
    bool _isLocal = false;

    FIELDS(BaseAudioViewComponent, _automaticallyDetectAudioComponents, _audioComponents);
};

/// For a sound that lasts as long as something happens again and again.
class FrameDeadline {
public:
    void SetIn(int frames);
    /// True once, also when that very frame was missed.
    bool TakeIfDue();

private:
    std::optional<std::int64_t> _frame;
};

} // namespace Quarvel
