// The local hero stands in the middle of the picture, and must not hide a close enemy whom he could see
// himself: that enemy has an outline, and shines through him.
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
    bool ShinesThrough() const { return _share > 0; }
    /// At once; it begins anew if he is still there.
    void EndShining() {
        if (ShinesThrough()) Shine(0);
    }

private:
    void LayerUpdate() override;
    void OnDisable() override;
    /// Where he is seen, in metres to the right of the hero and above; none if something else hides him.
    std::optional<glm::vec2> BesideHero();
    void Shine(float share);

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Engine::Ref<SilhouetteWeaponTarget> _outline;
    Engine::Renderer::MaterialList _shining; ///< they draw him once more, where the local hero is
    FIELDS(BehindLocalHeroView, _outline, _shining);

    std::vector<std::unique_ptr<Engine::Material>> _ownShining; ///< in his colours
    std::vector<Engine::Ref<Engine::Renderer>> _shown;          ///< his body, and what he holds
    float _share = 0;
    Engine::Ref<LevelDressing> _level;
};

} // namespace Quarvel
