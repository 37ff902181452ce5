#include "engine/rendering/models/mesh.h"

namespace Engine {

Mesh::Mesh()
    : _geometry({Attribute::Vec3, Attribute::Vec3, Attribute::Color, Attribute::Color, Attribute::Vec2}) {}

void MeshData::AddQuad(MeshVertex vertex, const std::array<glm::vec3, 4>& corners) {
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    for (int i = 0; i < 4; i++) {
        vertex.Position = corners[i];
        vertex.Uv = {i >= 2, i == 1 || i == 2};
        Vertices.push_back(vertex);
    }
    Indices.insert(Indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

std::span<MeshVertex> MeshData::Add(const MeshData& other, const glm::mat4& matrix) {
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(matrix)));
    for (MeshVertex vertex : other.Vertices) {
        vertex.Position = matrix * glm::vec4(vertex.Position, 1);
        vertex.Normal = glm::normalize(turn * vertex.Normal);
        Vertices.push_back(vertex);
    }
    for (std::uint32_t index : other.Indices)
        Indices.push_back(first + index);
    return std::span(Vertices).subspan(first);
}

} // namespace Engine
