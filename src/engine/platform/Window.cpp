#include "engine/platform/Window.h"

#include <SDL.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/platform/Host.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/ui/Pointer.h"

namespace Engine {
namespace {

// Returns the largest window size that has the proportions of the setup and leaves some room on the desktop.
SDL_Point SizeOnDesktop(const HostSetup& setup) {
    constexpr float maxDesktopRatio = 0.9f;
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0) return {setup.Width, setup.Height};
    const float widthRatio = static_cast<float>(desktop.w) / setup.Width;
    const float heightRatio = static_cast<float>(desktop.h) / setup.Height;
    const float scale = maxDesktopRatio * std::min(widthRatio, heightRatio);
    return {std::max(1, static_cast<int>(setup.Width * scale)), std::max(1, static_cast<int>(setup.Height * scale))};
}

// Unlike SDL_SetHint(), also overrides the environment variable of the same name.
void ForceHint(const char* name, const char* value) { SDL_SetHintWithPriority(name, value, SDL_HINT_OVERRIDE); }

void SetHints(const HostSetup& setup) {
    ForceHint(SDL_HINT_APP_NAME, setup.ProductName.c_str());  // the desktop may show this name as the program that keeps the screen on
    ForceHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");              // Host has its own signal handlers

    // Wayland does not report that a window is minimised, so prefer X11. The environment variable SDL_VIDEODRIVER has priority over this
    // hint.
    if (std::getenv("DISPLAY")) SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,offscreen");
    if (setup.Display == HostDisplay::Hidden) ForceHint(SDL_HINT_VIDEODRIVER, "offscreen");

    ForceHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // otherwise, SDL would report each tap a second time as a click
    ForceHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    ForceHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");            // the click that activates the window also reaches the game
    ForceHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // otherwise, some desktops turn off the visual effects of all windows
}

// Returns null if the window cannot be created.
SDL_Window* CreateSdlWindow(const HostSetup& setup) {
    const bool isHidden = setup.Display == HostDisplay::Hidden;
    const SDL_Point size = isHidden ? SDL_Point{setup.Width, setup.Height} : SizeOnDesktop(setup);
    const auto createWindow = [&](Uint32 flags) {
        return SDL_CreateWindow(setup.ProductName.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y, flags);
    };
    SDL_Window* window = createWindow(SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
    return window ? window : createWindow(0);  // without OpenGL, a hidden game can still run, and Host can show a message to the player
}

// Returns false if the setup asks for a hidden window. Logs a warning and returns false if there is no display to show a window on.
bool CanShowWindow(const HostSetup& setup) {
    if (setup.Display == HostDisplay::Hidden) return false;
    const bool hasDisplay = SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
    if (!hasDisplay)
        Log::Warning(
            "There is no display, so the game runs unseen. scripts/play starts a scripted player if DISPLAY and WAYLAND_DISPLAY are not "
            "set.");
    return hasDisplay;
}

}  // namespace

Window::Window(const HostSetup& setup) {
    SetHints(setup);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) throw Error(std::string("There is no display: ") + SDL_GetError());

    _isVisible = CanShowWindow(setup);
    GraphicsDevice::SetWindowAttributes(!_isVisible);
    _window = CreateSdlWindow(setup);
    if (!_window) {
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
        throw Error("The window cannot be opened: " + reason);
    }

    GraphicsDevice::Open(_window);  // logs a warning if nothing can be drawn
    _isVSyncEnabled = _isVisible && SDL_GL_GetSwapInterval() == 1;
    UpdateScreenInfo();
}

Window::~Window() {
    GraphicsDevice::Close();
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
}

void Window::ShowMessage(const std::string& title, const std::string& text) {
    // SDL may show the message box in a child process. The child process has to end if the game is killed, or the data folder would stay
    // locked.
    const auto endWithParent = [] { prctl(PR_SET_PDEATHSIG, SIGKILL); };
    [[maybe_unused]] static const int registerResult = pthread_atfork(nullptr, nullptr, endWithParent);
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}

static void ReadDisplayInfo(SDL_Window* window, ScreenInfo& info) {
    // Use the display that shows the window, or the first display if SDL does not know which one shows the window.
    const int displayIndex = std::max(0, SDL_GetWindowDisplayIndex(window));
    float dpi = 0;
    if (SDL_GetDisplayDPI(displayIndex, &dpi, nullptr, nullptr) == 0 && dpi > 0) info.Dpi = dpi;
    SDL_DisplayMode mode;
    if (SDL_GetCurrentDisplayMode(displayIndex, &mode) == 0 && mode.refresh_rate > 0) info.RefreshRate = mode.refresh_rate;
}

