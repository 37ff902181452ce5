// The local hero stands in the middle of the picture, and must not hide a close enemy whom he could see
// himself: that enemy has an outline, and is seen through him.
#pragma once

#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

/// On a hero.
class BehindLocalHeroView final : public BaseRendererComponent {
public:
    /// Not his mates, nor who is invisible or behind a wall.
    bool IsInSightOf(const glm::vec3& hero);
    bool IsVeiled() const { return _invisible.Last<"InvisibleEnabled">(); }
    bool IsHidden() const { return _hidden > 0.2f; }

private:
    void LayerUpdate() override;
    void OnDisable() override;
    /// By the local hero, from the feet up.
    float ShareHidden();
    /// Of the local hero, for those behind him.
    void MakeWay();

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Engine::Ref<SilhouetteWeaponTarget> _outline;
    FIELDS(BehindLocalHeroView, _outline);

    Retreat _clear;
    float _hidden = 0;
    Engine::Ref<LevelDressing> _level;
};

} // namespace Quarvel
