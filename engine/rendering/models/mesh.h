// The triangles that models and effects are drawn with. All shaders of the scene read the same vertex.
#pragma once

#include "engine/graphics/geometry.h"
#include "engine/rendering/bounds.h"
#include "engine/rendering/models/triangle_sieve.h"

namespace Engine {

struct MeshVertex {
    glm::vec3 Position{0};
    glm::vec3 Normal{0, 1, 0};
    std::uint32_t Color = ~0u;
    std::uint8_t Gloss = 0;
    std::uint8_t Unlit = 0;
    std::uint8_t Team = 0;  ///< how much of _TeamColor it takes
    std::uint8_t Index = 0; ///< of its bone
    glm::vec2 Uv{0};        ///< on a solid of a model, x and z of that model's middle instead
};

struct MeshData {
    std::vector<MeshVertex> Vertices;
    std::vector<std::uint32_t> Indices;

    /// Its corners run clockwise from the bottom left, and get the corners of the texture.
    void AddQuad(MeshVertex vertex, const std::array<glm::vec3, 4>& corners);
    /// Adds the other's triangles, moved by the matrix, and gives the vertices that are new.
    std::span<MeshVertex> Add(const MeshData& other, const glm::mat4& matrix);
};

class Mesh {
public:
    struct Range {
        int FirstIndex = 0;
        int IndexCount = 0;
    };
    /// From where on a metre has so few pixels that the next level looks the same.
    static constexpr std::array CoarserBelow = {70.f, 35.f};
    /// Triangles that lie together. Of a large mesh only those pieces are drawn that can be seen.
    struct Piece {
        /// The finest first, for what is near. One that would save little is empty: the one before it serves.
        std::array<Range, CoarserBelow.size() + 1> Levels;
        int Bone = 0;
        Engine::Bounds Bounds;
        Engine::Bounds Feet; ///< of what can dissolve close to the eye, at any height
    };

    Mesh();
    void Set(const MeshData& data, Geometry::Keeps keeps = Geometry::Keeps::Always) {
        _geometry.Set(data.Vertices, data.Indices, keeps);
    }
    const Engine::Geometry& Geometry() const { return _geometry; }

    std::vector<Piece> Pieces; ///< none: it is drawn whole
    std::optional<TriangleSieve> Sieve;

private:
    Engine::Geometry _geometry;
};

} // namespace Engine
