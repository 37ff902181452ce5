// A hero has two bodies on the screen, his own and his ragdoll. This decides which of them is shown, blends
// from his own to the ragdoll when he falls, and says for any entity which view stands for it now.
#pragma once

#include "engine/math/curve.h"
#include "engine/reactive/property.h"
#include "presentation/match/entity_view.h"

namespace Quarvel {

class CurrentTargetSystem {
public:
    CurrentTargetSystem(IPresentationOutput& output, float transitionTime,
                        const Engine::Curve& transitionCurve);
    ~CurrentTargetSystem();

    void SetCharacter(int characterNetworkId, BaseEntityView& character, const ZoomParams& zoom);
    /// From now on the match decides which body is shown; at first neither is.
    void SetRagdoll(int characterNetworkId, int ragdollNetworkId, BaseEntityView& ragdoll);
    /// Consumables and the objects of the level.
    void SetEntity(int networkId, BaseEntityView& view);

    /// Of a hero, the body that is shown, or his own while neither is. Null for an id that has no view.
    BaseEntityView* GetTarget(int networkId) const;
    /// The handler gets that view at once, and each time that it is another. Null for an id that has no view.
    [[nodiscard]] Engine::Subscription OnTarget(int networkId,
                                                std::function<void(BaseEntityView&)> handler) const;
    /// It stays on the body that is shown. Null for all but heroes.
    const CameraTarget* GetCameraTarget(int characterNetworkId) const;
    /// Where the heroes are whose bodies are shown.
    std::vector<glm::vec3> HeroPositions() const;
    /// Null when none of them is as near as that.
    BaseEntityView* NearestHero(const glm::vec3& place, float distance) const;
    /// What SetEntity has been told of and is shown in this frame.
    const std::vector<BaseEntityView*>& Things() const;

    void LayerUpdate();
    void Dispose();

private:
    class CharacterListener;

    IPresentationOutput& _output;
    float _transitionTime;
    Engine::Curve _transitionCurve;
    std::map<int, std::unique_ptr<CharacterListener>> _listeners;
    std::map<int, Engine::Ref<BaseEntityView>> _otherEntities;
    mutable std::vector<BaseEntityView*> _things;
    mutable std::int64_t _frameOfThings = -1;
};

} // namespace Quarvel
