// Darkens the floor where something stands or hangs over it, all of them in one go.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

class ContactShades final : public Engine::Renderer {
public:
    /// In this frame. It lies on the floor around that place, and ends at that distance.
    void Add(const glm::vec3& foot, float reach, float power);

    Engine::Bounds WorldBounds() const override;
    Engine::PlacedMesh Place(const Engine::View& view) override;

private:
    std::string_view UsualMaterial() const override { return "Materials/Contact"; }

    struct Shade {
        glm::vec3 Foot;
        float Reach, Power;
    };
    std::vector<Shade> _shades;
    std::int64_t _frame = 0; ///< for which they hold
    Engine::Mesh _mesh;
};

} // namespace Quarvel
