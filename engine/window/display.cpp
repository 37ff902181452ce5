#include "engine/window/display.h"

#include <atomic>

#include <SDL.h>

#include "engine/core/log.h"
#include "engine/graphics/driver_leaks.h"
#include "engine/input/input.h"
#include "engine/time/frame_loop.h"
#include "engine/window/x11.h"

namespace Engine {
namespace {

constexpr int TitleBar = 40; ///< as high as the usual ones get; it isn't known before the window shows

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

/// Null if there is no memory.
Surface ToSurface(const Picture& picture) {
    const glm::ivec2 size = picture.Size;
    Surface surface(SDL_CreateRGBSurfaceWithFormat(0, size.x, size.y, 32, SDL_PIXELFORMAT_RGBA32),
                    &SDL_FreeSurface);
    for (int row = 0; surface && row < size.y; row++) {
        std::copy_n(
            &picture.Pixels[std::size_t(size.y - 1 - row) * size.x], size.x,
            reinterpret_cast<std::uint32_t*>(static_cast<char*>(surface->pixels) + row * surface->pitch));
    }
    return surface;
}

/// As large as fits into that share of the room, in the usual proportions.
glm::ivec2 SizeIn(const SDL_Rect& room, float share) {
    const glm::vec2 usual = Screen::UsualSize;
    return usual * std::min(float(room.w) / usual.x, float(room.h) / usual.y) * share;
}

} // namespace

/// The window with its driver context, and what the window system has said of it.
struct Display::Window {
    SDL_Window* Handle = nullptr;
    SDL_GLContext Context = nullptr;
    std::unique_ptr<SDL_Cursor, decltype(&SDL_FreeCursor)> Pointer{nullptr, &SDL_FreeCursor};
    WindowPlace Place;
    Uint64 FollowsFrom = 0;   ///< in SDL's milliseconds: until then, Place is what was asked for
    glm::ivec2 MaximizedSize; ///< as it was last
    bool IsManaged = true;    ///< somebody maximises it when asked
    X11::Keyboard Keyboard;
    std::atomic<bool> IsMinimized = false; // events may be pushed on any thread

    explicit Window(const DisplaySettings& settings) : Place(settings.Place) {
        const DriverStart start;
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        if (settings.IsOffscreen)
            SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        const bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
        SDL_ResetHint(SDL_HINT_VIDEODRIVER);
        if (!hasVideo) throw std::runtime_error(fmt::format("there is no screen: {0}", SDL_GetError()));
        // Where it finds no screen, the library falls back on drivers that show nothing.
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        if (!settings.IsOffscreen && (driver == "offscreen" || driver == "dummy")) Fail("there is no screen");

        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        for (auto channel : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_STENCIL_SIZE})
            SDL_GL_SetAttribute(channel, 8);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        const glm::ivec2 corner = settings.IsOffscreen ? glm::ivec2(0) : FitIntoRoom();
        if (Place.IsMaximized) flags |= SDL_WINDOW_MAXIMIZED;
        if (Place.IsFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        Handle =
            SDL_CreateWindow(settings.Title.c_str(), corner.x, corner.y, Place.Size.x, Place.Size.y, flags);
        IsManaged = !Handle || settings.IsOffscreen || X11::HasWindowManager(*Handle);
        // Before there is a context, whose first picture would have the size from before.
        if (!IsManaged) CoverScreen(Place.IsMaximized || Place.IsFullScreen);
        if (Handle) Context = SDL_GL_CreateContext(Handle);
        if (!Context) Fail(fmt::format("there is no window with OpenGL ES 3: {0}", SDL_GetError()));
        if (!settings.IsOffscreen) SDL_SetWindowMinimumSize(Handle, 480, 270);
        Keyboard.Begin(*Handle);
        SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
        SDL_AddEventWatch(Watch, this);
    }

    ~Window() { Close(); }

    [[noreturn]] void Fail(const std::string& reason) {
        Close();
        throw std::runtime_error(reason);
    }

