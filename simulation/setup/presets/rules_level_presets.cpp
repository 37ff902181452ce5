// The smaller rules of a level: who is credited, how explosions fade, and switches for development.
#include "simulation/bots/skill_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/setup/presets/logic_level_preset.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class EliminationLevelPreset : public Asset, public ILogicLevelPreset {
    float DamageHistoryTime = 3;
    float TotalDamagePercentThreshold = 0.2f;
    int MinCombo = 2;
    float ComboTime = 3;

    void Initialize(const NewEntity& level) override {
        // The values go in by position, in the order of EliminationSettings and not of the fields
        // above: the combo time stands before the minimum combo.
        level.Add(EliminationSettings{DamageHistoryTime, TotalDamagePercentThreshold, ComboTime, MinCombo});
    }

    FIELDS(EliminationLevelPreset, DamageHistoryTime, TotalDamagePercentThreshold, MinCombo, ComboTime);
};
REGISTER_CONTENT(EliminationLevelPreset);

// Damage and force fade independently: each has its own switch and curve, and each becomes a
// component of its own type on the level.
class ExplosionScaleLevelPreset : public Asset, public ILogicLevelPreset {
    struct ScaleSettings {
        bool IsEnabled = false;
        Engine::Curve AnimationCurve; ///< by the distance
        FIELDS(ScaleSettings, IsEnabled, AnimationCurve);
    };

    ScaleSettings _damageScale;
    ScaleSettings _forceScale;
    bool _useAsDataContainer = true; ///< the first step hands them on to all explosions

    template<class T>
    void Add(const NewEntity& level, const ScaleSettings& scale) const {
        // A disabled scale leaves no component at all, so its absence is what tells that there is
        // no fading.
        if (!scale.IsEnabled) return;
        // The curve is turned into its sampled form once, here, and both branches below add that
        // same data.
        T data{SampledAnimationCurve(scale.AnimationCurve)};
        // The wrapper marks the data as something to be handed on; without it the bare component
        // sits on the level's own entity.
        if (_useAsDataContainer)
            level.Add(ComponentDataContainer<T>{data});
        else
            level.Add(data);
    }

    void Initialize(const NewEntity& level) override {
        Add<DamageScaleWithDistanceData>(level, _damageScale);
        Add<ForceScaleWithDistanceData>(level, _forceScale);
    }

    FIELDS(ExplosionScaleLevelPreset, _damageScale, _forceScale, _useAsDataContainer);
};
REGISTER_CONTENT(ExplosionScaleLevelPreset);

// Each switch is expressed by the presence of a component on the level. One that is off adds
// nothing, and it doesn't remove what something else has added.
class TechLevelPreset : public Asset, public ILogicLevelPreset {
    bool _enableServerAimCones = false;
    bool NoUseUniqueTeamHeroes = false;
    bool Debug = false;
    bool DisableAI = false;

    void Initialize(const NewEntity& level) override {
        if (Debug) level.Add<GameplayDebugData>();
        if (DisableAI) level.Add<NoUseAITag>();
        if (_enableServerAimCones) level.Add<SyncServerAimConesTag>();
        if (NoUseUniqueTeamHeroes) level.Add<NoUseUniqueTeamHeroesTag>();
    }

    FIELDS(TechLevelPreset, _enableServerAimCones, NoUseUniqueTeamHeroes, Debug, DisableAI);
};
REGISTER_CONTENT(TechLevelPreset);

} // namespace Quarvel::Gameplay::Core::Logic
