// Boxes along the axes, rays, and what a view can see of them.
#pragma once

#include <array>
#include <limits>
#include <optional>

#include <glm/glm.hpp>

namespace Engine {

struct Ray {
    glm::vec3 Origin{0};
    glm::vec3 Direction{0, 0, 1};

    glm::vec3 At(float distance) const { return Origin + Direction * distance; }
};

/// Empty until something is added.
struct Bounds {
    glm::vec3 Min{std::numeric_limits<float>::max()};
    glm::vec3 Max{std::numeric_limits<float>::lowest()};

    static Bounds Around(const glm::vec3& center, const glm::vec3& size) {
        return {center - size * 0.5f, center + size * 0.5f};
    }

    bool IsEmpty() const { return !(Min.x <= Max.x); }
    glm::vec3 Center() const { return (Min + Max) * 0.5f; }
    glm::vec3 Size() const { return Max - Min; }
    bool Contains(const glm::vec3& point) const { return glm::clamp(point, Min, Max) == point; }

    void Add(const glm::vec3& point, float radius = 0);
    void Add(const Bounds& other);
    /// The bounds of this box after the matrix has moved it.
    Bounds Moved(const glm::mat4& matrix) const;
    /// How far along the ray it enters; nothing when it misses, or starts inside.
    std::optional<float> Entry(const Ray& ray) const;
};

class Frustum {
public:
    explicit Frustum(const glm::mat4& worldToClip);
    /// Near its corners it may say yes to a box that is just outside.
    bool Sees(const Bounds& bounds) const;

private:
    std::array<glm::vec4, 6> _planes;
};

} // namespace Engine
