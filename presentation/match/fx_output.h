// An effect that the match plays on demand: particles, objects that it switches on, and trails. One that
// lists nothing plays all the particles and trails below it.
#pragma once

#include "client/services/audio/audio_component.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

class BaseFxOutputComponent : public MatchView {
public:
    // A world object leaves its template, so that it stays where it was played when its entity moves or goes.
    struct ParticleSettings {
        Engine::Ref<Engine::ParticleSystem> Emitter;
        bool IsWorldObject = false;
        FIELDS(ParticleSettings, Emitter, IsWorldObject);
    };
    struct ObjectSettings {
        Engine::Ref<Engine::SceneObject> SceneObject;
        bool IsWorldObject = false;
        FIELDS(ObjectSettings, SceneObject, IsWorldObject);
    };
    struct Settings {
        std::vector<ParticleSettings> Particles;
        std::vector<ObjectSettings> Objects;
        std::vector<Engine::Ref<Engine::TrailRenderer>> Trails;
        FIELDS(Settings, Particles, Objects, Trails);
    };

    /// On an inactive object its particles wait until that is active. What lasts goes on there until somebody
    /// stops it, also when the object is hidden for a while.
    void Play();
    /// As if it had begun so many seconds ago.
    void PlayFrom(float seconds);
    /// Without `fullClear` the particles that are out live on.
    void Stop(bool fullClear = false);
    bool IsPlaying() const;

    bool IsWorldObject() const { return _isWorldObject; }
    /// Moves what is a world object. Trails begin anew there.
    void SetWorldParticlesPosition(const glm::vec3& position);
    void SetWorldParticlesRotation(const glm::quat& rotation);
    void PlaceAt(const glm::vec3& position, const glm::quat& rotation = {1, 0, 0, 0});

protected:
    void Init() override;
    virtual const Settings& CurrentSettings() const { return _settings; }

    bool _isTeamDependent = false;
    Settings _settings, _enemySettings;

private:
    void OnEnable() override;
    void OnDisable() override { _playOnEnableRequested = false; }
    void Prepare(Settings& settings);
    void PlayWhatLasts();
    std::vector<Engine::SceneObject*> WorldParts() const;

    bool _isWorldObject = false;
    bool _isOn = false; ///< somebody plays it, and hasn't stopped it
    bool _playOnEnableRequested = false;
    Engine::Ref<AudioComponent> _sound; ///< for an effect that no audio view hears of, such as an impact

    FIELDS(BaseFxOutputComponent, _isWorldObject, _isTeamDependent, _settings, _enemySettings, _sound);
};

class ObjectFxOutputComponent final : public BaseFxOutputComponent {
    void Init() override;
};

/// In a crowd the player is to see first what he does and suffers, who is knocked out, and ultimates. Of all
/// else only so much is shown.
constexpr float ProminenceOfOthers = 0.75f;

/// One that may look different when it is an enemy's.
class BattleFxOutputComponent final : public BaseFxOutputComponent {
public:
    BattleFxOutputComponent();

    /// Until the match says otherwise, it is the team of the player who owns its entity.
    void SetCurrentTeam(Team team);
    bool IsAlliedToLocalPlayer() const { return _localPlayerTeam == _currentTeam; }
    /// Until somebody says otherwise, what he or nobody owns does.
    void SetConcernsPlayer(bool concernsPlayer);

private:
    void Init() override;
    const Settings& CurrentSettings() const override { return _showsEnemy ? _enemySettings : _settings; }

    Watch<ITeamOutputComponent> _team{*this};
    Team _localPlayerTeam = Team::Unknown, _currentTeam = Team::Unknown;
    bool _showsEnemy = false;
    bool _concernsPlayer = true;

    bool _isDecisive = false; ///< shown in full, whomever it concerns
    FIELDS_OF(BattleFxOutputComponent, BaseFxOutputComponent, _isDecisive);
};

} // namespace Quarvel
