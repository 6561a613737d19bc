#include "engine/platform/Window.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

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
    if (isHidden) SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // the Host has its own
    SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // else one tap counts twice
    SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS) != 0) throw Error(std::string("There is no display: ") + SDL_GetError());

    const SDL_Point size = isHidden ? SDL_Point{setup.Width, setup.Height} : SizeOnDesktop(setup);
    GraphicsDevice::PrepareWindow(isHidden);
    _window = SDL_CreateWindow(setup.ProductName.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_window) {
        const std::string reason = SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
        throw Error("The window cannot be opened: " + reason);
    }
    if (!GraphicsDevice::Open(_window)) Log::Error("Nothing can be drawn: there is no OpenGL ES 3.0.");
    _isPacedByDisplay = !isHidden && SDL_GL_GetSwapInterval() == 1;
    ReadScreenFacts();
}

Window::~Window() {
    GraphicsDevice::Close();
    SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_EVENTS);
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

Vec2 Window::ToPixels(float x, float y) const { return {x * _scale.x, Screen().Height - y * _scale.y}; }

void Window::TakeEvents(std::vector<WindowEvent>& into) {
    using Kind = WindowEvent::Kind;
    const auto button = [](const SDL_MouseButtonEvent& mouse) {
        return mouse.button == SDL_BUTTON_LEFT ? PointerButton::Primary : PointerButton::Secondary;
    };
    const auto touch = [&](const SDL_TouchFingerEvent& finger) {
        const ScreenFacts& screen = Screen();
        return Vec2(finger.x * screen.Width, (1 - finger.y) * screen.Height);
    };
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
            case SDL_QUIT:
                into.push_back({Kind::Closed});
                break;
            case SDL_APP_LOWMEMORY:
                into.push_back({Kind::LowMemory});
                break;
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_MINIMIZED || event.window.event == SDL_WINDOWEVENT_HIDDEN)
                    into.push_back({Kind::Minimized});
                else if (event.window.event == SDL_WINDOWEVENT_RESTORED || event.window.event == SDL_WINDOWEVENT_SHOWN)
                    into.push_back({Kind::Restored});
                else if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED || event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED)
                    ReadScreenFacts();
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                if (event.button.button != SDL_BUTTON_LEFT && event.button.button != SDL_BUTTON_RIGHT) break;
                into.push_back({event.type == SDL_MOUSEBUTTONDOWN ? Kind::Press : Kind::Release,
                                ToPixels(static_cast<float>(event.button.x), static_cast<float>(event.button.y)), button(event.button)});
                break;
            case SDL_MOUSEMOTION:
                into.push_back({Kind::Move, ToPixels(static_cast<float>(event.motion.x), static_cast<float>(event.motion.y))});
                break;
            case SDL_FINGERDOWN:  // only the first finger is a pointer
                if (std::exchange(_isFingerDown, true)) break;
                _finger = event.tfinger.fingerId;
                into.push_back({Kind::Press, touch(event.tfinger), PointerButton::Primary});
                break;
            case SDL_FINGERMOTION:
                if (_isFingerDown && _finger == event.tfinger.fingerId) into.push_back({Kind::Move, touch(event.tfinger)});
                break;
            case SDL_FINGERUP:
                if (!_isFingerDown || _finger != event.tfinger.fingerId) break;
                _isFingerDown = false;
                into.push_back({Kind::Release, touch(event.tfinger), PointerButton::Primary});
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP: {
                const SDL_Keycode key = event.key.keysym.sym;
                const bool isDown = event.type == SDL_KEYDOWN;
                if (key == SDLK_ESCAPE || key == SDLK_AC_BACK)
                    into.push_back({isDown ? Kind::BackKeyDown : Kind::BackKeyUp});
                else if (isDown && key == SDLK_BACKSPACE)
                    into.push_back({.What = Kind::Typed, .Text = "\b"});
                else if (isDown && (key == SDLK_RETURN || key == SDLK_KP_ENTER))
                    into.push_back({.What = Kind::Typed, .Text = "\n"});
                break;
            }
            case SDL_TEXTINPUT:
                into.push_back({.What = Kind::Typed, .Text = event.text.text});
                break;
            default:
                break;
        }
    }
}

void Window::AwaitEvent(int milliseconds) { SDL_WaitEventTimeout(nullptr, milliseconds); }

void Window::SetKeptAwake(bool awake) { awake ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

void Window::SetTyping(bool on) { on ? SDL_StartTextInput() : SDL_StopTextInput(); }

}  // namespace Engine
