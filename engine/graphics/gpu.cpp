#include "engine/graphics/gpu.h"

#include <GLES3/gl3.h>

namespace Engine {

namespace {

/// A software rasteriser fills pixels on other threads while we submit, but only what it was told to begin.
constexpr int TrianglesBetweenFlushes = 10000;
/// Until then each of them takes half a kilobyte, so we don't run far ahead.
constexpr std::size_t MostFlushesAhead = 2;

void Switch(GLenum feature, bool isOn) {
    isOn ? glEnable(feature) : glDisable(feature);
}

// Adds the case's number to GL_NEVER, so Compare must list its cases in the driver's order, which
// runs without gaps from GL_NEVER to GL_ALWAYS.
GLenum ToDriver(Compare compare) {
    return GL_NEVER + GLenum(compare);
}

void ApplyBlend(Blend blend) {
    Switch(GL_BLEND, blend != Blend::Off);
    switch (blend) {
    case Blend::Off:
        return;
    case Blend::Alpha:
        // Alpha has factors of its own so that coverage adds up: 0.5 over 0.5 gives 0.5 + 0.5 *
        // 0.5 = 0.75, where GL_SRC_ALPHA would give 0.5.
        return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::Premultiplied:
        return glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    case Blend::Additive:
        // Additive and Multiply leave the target's alpha as it was.
        return glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    case Blend::Multiply:
        return glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    }
}

} // namespace

Gpu::Gpu() {
    const std::string_view driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    for (std::string_view software : {"llvmpipe", "softpipe", "Software"})
        _isSoftware |= driver.find(software) != driver.npos;
    glFrontFace(GL_CW);
    // Rows of uploaded pixels follow each other without padding, whatever their width.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glDisable(GL_DITHER);
    // The long edge passes through (1, 1), so the triangle holds the whole square from -1 to 1.
    // Its corners run clockwise, which makes it a front face that culling of back faces spares.
    _cover.Set(std::vector<glm::vec2>{{-1, -1}, {-1, 3}, {3, -1}}, std::array{0u, 1u, 2u});
}

Program& Gpu::ProgramOf(std::string_view shader, std::string_view defines) {
    std::string name;
    name.reserve(shader.size() + defines.size() + 1);
    name.append(shader).append(" ").append(defines);
    // The program is built only when the key is new. One that failed to compile stays in the map
    // too, so it isn't tried again. References stay valid as the map grows.
    return _programs.try_emplace(std::move(name), shader, defines).first->second;
}

void Gpu::BeginFrame(glm::ivec2 size, const RenderTexture* standIn) {
    _frameSize = size;
    _standIn = standIn;
    _drawn = {};
    // The compiler holds 7 MB, which it makes anew within milliseconds.
    if (std::exchange(_programsCompiled, _programs.size()) != _programs.size()) glReleaseShaderCompiler();
    // Comes after _frameSize and _standIn are set, since BindTarget reads both.
    SetTarget(nullptr);
}

void Gpu::Finish() {
    glFinish();
}

void Gpu::SetTarget(const RenderTexture* target) {
    _target = target;
    BindTarget();
    _trianglesSinceFlush = 0;
}

glm::ivec2 Gpu::TargetSize() const {
    return _target ? _target->Size() : _frameSize;
}

void Gpu::BindTarget() {
    const RenderTexture* texture = TargetTexture();
    glBindFramebuffer(GL_FRAMEBUFFER, texture ? texture->Framebuffer(*this) : 0);
    if (texture) texture->_isDrawnSinceRead = true;
    glViewport(0, 0, TargetSize().x, TargetSize().y);
}

void Gpu::Apply(const DrawState& state) {
    // Holds only while nothing else changes these settings in the driver.
    if (_state == state) return;
    _state = state;
    ApplyBlend(state.Blend);
    // The driver writes no depth while the test is off, so a state that writes without comparing
    // keeps it on, with a comparison that always passes.
    Switch(GL_DEPTH_TEST, state.DepthTest != Compare::Always || state.WritesDepth);
    glDepthFunc(ToDriver(state.DepthTest));
    glDepthMask(state.WritesDepth);
    glColorMask(state.WritesColor, state.WritesColor, state.WritesColor, state.WritesColor);
    Switch(GL_CULL_FACE, state.Cull != Cull::Off);
    glCullFace(state.Cull == Cull::Front ? GL_FRONT : GL_BACK);
    Switch(GL_STENCIL_TEST, state.Stencil != StencilState{});
    glStencilFunc(ToDriver(state.Stencil.Test), state.Stencil.Value, GLuint(state.Stencil.Mask));
    constexpr GLenum operations[] = {GL_KEEP, GL_REPLACE, GL_INCR, GL_DECR};
    glStencilOp(GL_KEEP, GL_KEEP, operations[int(state.Stencil.Pass)]);
    Switch(GL_SCISSOR_TEST, state.Scissor.has_value());
    // A negative width or height is an error to the driver, which would keep the former box; zero
    // cuts everything away.
    if (auto& box = state.Scissor) glScissor(box->x, box->y, std::max(box->z, 0), std::max(box->w, 0));
}

void Gpu::Clear(std::optional<Color> color) {
    // Write masks and the scissor box limit glClear as well, so the state of the last draw mustn't
    // linger.
    Apply({.WritesDepth = true});
    // Colours are stored multiplied by their alpha: (1, 0.5, 0) at alpha 0.5 clears to (0.5, 0.25,
    // 0, 0.5).
    if (color) glClearColor(color->R * color->A, color->G * color->A, color->B * color->A, color->A);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (color ? GL_COLOR_BUFFER_BIT : 0));
}

