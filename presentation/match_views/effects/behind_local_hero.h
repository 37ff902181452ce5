// The local hero stands in the middle of the picture, and must not hide a close enemy whom he could see
// himself: the camera looks over him, and that enemy has an outline.
#pragma once

#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

/// On both bodies of a hero.
class BehindLocalHeroView final : public BaseRendererComponent {
public:
    /// Not his mates, nor who is invisible or behind a wall.
    bool IsInSightOf(const glm::vec3& hero);
    bool IsVeiled() const { return _invisible.Last<"InvisibleEnabled">(); }
    bool IsHidden() const { return _isHidden; }
    /// By the local hero, from the feet up, for an eye there.
    float ShareHidden(const glm::vec3& eye);

private:
    void LayerUpdate() override;
    void OnDisable() override;

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Engine::Ref<SilhouetteWeaponTarget> _outline;
    FIELDS(BehindLocalHeroView, _outline);

    bool _isHidden = false;
    Engine::Ref<LevelDressing> _level;
};

} // namespace Quarvel
