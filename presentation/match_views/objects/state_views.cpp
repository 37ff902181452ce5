// Views that follow whether their entity is in the world.
#include "engine/time/frame_loop.h"
#include "presentation/match/fx_output.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

// Switches its object on and off with the entity, and other objects and effects along with it. The
// work hangs on the object's own OnEnable and OnDisable, so these follow however it is switched.
class EnabledStateViewOutputComponent final : public MatchView {
public:
    EnabledStateViewOutputComponent() {
        _enabled.On<"IsEnabled">([this](bool isEnabled) {
            // A wait from an earlier disabling has to end first, or it would hide an object that
            // has come back meanwhile.
            _leaving.Dispose();
            // Only what is seen to vanish in a running match may linger; the rest is switched at
            // once.
            const bool stays = !isEnabled && IsStarted() && !IsCatchingUp() && Object().IsActive();
            stays ? LeaveWithTheBlast() : Object().SetActive(isEnabled);
        });
    }

private:
    /// What has burst is gone a step before its blast comes, and the picture between would show neither.
    void LeaveWithTheBlast() {
        // The limit is for what goes without a blast. At 60 frames a second, the object is still
        // there after one frame (0.017 s) and gone after the second (0.033 s). Any explosion ends
        // the wait, since the handler doesn't look at which it was.
        const double latest = MainLoop().Clock.Time + 0.025;
        _leaving += Facade().Events.ExplosionEvent.Subscribe(
            [this](int, const glm::vec3&) { Object().SetActive(false); });
        _leaving += MainLoop().On(Phase::Update, [this, latest] {
            if (MainLoop().Clock.Time >= latest) Object().SetActive(false);
        });
    }

    void Init() override {
        // Off until the game reports its start, so that switching objects while the match is set
        // up plays no effects.
        _activateEffects = false;
        Disposables +=
            Facade().OnGameStatus.Subscribe([this](bool isStarted) { _activateEffects = isStarted; });
    }
    void OnDisposing() override {
        _leaving.Dispose();
        _activateEffects = false;
    }
    void OnEnable() override { Mirror(true); }
    // Hiding the object ends here too, which drops both subscriptions of the wait.
    void OnDisable() override {
        _leaving.Dispose();
        Mirror(false);
    }

    void Mirror(bool isEnabled) {
        for (const auto& object : _syncStateObjects)
            if (object) object->SetActive(isEnabled);
        for (const auto& object : _syncReverseStateObjects)
            if (object) object->SetActive(!isEnabled);
        const Ref<BaseFxOutputComponent>& effects = isEnabled ? _postEnableEffects : _postDisableEffects;
        if (!_activateEffects || !effects) return;
        effects->PlaceAt(Object().Position(), Object().Rotation());
        effects->Play();
    }

    std::vector<Ref<SceneObject>> _syncStateObjects, _syncReverseStateObjects;
    Ref<BaseFxOutputComponent> _postEnableEffects, _postDisableEffects;
    Watch<IEnabledStateOutputComponent> _enabled{*this};
    bool _activateEffects = false; ///< once the game has begun
    DisposableList _leaving;

    FIELDS(EnabledStateViewOutputComponent, _syncStateObjects, _postEnableEffects, _syncReverseStateObjects,
           _postDisableEffects);
};
REGISTER_CONTENT(EnabledStateViewOutputComponent);

class FirstSpawnComponent final : public MatchView {
public:
    FirstSpawnComponent() : MatchView(Target::Hero) {
        _enabled.On<"IsEnabled">([this](bool isEnabled) {
            // The order counts: a disabling doesn't use up the flag, but a first spawn while
            // catching up does, so a later respawn isn't taken for the first.
            if (isEnabled && !std::exchange(_wasFirstEnable, true) && _particleSystem && !IsCatchingUp())
                _particleSystem->Play();
        });
    }

private:
    Ref<ParticleSystem> _particleSystem;
    Watch<IEnabledStateOutputComponent> _enabled{*this};
    bool _wasFirstEnable = false;
    FIELDS(FirstSpawnComponent, _particleSystem);
};
REGISTER_CONTENT(FirstSpawnComponent);

} // namespace Quarvel
