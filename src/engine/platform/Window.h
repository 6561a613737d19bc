#pragma once
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"

union SDL_Event;
struct SDL_KeyboardEvent;
struct SDL_TouchFingerEvent;
struct SDL_Window;
struct SDL_WindowEvent;

namespace Engine {
struct HostSetup;
enum class PointerButton;

struct WindowEvent {
    enum class Kind { Minimized, Restored, Closed, LowMemory, Press, Move, Release, BackKeyDown, BackKeyUp, TextInput };
    Kind Type;
    Vec2 Position = Vec2(0);  // in rendered pixels from the bottom left corner
    PointerButton Button = {};
    std::string Text = {};
};

// The program's window. Also opens the graphics device that draws into it. The constructor throws an Error if the window cannot be opened.
class Window {
public:
    explicit Window(const HostSetup& setup);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Shows a message box and blocks until the player closes it. Does nothing without a display.
    static void ShowMessage(const std::string& title, const std::string& text);

    void PollEvents(std::vector<WindowEvent>& events);  // appends the new events; successive moves are merged into one
    void WaitForWindowEvent(int maxMilliseconds);
    bool IsVisible() const { return _isVisible; }  // false if the window is hidden or there is no display
    bool IsVSyncEnabled() const { return _isVSyncEnabled; }
    void SetScreenKeptOn(bool isKeptOn);
    void SetTextInputActive(bool isActive);

private:
    void UpdateScreenInfo();
    Vec2 ToPixels(int x, int y) const;
    void HandleWindowEvent(const SDL_WindowEvent& event, std::vector<WindowEvent>& events);
    void HandleMouseEvent(const SDL_Event& event, std::vector<WindowEvent>& events);
    void HandleTouchEvent(const SDL_TouchFingerEvent& event, std::vector<WindowEvent>& events);
    void HandleKeyEvent(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& events);

    SDL_Window* _window = nullptr;
    Vec2 _scale{1};  // rendered pixels per unit of window coordinates
    bool _isVisible = false, _isVSyncEnabled = false;
    std::int64_t _pointerFingerId = 0;  // the finger that acts as the pointer
};

}  // namespace Engine
