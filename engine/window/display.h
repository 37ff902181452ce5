// The program's window, and the drawing of a frame into it. Whoever wants pictures owns one; everything else
// works without. There is one at a time, and MainScreen() and MainInput() follow it.
#pragma once

#include "engine/core/event.h"
#include "engine/core/fields.h"
#include "engine/graphics/gpu.h"
#include "engine/graphics/screen.h"

namespace Engine {

/// How the window stands on the desktop, to be kept for the next start.
struct WindowPlace {
    glm::ivec2 Size{0}; ///< in points, while nothing fills the screen; 0 takes it from that
    bool IsMaximized = false;
    bool IsFullScreen = false;
    FIELDS(WindowPlace, Size, IsMaximized, IsFullScreen);
};

struct DisplaySettings {
    std::string Title;
    WindowPlace Place{.Size = Screen::UsualSize};
    bool IsOffscreen = false;   ///< no window shows, and none needs to be possible
    bool DrawsEachFrame = true; ///< at its end; otherwise only when asked
};

/// In the order of a frame's drawing.
enum class DrawStage {
    Prepare, ///< the last changes to what is shown: layout
    Cameras,
    Interface,
};

class Display {
public:
    /// Throws when no window or no OpenGL ES 3 can be had.
    explicit Display(const DisplaySettings& settings);
    ~Display();

    /// Each stage starts with the frame as its target. That has a depth and a stencil buffer, and is black at
    /// first.
    [[nodiscard]] Subscription On(DrawStage stage, std::function<void(Gpu&)> draw);
    /// Draws a frame and shows it.
    void Draw();
    /// Draws a frame and gives it.
    Picture Capture();
    Engine::Gpu& Gpu() { return *_gpu; }

    const WindowPlace& Place() const;
    /// In points.
    void Resize(glm::ivec2 size);
    /// For title bar and task bar.
    void SetIcon(const Texture& texture);
    /// The mouse's, whose tip is in the top left corner. Who has asked his system for a larger or clearer one
    /// keeps that.
    void SetPointer(const Picture& picture);
    /// How many refreshes of the screen a frame waits for; 0 doesn't wait. It starts as 1.
    void SetSwapInterval(int refreshes);
    int FramesAPicture = 1; ///< only each of so many frames is drawn at its end

    bool IsMinimized() const { return _isMinimized; }
    /// Raised in the frame's update. Of the focus and the wish to quit, MainInput() tells.
    Event<bool> OnMinimize;

private:
    struct Window;

    void FollowWindow();
    void DrawStages();

    std::unique_ptr<Window> _window;
    std::optional<Engine::Gpu> _gpu;
    std::optional<RenderTexture> _offscreenFrame;
    std::array<Event<Engine::Gpu&>, 3> _stages;
    bool _isMinimized = false;
    DisposableList _subscriptions;
};

} // namespace Engine
