// Darkens the floor where something stands or hangs over it, all of them in one go.
#pragma once

#include "engine/rendering/renderer.h"

namespace Quarvel {

/// What is dark around something that stands there.
struct ContactShade {
    glm::vec3 Foot{0};
    float Power = 1;
    /// How far it reaches beyond the core, towards its -x and -z, and its +x and +z.
    glm::vec2 From{0}, To{0};
    glm::vec2 Core{0}; ///< half the size of what isn't round
    float Yaw = 0;
};

class ContactShades final : public Engine::Renderer {
public:
    /// For this frame.
    void Add(const ContactShade& shade);

    Engine::Bounds WorldBounds() const override;
    Engine::PlacedMesh Place(const Engine::View& view) override;

private:
    std::string_view UsualMaterial() const override { return "Materials/Contact"; }

    std::vector<ContactShade> _shades;
    std::int64_t _frame = 0; ///< for which they hold
    Engine::Mesh _mesh;
};

} // namespace Quarvel
