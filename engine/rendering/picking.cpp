/*
 * Meets rays with the running colliders of the stage. PickAll gives the ray unit length in the
 * world and carries it into the space of each object, where the collider says how far it goes
 * until it enters. That direction isn't made unit length again, so the answer still counts in
 * metres of the world.
 */
#include "engine/rendering/picking.h"

#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(BoxCollider);
REGISTER_CONTENT(SphereCollider);

void Collider::OnEnable() {
    MainStage().Colliders.Enter(*this);
}

std::optional<float> SphereCollider::Entry(const Ray& ray) const {
    // The direction may have any length here. With an object twice as large, 5 m away, it is 0.5
    // long: nearest is 5, entry 4. A ray that starts inside gets a negative entry and no hit.
    const float square = glm::dot(ray.Direction, ray.Direction);
    const float nearest = glm::dot(Center - ray.Origin, ray.Direction) / square;
    const glm::vec3 miss = ray.At(nearest) - Center;
    const float entry = nearest - std::sqrt((Radius * Radius - glm::dot(miss, miss)) / square);
    if (entry >= 0) return entry; // not when it is NaN, for a ray that passes by
    return {};
}

std::vector<PickHit> PickAll(const Ray& ray, float maxDistance, LayerMask layers) {
    const Ray unit{ray.Origin, glm::normalize(ray.Direction)};
    std::vector<PickHit> hits;
    for (Collider* collider : MainStage().Colliders.All()) {
        const glm::mat4 toWorld = collider->Object().WorldMatrix();
        // An object that is scaled flat has no inverse.
        if (!HasLayer(layers, collider->Object().Layer) || glm::determinant(toWorld) == 0) continue;
        const glm::mat4 toLocal = glm::inverse(toWorld);
        const auto entry =
            collider->Entry({toLocal * glm::vec4(unit.Origin, 1), toLocal * glm::vec4(unit.Direction, 0)});
        if (entry && *entry <= maxDistance) hits.push_back({collider, unit.At(*entry), *entry});
    }
    std::ranges::stable_sort(hits, {}, &PickHit::Distance);
    return hits;
}

std::optional<PickHit> Pick(const Ray& ray, float maxDistance, LayerMask layers) {
    const std::vector<PickHit> hits = PickAll(ray, maxDistance, layers);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

} // namespace Engine
