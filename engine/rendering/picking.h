// Finds the scene object that a ray meets, for pointing at things. No physics world takes part.
#pragma once

#include "engine/rendering/view.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

/// A shape that rays can meet. It moves, turns and grows with its object.
class Collider : public SceneComponent {
public:
    glm::vec3 Center{0};
    FIELDS(Collider, Center);

    /// How many lengths of its direction a ray in the object's space goes until it enters.
    virtual std::optional<float> Entry(const Ray& ray) const = 0;

private:
    void OnEnable() override;
};

class BoxCollider : public Collider {
public:
    glm::vec3 Size{1};
    FIELDS_OF(BoxCollider, Collider, Size);

    std::optional<float> Entry(const Ray& ray) const override {
        return Bounds::Around(Center, Size).Entry(ray);
    }
};

class SphereCollider : public Collider {
public:
    float Radius = 0.5f;
    FIELDS_OF(SphereCollider, Collider, Radius);

    std::optional<float> Entry(const Ray& ray) const override;
};

struct PickHit {
    Engine::Collider* Collider = nullptr;
    glm::vec3 Point{0};
    float Distance = 0;
};

/// The running colliders that the ray enters, the nearest first.
std::vector<PickHit> PickAll(const Ray& ray, float maxDistance = std::numeric_limits<float>::max(),
                             LayerMask layers = AllLayers);
std::optional<PickHit> Pick(const Ray& ray, float maxDistance = std::numeric_limits<float>::max(),
                            LayerMask layers = AllLayers);

} // namespace Engine
