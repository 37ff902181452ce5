// Something that lives in the graphics driver. Textures and geometry outlive displays, so each keeps its
// data, unless that can be made anew, and is handed to the driver when it is first drawn there.
#pragma once

#include <memory>

namespace Engine {

class GpuObject {
public:
    enum class Kind { Texture, Buffer, VertexArray, Framebuffer, Renderbuffer };
    /// Lives as long as one driver context.
    using Context = std::shared_ptr<const void>;

    explicit GpuObject(Kind kind) : _kind(kind) {}
    GpuObject(const GpuObject&) = delete;
    GpuObject& operator=(const GpuObject&) = delete;
    ~GpuObject() { Release(); }

    /// True when it had to be made, and so is empty.
    bool Ensure(const Context& context);
    void Release();
    /// Whether the driver has it.
    bool IsAlive() const { return !_context.expired(); }
    unsigned Name() const { return _name; }
    /// Of those in the process that are made and not released.
    static int Count();

private:
    Kind _kind;
    unsigned _name = 0;
    std::weak_ptr<const void> _context;
};

} // namespace Engine
