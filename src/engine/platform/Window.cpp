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

// The largest window of the wanted proportions that fits into nine tenths of the desktop.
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
    SetHint(SDL_HINT_APP_NAME, setup.ProductName.c_str());  // the desktop says who keeps the screen awake
    // Newer libraries take Wayland first, which does not tell that the window is minimised: the game would go on unseen.
    if (std::getenv("DISPLAY")) SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,offscreen");  // yields to the variable SDL_VIDEODRIVER
    if (isHidden) SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // the Host has its own
    SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // else one tap counts twice
    SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");            // the click that brings the window to the front is a tap too
    SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // else some desktops drop the effects of all windows
    if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) throw Error(std::string("There is no display: ") + SDL_GetError());

    _isSeen = !isHidden && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
    if (!isHidden && !_isSeen)
        Log::Warning("There is no display: the game runs unseen. For the scripted player unset DISPLAY and WAYLAND_DISPLAY.");

    const SDL_Point size = isHidden ? SDL_Point{setup.Width, setup.Height} : SizeOnDesktop(setup);
    GraphicsDevice::PrepareWindow(!_isSeen);
    const auto open = [&](Uint32 flags) {
        return SDL_CreateWindow(setup.ProductName.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y, flags);
    };
    _window = open(SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_window) _window = open(0);  // unseen all else still works, and a player is told
    if (!_window) {
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
        throw Error("The window cannot be opened: " + reason);
    }
    GraphicsDevice::Open(_window);  // says so itself when nothing can be drawn
    _isPacedByDisplay = _isSeen && SDL_GL_GetSwapInterval() == 1;
    ReadScreenFacts();
}

Window::~Window() {
    GraphicsDevice::Close();
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
}

void Window::ShowMessage(const std::string& title, const std::string& text) {
    // The library may show it from a copy of this process, which would outlive a game that is ended by force, and keep its lock.
    [[maybe_unused]] static const int once = pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}

void Window::ReadScreenFacts() {
    ScreenFacts facts;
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

void Window::TakeEvents(std::vector<WindowEvent>& into) {
    using Kind = WindowEvent::Kind;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
            case SDL_QUIT:
                into.push_back({Kind::Closed});
                break;
            case SDL_APP_LOWMEMORY:
                into.push_back({Kind::LowMemory});
                break;
            case SDL_WINDOWEVENT:
                TakeChange(event.window, into);
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
            case SDL_MOUSEMOTION:
                TakeMouse(event, into);
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP:
                TakeFinger(event.tfinger, into);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                TakeKey(event.key, into);
                break;
            case SDL_TEXTINPUT:
                into.push_back({.What = Kind::Typed, .Text = event.text.text});
                break;
            default:
                break;
        }
    }
}

void Window::TakeChange(const SDL_WindowEvent& change, std::vector<WindowEvent>& into) {
    switch (change.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            into.push_back({WindowEvent::Kind::Minimized});
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN:
            into.push_back({WindowEvent::Kind::Restored});
            break;
        case SDL_WINDOWEVENT_SIZE_CHANGED:
        case SDL_WINDOWEVENT_DISPLAY_CHANGED:
            ReadScreenFacts();
            break;
        default:
            break;
    }
}

// A mouse may tell a thousand places a second. As with a finger, whoever is dragged hears of one way a frame.
static void DropPassedPlace(std::vector<WindowEvent>& from) {
    if (!from.empty() && from.back().What == WindowEvent::Kind::Move) from.pop_back();
}

void Window::TakeMouse(const SDL_Event& event, std::vector<WindowEvent>& into) {
    if (event.type == SDL_MOUSEMOTION) {
        DropPassedPlace(into);
        into.push_back({WindowEvent::Kind::Move, ToPixels(event.motion.x, event.motion.y)});
        return;
    }
    const SDL_MouseButtonEvent& mouse = event.button;
    if (mouse.button != SDL_BUTTON_LEFT && mouse.button != SDL_BUTTON_RIGHT) return;
    into.push_back({event.type == SDL_MOUSEBUTTONDOWN ? WindowEvent::Kind::Press : WindowEvent::Kind::Release, ToPixels(mouse.x, mouse.y),
                    mouse.button == SDL_BUTTON_LEFT ? PointerButton::Primary : PointerButton::Secondary});
}

// The latest finger is the pointer: another may rest on the glass, and thumbs take turns.
void Window::TakeFinger(const SDL_TouchFingerEvent& finger, std::vector<WindowEvent>& into) {
    if (finger.type == SDL_FINGERDOWN) _finger = finger.fingerId;
    if (_finger != finger.fingerId) return;
    const WindowEvent::Kind kind = finger.type == SDL_FINGERDOWN ? WindowEvent::Kind::Press
                                   : finger.type == SDL_FINGERUP ? WindowEvent::Kind::Release
                                                                 : WindowEvent::Kind::Move;
    if (kind == WindowEvent::Kind::Move) DropPassedPlace(into);
    into.push_back({kind, {finger.x * Screen().Width, (1 - finger.y) * Screen().Height}});
}

void Window::TakeKey(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& into) {
    const SDL_Keycode key = event.keysym.sym;
    const bool isDown = event.type == SDL_KEYDOWN;
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
        into.push_back({isDown ? WindowEvent::Kind::BackKeyDown : WindowEvent::Kind::BackKeyUp});
    else if (isDown && key == SDLK_BACKSPACE)
        into.push_back({.What = WindowEvent::Kind::Typed, .Text = "\b"});
    else if (isDown && (key == SDLK_RETURN || key == SDLK_KP_ENTER))
        into.push_back({.What = WindowEvent::Kind::Typed, .Text = "\n"});
}

void Window::AwaitEvent(int milliseconds) { SDL_WaitEventTimeout(nullptr, milliseconds); }

void Window::SetKeptAwake(bool awake) {
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void Window::SetTyping(bool on) {
    if (on)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

}  // namespace Engine
