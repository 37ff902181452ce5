// Leaves out the triangles of a mesh that nobody can see, for a driver that has no card: it would work out
// their corners one after the other.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include <glm/glm.hpp>

namespace Engine {

struct MeshData;

/// How a view sees what follows one bone, and may have sunk by up to so many metres.
struct Onlooker {
    Onlooker(const glm::mat4& worldToClip, const glm::mat4& toWorld, float sinks);

    // In the space of the bone
    std::array<glm::vec4, 2> Eyes;  ///< the second looks at it as if it had sunk
    std::array<glm::vec4, 4> Edges; ///< of the picture
};

class TriangleSieve {
public:
    explicit TriangleSieve(const MeshData& data);

    /// Appends the indices of those that may show their front in the picture. What wind or joints bend is
    /// never left out, nor is what follows the bone `bent`.
    void Sift(int firstIndex, int indexCount, std::span<const Onlooker> bones, int bent,
              std::vector<std::uint32_t>& seen) const;

private:
    static constexpr int Most = 64, Bends = -1;
    /// Triangles that come one after the other and follow one bone.
    struct Patch {
        int First = 0, End = 0;
        int Bone = 0;
        glm::vec3 Middle{0};
        float Radius = 0;
    };

    std::vector<Patch> _patches;
    std::vector<std::uint32_t> _indices;
    std::array<std::vector<float>, 4> _planes; ///< of each triangle: its normal, and how far it is from there
};

} // namespace Engine
