/*
 * Keeps pixels in memory and copies them to the driver when a shader is about to read them.
 * ReadOnce fills the bytes from a painter or a PNG, Write changes them and notes the touched rows,
 * and Prepare uploads everything or just those rows, then drops bytes that can be made again. A
 * RenderTexture lives in the driver instead: Framebuffer builds its storage on first use or after
 * Resize, and Prepare resolves samples and renews mipmaps before a read.
 */
#include "engine/graphics/texture.h"

#include <bit>
#include <cstring>

#include <GLES3/gl3.h>

#include "engine/core/log.h"
#include "engine/graphics/gpu.h"

namespace Engine {

REGISTER_CONTENT(Texture);

Texture::Texture(glm::ivec2 size, Format format)
    : _format(format), _size(size), _bytes(std::size_t(size.x) * size.y * BytesOfPixel()) {}

Texture::Texture(const Picture& picture) : Texture(picture.Size, Format::Rgba) {
    if (!_bytes.empty()) std::memcpy(_bytes.data(), picture.Pixels.data(), _bytes.size());
}

// Empty bytes mean not read yet or dropped after an upload, so the source may be read again, for
// instance when Write follows Prepare. One white pixel stays where neither painter nor file yields
// a picture.
void Texture::ReadOnce() const {
    if (!_bytes.empty()) return;
    Picture picture({1, 1}, Color::White);
    Log::Guard([&] {
        if (_paint)
            picture = _paint();
        else if (!File.empty())
            picture = Picture::LoadPng(Assets::Root() / File);
    });
    _size = picture.Size;
    _bytes.resize(picture.Pixels.size() * 4);
    std::memcpy(_bytes.data(), picture.Pixels.data(), _bytes.size());
}

glm::ivec2 Texture::Size() const {
    if (_size == glm::ivec2(0)) ReadOnce();
    return _size;
}

void Texture::Write(glm::ivec2 corner, glm::ivec2 size, std::span<const std::uint8_t> bytes) {
    // Has to come before File and _paint are cleared, since dropped bytes can only be made again
    // from them.
    ReadOnce();
    const std::size_t row = std::size_t(size.x) * BytesOfPixel();
    if (std::min({corner.x, corner.y, size.x, size.y}) < 0 || corner.x + size.x > _size.x ||
        corner.y + size.y > _size.y || bytes.size() < row * size.y)
        throw std::out_of_range("the pixels don't fit into the texture");
    File.clear(); // it no longer tells them
    _paint = nullptr;
    // With 4 bytes a pixel and a width of 8, a 4 by 2 rectangle at (2, 3) puts 16 bytes each at
    // 104 and 136, and marks rows 3 and 4 as changed.
    for (int y = 0; y < size.y; y++)
        std::ranges::copy(bytes.subspan(y * row, row),
                          _bytes.begin() + ((corner.y + y) * _size.x + corner.x) * BytesOfPixel());
    // An end of 0 means that no change waits, so the old first row counts only otherwise. Several
    // writes grow into one span.
    _firstChangedRow = _endOfChangedRows == 0 ? corner.y : std::min(_firstChangedRow, corner.y);
    _endOfChangedRows = std::max(_endOfChangedRows, corner.y + size.y);
}

void Texture::BindWithSampling() const {
    glBindTexture(GL_TEXTURE_2D, _texture.Name());
    const GLint filter = IsSmooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, HasMipmaps ? GL_LINEAR_MIPMAP_LINEAR : filter);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, axis, Repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

void Texture::Prepare(Gpu& gpu) const {
    const bool isNew = _texture.Ensure(gpu.Context());
    if (!isNew && _endOfChangedRows == 0) return;
    ReadOnce();
    BindWithSampling();
    const GLenum format = _format == Format::Rgba ? GL_RGBA : GL_RED;
    if (isNew) {
        glTexImage2D(GL_TEXTURE_2D, 0, _format == Format::Rgba ? GL_RGBA8 : GL_R8, _size.x, _size.y, 0,
                     format, GL_UNSIGNED_BYTE, _bytes.data());
    } else {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, _firstChangedRow, _size.x, _endOfChangedRows - _firstChangedRow,
                        format, GL_UNSIGNED_BYTE,
                        _bytes.data() + _firstChangedRow * _size.x * BytesOfPixel());
    }
    if (HasMipmaps) glGenerateMipmap(GL_TEXTURE_2D);
    _endOfChangedRows = 0;
    // Assigning a new vector gives the memory back, which clear() would not. After Write there is
    // neither file nor painter, so the bytes stay as the only copy.
    if (!File.empty() || _paint) _bytes = std::vector<std::uint8_t>(); // it can be made again
}

