// Views that follow whether their entity is in the world.
#include "presentation/match/fx_output.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

class EnabledStateViewOutputComponent final : public MatchView {
public:
    EnabledStateViewOutputComponent() {
        _enabled.On<"IsEnabled">([this](bool isEnabled) { Object().SetActive(isEnabled); });
    }

private:
    void Init() override {
        _activateEffects = false;
        Disposables +=
            Facade().OnGameStatus.Subscribe([this](bool isStarted) { _activateEffects = isStarted; });
    }
    void OnDisposing() override { _activateEffects = false; }
    void OnEnable() override { Mirror(true); }
    void OnDisable() override { Mirror(false); }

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

    FIELDS(EnabledStateViewOutputComponent, _syncStateObjects, _postEnableEffects, _syncReverseStateObjects,
           _postDisableEffects);
};
REGISTER_CONTENT(EnabledStateViewOutputComponent);

class FirstSpawnComponent final : public MatchView {
public:
    FirstSpawnComponent() : MatchView(Target::Hero) {
        _enabled.On<"IsEnabled">([this](bool isEnabled) {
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