void Window::UpdateScreenInfo() {
    ScreenInfo info;  // values that the system does not know keep their defaults
    int windowWidth = 0, windowHeight = 0, pixelWidth = 0, pixelHeight = 0;
    SDL_GetWindowSize(_window, &windowWidth, &windowHeight);
    SDL_GL_GetDrawableSize(_window, &pixelWidth, &pixelHeight);
    const bool hasSize = windowWidth > 0 && windowHeight > 0 && pixelWidth > 0 && pixelHeight > 0;
    if (hasSize) {
        info.Width = pixelWidth;
        info.Height = pixelHeight;
        info.SafeArea = {0, 0, static_cast<float>(pixelWidth), static_cast<float>(pixelHeight)};
        _scale = {static_cast<float>(pixelWidth) / windowWidth, static_cast<float>(pixelHeight) / windowHeight};
    }

    ReadDisplayInfo(_window, info);
    SetScreen(info);
}

Vec2 Window::ToPixels(int x, int y) const { return {x * _scale.x, Screen().Height - y * _scale.y}; }

void Window::PollEvents(std::vector<WindowEvent>& events) {
    using Kind = WindowEvent::Kind;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
            case SDL_QUIT:
                events.push_back({Kind::Closed});
                break;
            case SDL_APP_LOWMEMORY:
                events.push_back({Kind::LowMemory});
                break;
            case SDL_WINDOWEVENT:
                HandleWindowEvent(event.window, events);
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
            case SDL_MOUSEMOTION:
                HandleMouseEvent(event, events);
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP:
                HandleTouchEvent(event.tfinger, events);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                HandleKeyEvent(event.key, events);
                break;
            case SDL_TEXTINPUT:
                events.push_back({.Type = Kind::TextInput, .Text = event.text.text});
                break;
            default:
                break;
        }
    }
}

void Window::HandleWindowEvent(const SDL_WindowEvent& event, std::vector<WindowEvent>& events) {
    switch (event.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            events.push_back({WindowEvent::Kind::Minimized});
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN:
            events.push_back({WindowEvent::Kind::Restored});
            break;
        case SDL_WINDOWEVENT_SIZE_CHANGED:
        case SDL_WINDOWEVENT_DISPLAY_CHANGED:
            UpdateScreenInfo();
            break;
        default:
            break;
    }
}

// Removes the last event if it is a move, because a newer move follows. A mouse may report a thousand moves per second.
static void DropPreviousMove(std::vector<WindowEvent>& events) {
    if (!events.empty() && events.back().Type == WindowEvent::Kind::Move) events.pop_back();
}

void Window::HandleMouseEvent(const SDL_Event& event, std::vector<WindowEvent>& events) {
    if (event.type == SDL_MOUSEMOTION) {
        DropPreviousMove(events);
        events.push_back({WindowEvent::Kind::Move, ToPixels(event.motion.x, event.motion.y)});
        return;
    }

    // Only the left and the right mouse button have a function in the game.
    const SDL_MouseButtonEvent& mouse = event.button;
    if (mouse.button != SDL_BUTTON_LEFT && mouse.button != SDL_BUTTON_RIGHT) return;
    const auto kind = event.type == SDL_MOUSEBUTTONDOWN ? WindowEvent::Kind::Press : WindowEvent::Kind::Release;
    const auto button = mouse.button == SDL_BUTTON_LEFT ? PointerButton::Primary : PointerButton::Secondary;
    events.push_back({kind, ToPixels(mouse.x, mouse.y), button});
}

static WindowEvent::Kind KindOf(const SDL_TouchFingerEvent& event) {
    if (event.type == SDL_FINGERDOWN) return WindowEvent::Kind::Press;
    return event.type == SDL_FINGERUP ? WindowEvent::Kind::Release : WindowEvent::Kind::Move;
}

// The finger that was put down last is the pointer. Another finger may rest on the screen.
void Window::HandleTouchEvent(const SDL_TouchFingerEvent& event, std::vector<WindowEvent>& events) {
    if (event.type == SDL_FINGERDOWN) _pointerFingerId = event.fingerId;
    if (event.fingerId != _pointerFingerId) return;
    const WindowEvent::Kind kind = KindOf(event);
    if (kind == WindowEvent::Kind::Move) DropPreviousMove(events);
    const Vec2 position(event.x * Screen().Width, (1 - event.y) * Screen().Height);
    events.push_back({kind, position});
}

void Window::HandleKeyEvent(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& events) {
    const SDL_Keycode key = event.keysym.sym;
    const bool isDown = event.type == SDL_KEYDOWN;
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
        events.push_back({isDown ? WindowEvent::Kind::BackKeyDown : WindowEvent::Kind::BackKeyUp});
    else if (isDown && key == SDLK_BACKSPACE)
        events.push_back({.Type = WindowEvent::Kind::TextInput, .Text = "\b"});
    else if (isDown && (key == SDLK_RETURN || key == SDLK_KP_ENTER))
        events.push_back({.Type = WindowEvent::Kind::TextInput, .Text = "\n"});
}

void Window::WaitForWindowEvent(int maxMilliseconds) { SDL_WaitEventTimeout(nullptr, maxMilliseconds); }

void Window::SetScreenKeptOn(bool isKeptOn) {
    if (isKeptOn)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Window::SetTextInputActive(bool isActive) {
    if (isActive)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

}  // namespace Engine
