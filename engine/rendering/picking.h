// Finds the scene object that a ray meets, for pointing at things. No physics world takes part.
#pragma once

#include "engine/rendering/view.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

/// A box that rays can meet. It moves, turns and grows with its object.
class BoxCollider final : public SceneComponent {
public:
    glm::vec3 Center{0}, Size{1};
    FIELDS(BoxCollider, Center, Size);

private:
    void OnEnable() override;
};

struct PickHit {
    BoxCollider* Collider = nullptr;
    glm::vec3 Point{0};
    float Distance = 0;
};

/// The running colliders that the ray enters, the nearest first.
std::vector<PickHit> PickAll(const Ray& ray, float maxDistance = std::numeric_limits<float>::max(),
                             LayerMask layers = AllLayers);
std::optional<PickHit> Pick(const Ray& ray, float maxDistance = std::numeric_limits<float>::max(),
                            LayerMask layers = AllLayers);

} // namespace Engine
