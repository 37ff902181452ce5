// The seam to the graphics driver: all drawing is a program, geometry and a state, into the current target.
//
//     Program& program = gpu.ProgramOf("Interface");
//     program.Set("Atlas", &atlas);
//     gpu.Draw(program, geometry, {.Blend = Blend::Premultiplied});
//
// A Display owns one and hands it to whoever draws.
#pragma once

#include <functional>
#include <queue>

#include "engine/graphics/draw_state.h"
#include "engine/graphics/geometry.h"
#include "engine/graphics/program.h"
#include "engine/graphics/texture.h"

struct __GLsync;

namespace Engine {

struct DrawRange {
    int FirstIndex = 0;
    int IndexCount = -1; ///< all the rest
    int Instances = 1;
};

class Gpu {
public:
    /// For the driver context that is current, which must outlive it.
    Gpu();
    Gpu(const Gpu&) = delete;

    /// Whether the main processor does the drawing.
    bool IsSoftware() const { return _isSoftware; }
    /// Compiled when it is first asked for.
    Program& ProgramOf(std::string_view shader, std::string_view defines = {});

    /// Null is the frame: what the display shows. Whoever changes the target sets the former one again.
    void SetTarget(const RenderTexture* target);
    const RenderTexture* Target() const { return _target.Get(); }
    glm::ivec2 TargetSize() const;

    /// Depth and stencil, and the colours if one is given.
    void Clear(std::optional<Color> color = {});
    void Draw(Program& program, const Geometry& geometry, const DrawState& state, DrawRange range = {});
    /// These indices in place of the geometry's own.
    void Draw(Program& program, const Geometry& geometry, const DrawState& state,
              std::span<const std::uint32_t> indices);
    /// One triangle over the whole target. Its corners, in clip space, are the shader's first input, a vec2.
    void Cover(Program& program, const DrawState& state = {});
    /// Into one that holds only that, and is as large.
    void CopyDepth(const RenderTexture& from, const RenderTexture& to);
    /// What the target shows.
    Picture ReadPixels();

    struct Counts {
        int Calls = 0;
        int Triangles = 0;
    };
    /// Since the frame began.
    const Counts& Drawn() const { return _drawn; }
    const GpuObject::Context& Context() const { return _context; }

private:
    friend class Display;
    friend class RenderTexture;

    /// `standIn` takes the frame of a display that has no window.
    void BeginFrame(glm::ivec2 size, const RenderTexture* standIn);
    /// Waits until all is drawn.
    void Finish();
    const RenderTexture* TargetTexture() const { return _target ? _target.Get() : _standIn; }
    void BindTarget();
    void Apply(const DrawState& state);
    void Use(Program& program, const Geometry& geometry, const DrawState& state);
    void DrawBound(const void* indices, int count, int instances);
    void Flush();

    GpuObject::Context _context = std::make_shared<int>();
    bool _isSoftware = false;
    std::unordered_map<std::string, Program> _programs;
    std::size_t _programsCompiled = 0; ///< before this frame
    Texture _white;
    GpuObject _indices{GpuObject::Kind::Buffer}; ///< of one call
    Geometry _cover{{Attribute::Vec2}};
    Ref<const RenderTexture> _target;
    const RenderTexture* _standIn = nullptr;
    glm::ivec2 _frameSize{1};
    std::optional<DrawState> _state;
    Counts _drawn;
    int _trianglesSinceFlush = 0;
    std::queue<__GLsync*> _flushes; ///< the driver's marks of them
};

} // namespace Engine