    void Close() {
        SDL_DelEventWatch(Watch, this);
        Pointer.reset();
        if (Context) SDL_GL_DeleteContext(Context);
        if (Handle) SDL_DestroyWindow(Handle);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    /// Gives the corner of its frame that has it in the middle of what panels leave free. One that would
    /// reach over the edges fills that instead, and is small enough afterwards.
    glm::ivec2 FitIntoRoom() {
        SDL_Rect room;
        if (SDL_GetDisplayUsableBounds(0, &room) != 0)
            return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED};
        room.h -= TitleBar;
        constexpr float Share = 0.75f;
        if (Place.Size == glm::ivec2(0)) Place.Size = glm::max(SizeIn(room, Share), Screen::UsualSize);
        if (Place.Size.x > room.w || Place.Size.y > room.h) {
            Place.Size = SizeIn(room, Share);
            Place.IsMaximized = true;
        }
        return glm::ivec2(room.x, room.y) + (glm::ivec2(room.w, room.h) - Place.Size) / 2;
    }

    /// Or goes back to its own size, without anybody's help.
    void CoverScreen(bool covers) {
        Place.IsMaximized = covers;
        Place.IsFullScreen = false;
        SDL_SetWindowFullscreen(Handle, 0);
        SDL_Rect screen;
        if (SDL_GetDisplayBounds(0, &screen) != 0) return;
        const glm::ivec2 room(screen.w, screen.h), size = covers ? room : Place.Size;
        const glm::ivec2 corner = glm::ivec2(screen.x, screen.y) + (room - size) / 2;
        SDL_SetWindowSize(Handle, size.x, size.y);
        SDL_SetWindowPosition(Handle, corner.x, corner.y);
    }

    void ToggleFullScreen() {
        if (!IsManaged) return CoverScreen(!Place.IsMaximized);
        FollowPlace(); // it may have changed since the last picture
        Place.IsFullScreen = !Place.IsFullScreen;
        SDL_SetWindowFullscreen(Handle, Place.IsFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        if (Place.IsFullScreen) return;
        // It goes back to the size that it had before both.
        if (Place.IsMaximized) SDL_MaximizeWindow(Handle);
        // The window system answers late and in several steps, none of which is a place that anybody chose.
        constexpr Uint64 LongestAnswer = 500;
        FollowsFrom = SDL_GetTicks64() + LongestAnswer;
    }

    void FollowPlace() {
        if (!IsManaged) return;
        const Uint32 flags = SDL_GetWindowFlags(Handle);
        if (SDL_GetTicks64() < FollowsFrom) {
            // But who maximises it meanwhile may quit at once.
            if (flags & SDL_WINDOW_MAXIMIZED) Place.IsMaximized = true;
            return;
        }
        Place.IsFullScreen = flags & SDL_WINDOW_FULLSCREEN;
        if (Place.IsFullScreen || IsMinimized) return;
        glm::ivec2 size;
        SDL_GetWindowSize(Handle, &size.x, &size.y);
        if (flags & SDL_WINDOW_MAXIMIZED) MaximizedSize = size;
        // SDL forgets it of a window that was minimised meanwhile, but the size is still the same.
        Place.IsMaximized = flags & SDL_WINDOW_MAXIMIZED || (Place.IsMaximized && size == MaximizedSize);
        if (!Place.IsMaximized) Place.Size = size;
    }

    static int Watch(void* self, SDL_Event* event) {
        static_cast<Window*>(self)->Keyboard.Notice(*event);
        if (event->type != SDL_WINDOWEVENT) return 0;
        const int what = event->window.event;
        if (what == SDL_WINDOWEVENT_MINIMIZED || what == SDL_WINDOWEVENT_RESTORED ||
            what == SDL_WINDOWEVENT_MAXIMIZED)
            static_cast<Window*>(self)->IsMinimized = what == SDL_WINDOWEVENT_MINIMIZED;
        return 0;
    }

    void Describe(Screen& screen) const {
        glm::ivec2 points, pixels;
        SDL_GetWindowSize(Handle, &points.x, &points.y);
        SDL_GL_GetDrawableSize(Handle, &pixels.x, &pixels.y);
        screen.Density = points.x > 0 ? float(pixels.x) / float(points.x) : 1;
        screen.Dpi = 96 * screen.Density;
        SDL_DisplayMode mode{};
        SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(Handle), &mode);
        screen.RefreshRate = mode.refresh_rate > 0 ? mode.refresh_rate : 60;
        screen.SetSize(pixels);
    }
};

Display::Display(const DisplaySettings& settings) {
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_GL_GetCurrentContext())
        throw std::logic_error("there is a display already");
    _window = std::make_unique<Window>(settings);
    _gpu.emplace();
    // The surface of a window that doesn't show can't be resized, so a texture takes its place.
    if (settings.IsOffscreen) _offscreenFrame.emplace(settings.Place.Size);
    SetSwapInterval(1);
    _window->Describe(MainScreen());
    _gpu->BeginFrame(MainScreen().Size(), _offscreenFrame ? &*_offscreenFrame : nullptr);

