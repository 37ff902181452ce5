// Triangles for the driver: vertices of any plain struct, and three indices a triangle.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/graphics/gpu_object.h"

namespace Engine {

/// One input of the vertex shader. They lie in the vertex without gaps; the nth is `layout(location = n)`.
enum class Attribute {
    Float,
    Vec2,
    Vec3,
    Vec4,
    Color, ///< Color::Packed, which the shader gets as a vec4
};

class Geometry {
public:
    enum class Keeps {
        Always,
        UntilDrawn, ///< saves half the memory; once it IsLost(), it must be set anew
    };

    explicit Geometry(std::vector<Attribute> layout);

    /// Copies both; it may be done anew each frame. Throws when the vertex isn't as large as the layout says.
    template<class Vertex>
    void Set(const std::vector<Vertex>& vertices, std::span<const std::uint32_t> indices,
             Keeps keeps = Keeps::Always) {
        Set(std::as_bytes(std::span(vertices)), sizeof(Vertex), indices);
        _keeps = keeps;
    }
    void Set(std::span<const std::byte> vertices, std::size_t vertexSize,
             std::span<const std::uint32_t> indices);
    int IndexCount() const { return _indexCount; }
    /// With the driver's copy, which was the only one.
    bool IsLost() const { return _vertices.empty() && _indexCount > 0 && !_array.IsAlive(); }

private:
    friend class Gpu;
    void Bind(const GpuObject::Context& context) const;

    std::vector<Attribute> _layout;
    std::size_t _vertexSize = 0;
    Keeps _keeps = Keeps::Always;
    int _indexCount = 0;
    mutable std::vector<std::byte> _vertices;
    mutable std::vector<std::uint32_t> _indices;
    mutable bool _isChanged = false;
    mutable GpuObject _array{GpuObject::Kind::VertexArray};
    mutable GpuObject _vertexBuffer{GpuObject::Kind::Buffer}, _indexBuffer{GpuObject::Kind::Buffer};
};

} // namespace Engine
