// The shade where parts of a figure meet: below its head, between arm and body, under a skirt. It is part of
// the colours, so it costs nothing in a picture.
#pragma once

#include "engine/rendering/bounds.h"
#include "engine/rendering/models/shape_kit.h"
#include "engine/scenes/assets.h"

namespace Engine {

/// Where the bones of a figure are while it stands at ease, all upright. Bones that move far from there
/// aren't in it.
class Stance : public Asset {
public:
    std::map<std::string, glm::vec3> Joints;
    FIELDS(Stance, Joints);
};

/// Whether the place is so many metres below the surface of a solid. Nothing is in one that is open or
/// hollow.
bool Holds(const Solid& solid, const glm::vec3& place, float depth);

class Nooks {
public:
    /// The matrix leads to where the figure stands at ease. Thin solids shade nothing.
    /// Gives its index.
    std::size_t Add(const Solid& solid, const glm::mat4& matrix);
    /// 1 where nothing is near before the surface, and 0 where it is covered. The solid itself is left out.
    float OpenAt(const glm::vec3& place, const glm::vec3& normal, std::size_t itself) const;

private:
    struct Part {
        Solid Shape;
        glm::mat4 ToSolid;
        float Scale;
        Engine::Bounds Reach; ///< beyond it shades nothing
    };
    std::vector<Part> _parts;
};

} // namespace Engine