    _subscriptions.Add(MainInput().Listen());
    _subscriptions.Add(MainInput().FullScreenRequested.Subscribe([this] { _window->ToggleFullScreen(); }));
    _subscriptions.Add(MainLoop().On(Phase::Update, [this] { FollowWindow(); }));
    if (settings.DrawsEachFrame) {
        _subscriptions.Add(MainLoop().On(Phase::EndOfFrame, [this] {
            if (!_isMinimized && MainLoop().Clock.Frame % FramesAPicture == 0) Draw();
        }));
    }
}

Display::~Display() {
    MainScreen().Density = 1;
    MainScreen().SetSize(Screen::UsualSize);
}

Subscription Display::On(DrawStage stage, std::function<void(Engine::Gpu&)> draw) {
    return _stages[std::size_t(stage)].Subscribe([draw = std::move(draw)](Engine::Gpu& gpu) {
        gpu.SetTarget(nullptr);
        Log::Guard([&] { draw(gpu); });
    });
}

const WindowPlace& Display::Place() const {
    return _window->Place;
}

void Display::FollowWindow() {
    _window->FollowPlace();
    _window->Describe(MainScreen());
    if (bool now = _window->IsMinimized; std::exchange(_isMinimized, now) != now) OnMinimize(now);
}

void Display::Resize(glm::ivec2 size) {
    SDL_SetWindowSize(_window->Handle, size.x, size.y);
    _window->Describe(MainScreen());
}

void Display::SetIcon(const Texture& texture) {
    const RenderTexture icon({128, 128});
    _gpu->SetTarget(&icon);
    Program& copy = _gpu->ProgramOf("Copy");
    copy.Set("Source", &texture);
    _gpu->Cover(copy);
    Picture picture = _gpu->ReadPixels();
    _gpu->SetTarget(nullptr);

    if (const Surface surface = ToSurface(picture)) SDL_SetWindowIcon(_window->Handle, surface.get());
}

void Display::SetPointer(const Picture& picture) {
    if (X11::HasPointerWishes(*_window->Handle)) return;
    const Surface surface = ToSurface(picture);
    std::unique_ptr<SDL_Cursor, decltype(&SDL_FreeCursor)> pointer(
        surface ? SDL_CreateColorCursor(surface.get(), 0, 0) : nullptr, &SDL_FreeCursor);
    if (!pointer) return;
    SDL_SetCursor(pointer.get());
    _window->Pointer = std::move(pointer);
}

void Display::SetSwapInterval(int refreshes) {
    if (!_offscreenFrame) SDL_GL_SetSwapInterval(refreshes);
}

void Display::DrawStages() {
    if (_offscreenFrame) _offscreenFrame->Resize(MainScreen().Size());
    _gpu->BeginFrame(MainScreen().Size(), _offscreenFrame ? &*_offscreenFrame : nullptr);
    _gpu->Clear(Color::Black);
    for (const auto& stage : _stages)
        stage(*_gpu);
    _gpu->SetTarget(nullptr);
}

void Display::Draw() {
    DrawStages();
    _offscreenFrame ? _gpu->Finish() : SDL_GL_SwapWindow(_window->Handle);
}

Picture Display::Capture() {
    DrawStages();
    Picture picture = _gpu->ReadPixels();
    for (std::uint32_t& pixel : picture.Pixels)
        pixel |= Color::Black.Packed();
    return picture;
}

} // namespace Engine
