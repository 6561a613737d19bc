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

// Returns the largest size with the proportions of the setup that fits into 90 % of the desktop.
SDL_Point SizeOnDesktop(const HostSetup& setup) {
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0) return {setup.Width, setup.Height};
    const float scale = 0.9f * std::min(static_cast<float>(desktop.w) / setup.Width, static_cast<float>(desktop.h) / setup.Height);
    return {std::max(1, static_cast<int>(setup.Width * scale)), std::max(1, static_cast<int>(setup.Height * scale))};
}

void SetHint(const char* name, const char* value) { SDL_SetHintWithPriority(name, value, SDL_HINT_OVERRIDE); }

}  // namespace

Window::Window(const HostSetup& setup) {
    const bool isHidden = setup.Display == HostDisplay::Hidden;
    SetHint(SDL_HINT_APP_NAME, setup.ProductName.c_str());  // the desktop shows it as the program that keeps the screen awake
    // Newer versions of SDL prefer Wayland, which does not report that a window is minimised, so the game would not be paused. The
    // environment variable SDL_VIDEODRIVER has priority.
    if (std::getenv("DISPLAY")) SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,offscreen");
    if (isHidden) SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Host has its own signal handlers
    SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // otherwise, a tap would count a second time as a click
    SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");            // the click that activates the window also reaches the game
    SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // otherwise, some desktops turn off the visual effects of all windows
    if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) throw Error(std::string("There is no display: ") + SDL_GetError());

    _isVisible = !isHidden && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
    if (!isHidden && !_isVisible)
        Log::Warning("There is no display: the game runs unseen. For the scripted player unset DISPLAY and WAYLAND_DISPLAY.");

    const SDL_Point size = isHidden ? SDL_Point{setup.Width, setup.Height} : SizeOnDesktop(setup);
    GraphicsDevice::PrepareWindow(!_isVisible);
    const auto open = [&](Uint32 flags) {
        return SDL_CreateWindow(setup.ProductName.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y, flags);
    };
    _window = open(SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_window) _window = open(0);  // without OpenGL: a hidden game still runs, and Host tells the player of a visible one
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
    // SDL may fork to show the box. The child process would survive a killed game and keep the data folder locked.
    [[maybe_unused]] static const int isRegistered = pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}

void Window::UpdateScreenInfo() {
    ScreenInfo facts;
    int width = 0, height = 0, drawnWidth = 0, drawnHeight = 0;
    SDL_GetWindowSize(_window, &width, &height);
    SDL_GL_GetDrawableSize(_window, &drawnWidth, &drawnHeight);
    if (width > 0 && height > 0 && drawnWidth > 0 && drawnHeight > 0) {
        facts.Width = drawnWidth;
        facts.Height = drawnHeight;
        facts.SafeArea = {0, 0, static_cast<float>(drawnWidth), static_cast<float>(drawnHeight)};
        _scale = {static_cast<float>(drawnWidth) / width, static_cast<float>(drawnHeight) / height};
    }
    const int display = std::max(0, SDL_GetWindowDisplayIndex(_window));
    float dpi = 0;
    if (SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr) == 0 && dpi > 0) facts.Dpi = dpi;
    SDL_DisplayMode mode;
    if (SDL_GetCurrentDisplayMode(display, &mode) == 0 && mode.refresh_rate > 0) facts.RefreshRate = mode.refresh_rate;
    SetScreen(facts);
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
                events.push_back({.What = Kind::TextInput, .Text = event.text.text});
                break;
            default:
                break;
        }
    }
}

void Window::HandleWindowEvent(const SDL_WindowEvent& change, std::vector<WindowEvent>& events) {
    switch (change.event) {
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

// A mouse may report a thousand positions a second. Of successive moves only the last one is kept, so that dragging costs one move per
// frame.
static void DropPreviousMove(std::vector<WindowEvent>& events) {
    if (!events.empty() && events.back().What == WindowEvent::Kind::Move) events.pop_back();
}

void Window::HandleMouseEvent(const SDL_Event& event, std::vector<WindowEvent>& events) {
    if (event.type == SDL_MOUSEMOTION) {
        DropPreviousMove(events);
        events.push_back({WindowEvent::Kind::Move, ToPixels(event.motion.x, event.motion.y)});
        return;
    }
    const SDL_MouseButtonEvent& mouse = event.button;
    if (mouse.button != SDL_BUTTON_LEFT && mouse.button != SDL_BUTTON_RIGHT) return;
    const auto kind = event.type == SDL_MOUSEBUTTONDOWN ? WindowEvent::Kind::Press : WindowEvent::Kind::Release;
    const auto button = mouse.button == SDL_BUTTON_LEFT ? PointerButton::Primary : PointerButton::Secondary;
    events.push_back({kind, ToPixels(mouse.x, mouse.y), button});
}

static WindowEvent::Kind KindOf(const SDL_TouchFingerEvent& finger) {
    if (finger.type == SDL_FINGERDOWN) return WindowEvent::Kind::Press;
    return finger.type == SDL_FINGERUP ? WindowEvent::Kind::Release : WindowEvent::Kind::Move;
}

// The finger that has touched the screen last is the pointer: another one may rest on the glass, and some players use both thumbs in turn.
void Window::HandleTouchEvent(const SDL_TouchFingerEvent& finger, std::vector<WindowEvent>& events) {
    if (finger.type == SDL_FINGERDOWN) _finger = finger.fingerId;
    if (_finger != finger.fingerId) return;
    const WindowEvent::Kind kind = KindOf(finger);
    if (kind == WindowEvent::Kind::Move) DropPreviousMove(events);
    events.push_back({kind, {finger.x * Screen().Width, (1 - finger.y) * Screen().Height}});
}

void Window::HandleKeyEvent(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& events) {
    const SDL_Keycode key = event.keysym.sym;
    const bool isDown = event.type == SDL_KEYDOWN;
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
        events.push_back({isDown ? WindowEvent::Kind::BackKeyDown : WindowEvent::Kind::BackKeyUp});
    else if (isDown && key == SDLK_BACKSPACE)
        events.push_back({.What = WindowEvent::Kind::TextInput, .Text = "\b"});
    else if (isDown && (key == SDLK_RETURN || key == SDLK_KP_ENTER))
        events.push_back({.What = WindowEvent::Kind::TextInput, .Text = "\n"});
}

void Window::WaitForWindowEvent(int milliseconds) { SDL_WaitEventTimeout(nullptr, milliseconds); }

void Window::SetScreenKeptOn(bool awake) {
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Window::SetTextInputActive(bool on) {
    if (on)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

}  // namespace Engine
