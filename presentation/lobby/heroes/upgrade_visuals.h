// The shows that follow an upgrade: the key, the figures one after another, and the level bar.
#pragma once

#include "client/view_components/content/loaded_objects.h"
#include "presentation/lobby/heroes/hero_stats_view.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

/// Its states are "Init", "Start" and "Finish"; the key's are "Init" and "Play".
class BaseUpgradeVisualController : public BaseElement {
protected:
    /// Ends the show where it stands.
    void Stop();
    /// The key and the rows, which go on by themselves.
    Engine::Task<> PlayOpening();

    Engine::Ref<StateComponent> _state, _buttonUpgradeState;
    float _buttonUpgradeAnimationPlayTime = 0.15f;
    std::vector<Engine::Ref<MatchParamComponent>> _paramComponents;
    float _paramComponentsAnimationOffset = 0.2f, _paramComponentsAnimationTail = 0.2f;
    Engine::Ref<LevelBarView> _levelBarView;
    FIELDS(BaseUpgradeVisualController, _state, _buttonUpgradeState, _buttonUpgradeAnimationPlayTime,
           _paramComponents, _paramComponentsAnimationOffset, _paramComponentsAnimationTail, _levelBarView);
};

class AbilitySlotUpgradeVisualController final : public BaseUpgradeVisualController {
public:
    void Reset();
    Engine::Task<> PlayAnimations();
};

/// PreInit, then the command, then Play. First the hero cheers; then his figures run, and the abilities that
/// have grown sparkle. At last his new level is celebrated.
class HeroUpgradeVisualController final : public BaseUpgradeVisualController {
public:
    /// Ends a show, and puts all back.
    void Init();
    void PreInit();
    void Play();
    void SetUpgradeState(HeroUpgradeState state) { _state->SetValue(state); }

private:
    struct AbilityUpgradeVFX {
        Engine::Ref<StateComponent> _stateComponent;     ///< "Init", "Play" and "Reset"
        Engine::Ref<Engine::SceneObject> _activeChecker; ///< on while the next level would raise the ability
        FIELDS(AbilityUpgradeVFX, _stateComponent, _activeChecker);
    };

    Engine::Task<> PlaySequence();
    Engine::Task<> PlayAbilities(std::string state);

    Engine::Ref<HeroStatsView> _heroStatsView;
    std::vector<AbilityUpgradeVFX> _abilityUpgradeVFXes;
    float _abilitiesAnimationPlayTime = 0.5f; ///< of all together
    Engine::Ref<ContentVFXHandler> _contentVFXHandler;
    Engine::Ref<LoadedObjectComponent> _loadedHero;
    FIELDS_OF(HeroUpgradeVisualController, BaseUpgradeVisualController, _heroStatsView, _abilityUpgradeVFXes,
              _abilitiesAnimationPlayTime, _contentVFXHandler, _loadedHero);

    std::vector<AbilityUpgradeVFX> _readyAbilityVFXes;
};

} // namespace Quarvel
