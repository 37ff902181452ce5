/*
 * Keeps vertices and indices in memory and brings them to the graphics card when they are next
 * bound. Set only copies the data and marks it as changed. Bind makes the GL objects where the
 * context needs them, uploads new or changed data and describes the layout once for each new
 * vertex array.
 */
#include "engine/graphics/geometry.h"

#include <stdexcept>

#include <GLES3/gl3.h>

namespace Engine {

namespace {

int NumbersOf(Attribute attribute) {
    // Except for Color, the enumerator's value plus one is its count of numbers, so the order of
    // the enum matters here.
    return attribute == Attribute::Color ? 4 : int(attribute) + 1;
}

std::size_t BytesOf(Attribute attribute) {
    return attribute == Attribute::Color ? 4 : 4 * NumbersOf(attribute);
}

} // namespace

Geometry::Geometry(std::vector<Attribute> layout) : _layout(std::move(layout)) {
    for (Attribute attribute : _layout)
        _vertexSize += BytesOf(attribute);
}

void Geometry::Set(std::span<const std::byte> vertices, std::size_t vertexSize,
                   std::span<const std::uint32_t> indices) {
    if (vertexSize != _vertexSize)
        throw std::logic_error("the vertex doesn't fit the layout of its geometry");
    _vertices.assign(vertices.begin(), vertices.end());
    _indices.assign(indices.begin(), indices.end());
    // Stored separately because Bind may drop the indices themselves.
    _indexCount = static_cast<int>(indices.size());
    _isChanged = true;
}

void Geometry::Bind(const GpuObject::Context& context) const {
    const bool isNew = _array.Ensure(context);
    glBindVertexArray(_array.Name());
    // The exchange stands first so that the flag is cleared for a new array too; otherwise the
    // next Bind would upload the same data again.
    if (!std::exchange(_isChanged, false) && !isNew) return;

    _vertexBuffer.Ensure(context);
    _indexBuffer.Ensure(context);
    const GLenum usage = isNew ? GL_STATIC_DRAW : GL_STREAM_DRAW;
    glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer.Name());
    glBufferData(GL_ARRAY_BUFFER, std::ssize(_vertices), _vertices.data(), usage);
    // The vertex array remembers this binding, which is why it has to be bound beforehand.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer.Name());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::ssize(_indices) * 4, _indices.data(), usage);
    if (_keeps == Keeps::UntilDrawn) {
        // Assigning an empty vector releases the memory, which clear() would keep.
        _vertices = std::vector<std::byte>();
        _indices = std::vector<std::uint32_t>();
    }
    if (!isNew) return;

    std::size_t offset = 0;
    for (GLuint location = 0; Attribute attribute : _layout) {
        const bool isColor = attribute == Attribute::Color;
        glEnableVertexAttribArray(location);
        // Locations follow the layout's order. Three floats and a colour get the offsets 0 and 12
        // in a vertex of 16 bytes. Colour bytes are normalised, so 255 reaches the shader as 1.
        // The call also records the bound vertex buffer.
        glVertexAttribPointer(location++, NumbersOf(attribute), isColor ? GL_UNSIGNED_BYTE : GL_FLOAT,
                              isColor, GLsizei(_vertexSize), reinterpret_cast<const void*>(offset));
        offset += BytesOf(attribute);
    }
}

} // namespace Engine
