// Pictures that shaders read. (0, 0) is the bottom left corner. All of it works without a display.
//
// Packaged, a texture is a PNG with an asset that names it: {"Texture": {"File": "Pictures/Logo.png"}}.
#pragma once

#include <functional>

#include "engine/graphics/gpu_object.h"
#include "engine/graphics/picture.h"
#include "engine/scenes/assets.h"

namespace Engine {

class Gpu;

class Texture : public Asset {
public:
    enum class Format {
        Rgba,
        Red, ///< one byte a pixel, for glyphs and masks
    };

    std::string File; ///< from the content's root
    bool IsSmooth = true;
    bool Repeats = false;
    bool HasMipmaps = false; ///< for textures that are shown much smaller than they are
    FIELDS(Texture, File, IsSmooth, Repeats, HasMipmaps);

    Texture() = default;
    /// Filled with zeroes.
    Texture(glm::ivec2 size, Format format);
    explicit Texture(const Picture& picture);
    /// Painted when it is first drawn on a display, so that nothing else need keep a large picture.
    explicit Texture(std::function<Picture()> paint) : _paint(std::move(paint)) {}

    virtual glm::ivec2 Size() const;
    /// Whether its colours are multiplied by their opacity already, as those of all that was drawn are.
    virtual bool IsPremultiplied() const { return false; }
    /// Replaces a rectangle of pixels, given row by row from the bottom. Throws unless it fits.
    void Write(glm::ivec2 corner, glm::ivec2 size, std::span<const std::uint8_t> bytes);

protected:
    friend class Gpu;
    /// Brings the driver's copy up to date before a shader reads it, and may draw for that.
    virtual void Prepare(Gpu& gpu) const;
    /// Binds the driver's texture and tells it how it is sampled.
    void BindWithSampling() const;

    mutable GpuObject _texture{GpuObject::Kind::Texture};

private:
    int BytesOfPixel() const { return _format == Format::Rgba ? 4 : 1; }
    void ReadOnce() const;

    std::function<Picture()> _paint;
    Format _format = Format::Rgba;
    mutable glm::ivec2 _size{0};
    mutable std::vector<std::uint8_t> _bytes;
    mutable int _firstChangedRow = 0, _endOfChangedRows = 0;
};

/// A texture that is drawn into: by a camera, or after Gpu::SetTarget. It is clear until then.
class RenderTexture : public Texture {
public:
    enum class Holds {
        Color,
        ColorAndDepth, ///< 24 bits of depth, 8 of stencil
        Shadow,        ///< only depth, of 16 bits
        Depth,         ///< of another one, see Gpu::CopyDepth
    };

    explicit RenderTexture(glm::ivec2 size = {256, 256}, Holds holds = Holds::ColorAndDepth, int samples = 1);

    glm::ivec2 Size() const override { return _pixels; }
    bool IsPremultiplied() const override { return true; }
    /// What it showed is lost, unless nothing changes.
    void Resize(glm::ivec2 size, int samples = 1);

protected:
    friend class Gpu;
    void Prepare(Gpu& gpu) const override;

private:
    /// Makes what the driver lacks, and gives the framebuffer to draw into.
    unsigned Framebuffer(Gpu& gpu) const;

    glm::ivec2 _pixels;
    Holds _holds;
    int _samples;
    mutable bool _isDrawnSinceRead = false;
    mutable GpuObject _framebuffer{GpuObject::Kind::Framebuffer}, _depth{GpuObject::Kind::Renderbuffer};
    mutable GpuObject _sampledFramebuffer{GpuObject::Kind::Framebuffer},
        _sampledColor{GpuObject::Kind::Renderbuffer};
};

} // namespace Engine
