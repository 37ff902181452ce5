// Views that play effects when the match says so. Only the aim beam is driven by another view: it goes from a
// weapon to its target, grows to that distance, and thins out where it was.
#pragma once

#include "presentation/match/effects_system.h"
#include "presentation/match/entity_view.h"

namespace Quarvel {

/// Where a beam ends: at its target, and for a moment after that where it was.
class BeamEnd {
public:
    /// Each frame. Without a target it doesn't burn.
    void Follow(const BaseEntityView* target);
    glm::vec3 Place{0};
    float Left = 0; ///< of the beam, a share
};

class AimFxOutputComponent final : public MatchView {
public:
    void SetActive(bool isActive);
    void SetTarget(BaseEntityView* target) { _target = target; }
    void ResetAimProgress() { _laserScaleProgress = 0; }

private:
    void Init() override;
    void LayerLateUpdate();

    Engine::Ref<Engine::SceneObject> _rootTransform;
    float _sidesScale = 2;
    float _scaleTime = 0.5f;
    Engine::Color _allyColor, _enemyColor;

    LoadedEffect _battleFx;
    Engine::Ref<BaseEntityView> _target;
    bool _isActive = false;
    float _laserScaleProgress = 0;
    BeamEnd _end;

    FIELDS(AimFxOutputComponent, _rootTransform, _sidesScale, _scaleTime, _allyColor, _enemyColor);
};

/// The effects at and below an object, as one. For a view's Create, before world objects leave.
LoadedEffect EffectsBelow(Engine::SceneObject& object);

} // namespace Quarvel
