#include "presentation/match/fx_output.h"

#include "engine/core/log.h"
#include "presentation/match/effects_system.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ObjectFxOutputComponent);
REGISTER_CONTENT(BattleFxOutputComponent);

void BaseFxOutputComponent::Init() {
    if (_settings.Particles.empty() && _settings.Objects.empty() && _settings.Trails.empty() &&
        !_isTeamDependent) {
        for (ParticleSystem* system : Object().FindAllInTree<ParticleSystem>(Inactive::SkipBelow)) {
            bool playsWithItsParent =
                &system->Object() != &Object() && system->Object().Parent()->FindInParents<ParticleSystem>();
            if (!playsWithItsParent) _settings.Particles.push_back({system});
        }
        for (TrailRenderer* trail : Object().FindAllInTree<TrailRenderer>(Inactive::SkipBelow))
            _settings.Trails.emplace_back(trail);
    }
    if (_isWorldObject) Object().MoveTo(Facade().Effects.Root());
    Prepare(_settings);
    if (_isTeamDependent) Prepare(_enemySettings);
}

void BaseFxOutputComponent::Prepare(Settings& settings) {
    auto dropMissing = [this](auto& list, const char* what, auto isThere) {
        int index = -1;
        std::erase_if(list, [&](const auto& entry) {
            index++;
            if (isThere(entry)) return false;
            Log::Error("BaseFxOutputComponent {0} has NULL {1} at [{2}] {3}", Object().Name, what, index,
                       _isTeamDependent ? "Ally Settings" : "Settings");
            return true;
        });
    };
    dropMissing(settings.Particles, "particle system", [](auto& entry) { return entry.Emitter.Get(); });
    dropMissing(settings.Objects, "object", [](auto& entry) { return entry.SceneObject.Get(); });
    dropMissing(settings.Trails, "trail", [](auto& entry) { return entry.Get(); });

    for (const auto& [emitter, isWorldObject] : settings.Particles) {
        for (ParticleSystem* system : emitter->Object().FindAllInTree<ParticleSystem>(Inactive::Include))
            system->PlaysOnCreate = false;
        emitter->Stop(WithChildren::Yes, StopBehavior::StopEmittingAndClear);
        if (isWorldObject) emitter->Object().MoveTo(Facade().Effects.Root());
    }
    for (const auto& [object, isWorldObject] : settings.Objects)
        if (isWorldObject) object->MoveTo(Facade().Effects.Root());
}

void BaseFxOutputComponent::Play() {
    const Settings& settings = CurrentSettings();
    for (const ObjectSettings& entry : settings.Objects)
        entry.SceneObject->SetActive(true);
    for (const auto& trail : settings.Trails)
        trail->IsEmitting = true;
    _isOn = true;
    _playOnEnableRequested = !Object().IsActive();
    if (_playOnEnableRequested) return;
    if (IsCatchingUp()) return PlayWhatLasts();
    for (const ParticleSettings& entry : settings.Particles)
        entry.Emitter->Restart();
    TryPlay(_sound);
}

void BaseFxOutputComponent::PlayFrom(float seconds) {
    for (const ParticleSettings& entry : CurrentSettings().Particles) {
        entry.Emitter->Restart();
        for (ParticleSystem* part : entry.Emitter->Object().FindAllInTree<ParticleSystem>())
            part->Advance(seconds);
    }
}

void BaseFxOutputComponent::PlayWhatLasts() {
    for (const ParticleSettings& entry : CurrentSettings().Particles)
        for (ParticleSystem* part : entry.Emitter->Object().FindAllInTree<ParticleSystem>())
            if (part->Loops) part->Restart(WithChildren::No);
}

void BaseFxOutputComponent::Stop(bool fullClear) {
    const Settings& settings = CurrentSettings();
    for (const ParticleSettings& entry : settings.Particles)
        entry.Emitter->Stop(WithChildren::Yes,
                            fullClear ? StopBehavior::StopEmittingAndClear : StopBehavior::StopEmitting);
    for (const ObjectSettings& entry : settings.Objects)
        entry.SceneObject->SetActive(false);
    for (const auto& trail : settings.Trails)
        trail->IsEmitting = false;
    _playOnEnableRequested = _isOn = false;
}

bool BaseFxOutputComponent::IsPlaying() const {
    auto isPlaying = [](const ParticleSettings& entry) { return entry.Emitter->IsPlaying(); };
    return _playOnEnableRequested || std::ranges::any_of(CurrentSettings().Particles, isPlaying);
}

void BaseFxOutputComponent::OnEnable() {
    if (_playOnEnableRequested)
        Play();
    else if (_isOn)
        PlayWhatLasts();
}

std::vector<SceneObject*> BaseFxOutputComponent::WorldParts() const {
    std::vector<SceneObject*> parts;
    if (_isWorldObject) parts.push_back(&Object());
    for (const auto& [emitter, isWorldObject] : CurrentSettings().Particles)
        if (isWorldObject) parts.push_back(&emitter->Object());
    for (const auto& [object, isWorldObject] : CurrentSettings().Objects)
        if (isWorldObject) parts.push_back(object.Get());
    return parts;
}

void BaseFxOutputComponent::SetWorldParticlesPosition(const glm::vec3& position) {
    for (SceneObject* part : WorldParts())
        part->SetPosition(position);
    for (const auto& trail : CurrentSettings().Trails)
        trail->MoveAllPoints(position);
}

void BaseFxOutputComponent::SetWorldParticlesRotation(const glm::quat& rotation) {
    for (SceneObject* part : WorldParts())
        part->SetRotation(rotation);
}

void BaseFxOutputComponent::PlaceAt(const glm::vec3& position, const glm::quat& rotation) {
    SetWorldParticlesPosition(position);
    SetWorldParticlesRotation(rotation);
}

void ObjectFxOutputComponent::Init() {
    BaseFxOutputComponent::Init();
    Stop();
}

namespace {

/// What stands or lies in its true size, such as the reach of a blast.
bool IsMark(const ParticleSystem& system) {
    return system.Facing == ParticleFacing::Up || system.Facing == ParticleFacing::Forward;
}

} // namespace

BattleFxOutputComponent::BattleFxOutputComponent() {
    _team.On<"CurrentTeam">([this](Team team) { SetCurrentTeam(team); });
}

void BattleFxOutputComponent::Init() {
    BaseFxOutputComponent::Init();
    _localPlayerTeam = Facade().GetLocalPlayerTeam();
    _currentTeam = Team::Unknown;
    _showsEnemy = false;
    Stop();
    _showsEnemy = _isTeamDependent;
    Stop();
    const std::optional<int> owner = Facade().Helper.TryGetOwnerPlayerNetworkId(EntityNetworkId(), false);
    if (owner) SetCurrentTeam(Facade().Helper.GetTeam(*owner));
    SetConcernsPlayer(!owner || owner == Facade().PlayerNetworkId());
}

void BattleFxOutputComponent::SetConcernsPlayer(bool concernsPlayer) {
    if (std::exchange(_concernsPlayer, concernsPlayer) == concernsPlayer || _isDecisive) return;
    for (ParticleSystem* system : Object().FindAllInTree<ParticleSystem>(Inactive::Include))
        if (!IsMark(*system)) system->Prominence = concernsPlayer ? 1 : ProminenceOfOthers;
}

void BattleFxOutputComponent::SetCurrentTeam(Team team) {
    if (team == Team::Unknown || std::exchange(_currentTeam, team) == team || !_isTeamDependent) return;
    Stop();
    _showsEnemy = !IsAlliedToLocalPlayer();
}

} // namespace Quarvel
