/*
 * Gathers the audio elements of a view and plays, stops and tunes them. Init sorts them by the
 * number of their occasion into a map, through which Play and Stop find them; a view that is
 * disabled then leaves the map empty, and Play has nothing to start. Stop leaves a restart mark
 * that the next Play takes, whatever the occasion of either. Parameters and the relation to the
 * local player go to the whole list instead.
 */
#include "presentation/match_views/audio/audio_view.h"

#include "engine/time/frame_loop.h"
#include "foundation/contracts/team_helper.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

BaseAudioViewComponent::BaseAudioViewComponent(AudioEntityType type, Target target)
    : MatchView(target), _type(type) {
    _team.On<"CurrentTeam">([this](Team team) { SetCurrentTeam(TeamOrOwners(team)); });
}

void BaseAudioViewComponent::Init() {
    if (!IsEnabled()) return;
    _isLocal =
        Facade().Helper.TryGetOwnerPlayerNetworkId(EntityNetworkId(), false) == Facade().PlayerNetworkId();
    if (_automaticallyDetectAudioComponents) {
        auto found = Object().FindAllInTree<AudioComponent>(Inactive::SkipBelow);
        // The numbers of occasions repeat between the types: a hero's steps would fire his weapon's sound.
        std::erase_if(found, [this](const AudioComponent* audio) { return audio->Type() != _type; });
        _audioComponents.assign(found.begin(), found.end());
    }
    for (const auto& audio : _audioComponents) {
        audio->EnsureInitialized();
        _mapEvents[audio->EventType()].push_back(audio);
    }
}

void BaseAudioViewComponent::OnDisposing() {
    // The map is emptied before the stops, so a later Play finds no elements.
    for (const auto& [key, components] : std::exchange(_mapEvents, {}))
        std::ranges::for_each(components, TryStop);
}

void BaseAudioViewComponent::Play(Key key, bool forced) {
    // The exchange stands first so that a forced Play takes the mark too.
    bool restarts = std::exchange(_stop, false) || forced;
    for (const auto& audio : _mapEvents[key.Value]) {
        if (!audio || (IsCatchingUp() && audio->IsOneShot())) continue;
        if (restarts || !audio->IsPlaying()) audio->Play();
    }
}

void BaseAudioViewComponent::Stop(Key key) {
    std::ranges::for_each(_mapEvents[key.Value], TryStop);
    _stop = true;
}

void BaseAudioViewComponent::SetParameter(const std::string& name, float value) const {
    for (const auto& audio : _audioComponents) {
        if (audio) audio->SetParameter({name, value});
    }
}

void BaseAudioViewComponent::SetCurrentTeam(Team team) const {
    using enum AudioActivationRelationType;
    // His own things count as LocalPlayer before any teams are compared.
    auto relation = _isLocal                                                  ? LocalPlayer
                    : TeamHelper::IsAlly(Facade().GetLocalPlayerTeam(), team) ? Ally
                                                                              : Enemy;
    for (const auto& audio : _audioComponents) {
        if (audio) audio->UpdateRelationToLocalPlayer(relation);
    }
}

void FrameDeadline::SetIn(int frames) {
    _frame = MainLoop().Clock.Frame + frames;
}

bool FrameDeadline::TakeIfDue() {
    // The exchange clears the deadline and yields the old one, which is set here and so true.
    return _frame && MainLoop().Clock.Frame >= *_frame && std::exchange(_frame, {});
}

} // namespace Quarvel