// ---- render textures

RenderTexture::RenderTexture(glm::ivec2 size, Holds holds, int samples)
    : _pixels(glm::max(size, 1)), _holds(holds), _samples(samples) {
    IsSmooth = holds != Holds::Depth; // which has no mean; of shadows, what it is compared with has one
}

void RenderTexture::Resize(glm::ivec2 size, int samples) {
    // Clamped before the comparison, so that asking for 0 by 0 again matches the stored 1 by 1 and
    // nothing is made anew.
    size = glm::max(size, 1);
    if (size == _pixels && samples == _samples) return;
    _pixels = size;
    _samples = samples;
    // Framebuffer takes a new _texture as the sign to build everything, so all five must go
    // together.
    for (GpuObject* object : {&_texture, &_framebuffer, &_depth, &_sampledFramebuffer, &_sampledColor})
        object->Release();
}

unsigned RenderTexture::Framebuffer(Gpu& gpu) const {
    const GpuObject& drawnInto = _samples > 1 ? _sampledFramebuffer : _framebuffer;
    if (!_texture.Ensure(gpu.Context())) return drawnInto.Name();

    auto bindNew = [&](GpuObject& framebuffer) {
        framebuffer.Ensure(gpu.Context());
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer.Name());
    };
    auto attachNew = [&](GpuObject& buffer, GLenum format, GLenum place) {
        buffer.Ensure(gpu.Context());
        glBindRenderbuffer(GL_RENDERBUFFER, buffer.Name());
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, _samples > 1 ? _samples : 0, format, _pixels.x,
                                         _pixels.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer.Name());
    };
    const bool isShadow = _holds == Holds::Shadow, isDepth = _holds == Holds::Depth;
    BindWithSampling();
    if (isShadow) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    // A full chain goes down to one pixel: 256 by 100 needs bit_width(256) = 9 levels.
    const int levels = HasMipmaps ? std::bit_width(unsigned(std::max(_pixels.x, _pixels.y))) : 1;
    const GLenum format = isShadow ? GL_DEPTH_COMPONENT16 : isDepth ? GL_DEPTH24_STENCIL8 : GL_RGBA8;
    glTexStorage2D(GL_TEXTURE_2D, levels, format, _pixels.x, _pixels.y);
    bindNew(_framebuffer);
    const GLenum place = isShadow  ? GL_DEPTH_ATTACHMENT
                         : isDepth ? GL_DEPTH_STENCIL_ATTACHMENT
                                   : GL_COLOR_ATTACHMENT0;
    glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, _texture.Name(), 0);
    if (_samples > 1) {
        bindNew(_sampledFramebuffer);
        attachNew(_sampledColor, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    }
    // Attached to the framebuffer bound last, which is the sampled one if there is one: depth
    // needs as many samples as the colour beside it.
    if (_holds == Holds::ColorAndDepth) attachNew(_depth, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
    gpu.Clear(Color::Clear);
    _isDrawnSinceRead = true;
    gpu.BindTarget();
    return drawnInto.Name();
}

void RenderTexture::Prepare(Gpu& gpu) const {
    Framebuffer(gpu);
    // New storage sets the flag too, so a texture that nobody has drawn into is still resolved
    // once after its clearing.
    if (!std::exchange(_isDrawnSinceRead, false)) return;
    if (_samples > 1) {
        gpu.Apply({});
        glBindFramebuffer(GL_READ_FRAMEBUFFER, _sampledFramebuffer.Name());
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _framebuffer.Name());
        glBlitFramebuffer(0, 0, _pixels.x, _pixels.y, 0, 0, _pixels.x, _pixels.y, GL_COLOR_BUFFER_BIT,
                          GL_NEAREST);
        gpu.BindTarget();
    }
    // Comes after the blit, which fills only the first level.
    if (HasMipmaps) {
        glBindTexture(GL_TEXTURE_2D, _texture.Name());
        glGenerateMipmap(GL_TEXTURE_2D);
    }
}

} // namespace Engine