void Gpu::Draw(Program& program, const Geometry& geometry, const DrawState& state, DrawRange range) {
    if (range.IndexCount < 0) range.IndexCount = geometry.IndexCount() - range.FirstIndex;
    if (range.FirstIndex < 0 || range.FirstIndex + range.IndexCount > geometry.IndexCount())
        throw std::out_of_range("the geometry has no such triangles");
    if (program._name == 0 || range.IndexCount <= 0 || range.Instances <= 0) return;
    Use(program, geometry, state);
    // With an index buffer bound, the pointer is an offset in bytes: first index 6 becomes 24, at
    // four bytes an index.
    DrawBound(reinterpret_cast<const void*>(std::size_t(range.FirstIndex) * 4), range.IndexCount,
              range.Instances);
}

void Gpu::Draw(Program& program, const Geometry& geometry, const DrawState& state,
               std::span<const std::uint32_t> indices) {
    if (program._name == 0 || indices.empty()) return;
    Use(program, geometry, state);
    _indices.Ensure(_context);
    // The index binding belongs to the vertex array that Use has just bound, so this changes the
    // geometry's own, and its buffer is put back after the draw.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices.Name());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, std::ssize(indices) * 4, indices.data(), GL_STREAM_DRAW);
    DrawBound(nullptr, int(indices.size()), 1);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, geometry._indexBuffer.Name());
}

void Gpu::Use(Program& program, const Geometry& geometry, const DrawState& state) {
    // All are prepared before the first is bound, since preparing one may draw.
    auto textureOf = [&](std::size_t unit) {
        return program._textures[unit] ? program._textures[unit].Get() : &_white;
    };
    for (std::size_t unit = 0; unit < program._textures.size(); unit++)
        textureOf(unit)->Prepare(*this);
    for (std::size_t unit = 0; unit < program._textures.size(); unit++) {
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, textureOf(unit)->_texture.Name());
    }
    // Program, geometry and state follow the textures because a texture that draws while it is
    // prepared changes all three.
    program.Use();
    geometry.Bind(_context);
    Apply(state);
}

void Gpu::DrawBound(const void* indices, int count, int instances) {
    glDrawElementsInstanced(GL_TRIANGLES, count, GL_UNSIGNED_INT, indices, instances);
    const int triangles = count / 3 * instances;
    _drawn.Calls++;
    _drawn.Triangles += triangles;
    // Three draws of 4000 triangles reach 12000 and flush at the third.
    if (_isSoftware && (_trianglesSinceFlush += triangles) > TrianglesBetweenFlushes) Flush();
}

void Gpu::Flush() {
    _trianglesSinceFlush = 0;
    // The fence goes in before glFlush so that it is submitted too; the wait below doesn't flush
    // by itself.
    _flushes.push(glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
    glFlush();
    if (_flushes.size() <= MostFlushesAhead) return;
    constexpr GLuint64 second = 1'000'000'000;
    // Reached with the third fence: waits for the oldest, but for a second at most, and then drops
    // it either way.
    glClientWaitSync(_flushes.front(), 0, second);
    glDeleteSync(_flushes.front());
    _flushes.pop();
}

void Gpu::Cover(Program& program, const DrawState& state) {
    Draw(program, _cover, state);
}

void Gpu::CopyDepth(const RenderTexture& from, const RenderTexture& to) {
    const unsigned source = from.Framebuffer(*this), goal = to.Framebuffer(*this);
    const glm::ivec2 size = from.Size();
    // The scissor test cuts a blit as well.
    Apply({.WritesDepth = true});
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, goal);
    glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    BindTarget();
}

Picture Gpu::ReadPixels() {
    Picture picture(TargetSize());
    if (const RenderTexture* texture = TargetTexture()) {
        texture->RenderTexture::Prepare(*this);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, texture->_framebuffer.Name());
    }
    // The driver delivers the bottom row first, as Picture keeps it, so nothing is flipped.
    glReadPixels(0, 0, picture.Size.x, picture.Size.y, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    BindTarget();
    return picture;
}

} // namespace Engine
