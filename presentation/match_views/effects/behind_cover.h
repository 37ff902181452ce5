// What cover hides of the enemy close before the local hero is drawn on it in red. Nobody who couldn't see
// that enemy himself learns of him.
#pragma once

#include "presentation/match_views/effects/behind_local_hero.h"

namespace Quarvel {

/// On both bodies of a hero.
class BehindCoverView final : public BaseRendererComponent {
public:
    /// At once, before others keep his materials for later.
    void Hide();

private:
    void Init() override;
    void LayerUpdate() override;
    void OnDisable() override;
    void OnDisposing() override;
    bool IsBehindCover();
    bool IsCloseEnemy(const glm::vec3& hero, const glm::vec3& place) const;
    void Draw();

    Engine::Renderer::MaterialList _materials;
    FIELDS(BehindCoverView, _materials);

    std::vector<Engine::Ref<Engine::Renderer>> _renderers;
    std::vector<std::unique_ptr<Engine::Material>> _own; ///< copies of these
    Engine::Ref<LevelDressing> _level;
    float _shown = 0;
};

} // namespace Quarvel
