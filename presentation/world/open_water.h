// The water of a level that one wades through: rings run over it from what moves there, what falls into it
// splashes, and foam lies around what stands in it.
#pragma once

#include "engine/core/function_ref.h"
#include "engine/graphics/texture.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/renderer.h"

namespace Quarvel {

/// It lies at the height of its object.
class OpenWater final : public Engine::SceneComponent {
public:
    /// What stands in it, seen from above: a box with round corners.
    struct Footprint {
        glm::vec2 Place{0}, HalfSize{0};
        float Yaw = 0, Radius = 0.25f;
    };

    /// Until then there is none.
    void Fill(glm::vec2 corner, glm::vec2 size, Engine::FunctionRef<bool(glm::vec2 place)> isWet);
    /// Whether that is in it, or a little above.
    bool Holds(const glm::vec3& place) const;
    /// In this frame foam lies around that.
    void Surround(const Footprint& footprint) { _standing.push_back(footprint); }
    /// A ring runs from there until it has grown by so many metres.
    void Ripple(const glm::vec3& place, float radius, float growth);
    /// Whether the water holds the place. Otherwise nothing happens. A power of 1 is a hero who comes down
    /// hard.
    bool Splash(const glm::vec3& place, float power);

private:
    struct Ring {
        glm::vec2 Place;
        float Radius, Growth, Age = 0;
    };

    void OnLateUpdate() override;
    /// Of the cells around a place; `away` tells how far foam is from there.
    void Draw(glm::vec2 middle, float reach, Engine::FunctionRef<float(glm::vec2 place)> away);

    Engine::Ref<Engine::ParticleSystem> _drops, _foam;
    FIELDS(OpenWater, _drops, _foam);

    glm::vec2 _corner{0};
    glm::ivec2 _cells{0};
    std::vector<std::uint8_t> _wet, _drawn;
    std::vector<Footprint> _standing;
    std::vector<Ring> _rings;
    /// Least below what stands there, and more the farther away; it spans what was filled.
    std::unique_ptr<Engine::Texture> _map;
    int _splashes = 0;
};

} // namespace Quarvel
