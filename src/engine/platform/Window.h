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
    Kind What;
    Vec2 Position = Vec2(0);  // in rendered pixels; (0, 0) is the bottom left
    PointerButton Button = {};
    std::string Text = {};
};

// The program's window and the graphics device that draws into it. Only used by Host. The constructor throws an Error if the window
// cannot be opened.
class Window {
public:
    explicit Window(const HostSetup& setup);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    static void ShowMessage(const std::string& title, const std::string& text);  // blocks until it is closed; no effect without a display
    void PollEvents(std::vector<WindowEvent>& events);                           // appends all events since the last call
    void WaitForWindowEvent(int milliseconds);                                   // waits for the next event, at most this long
    bool IsVisible() const { return _isVisible; }                                // false if the window is hidden or there is no display
    bool IsVSyncEnabled() const { return _isVSyncEnabled; }  // true if showing a picture waits for the display (vertical sync)
    void SetScreenKeptOn(bool awake);
    void SetTextInputActive(bool on);

private:
    void UpdateScreenInfo();
    Vec2 ToPixels(int x, int y) const;
    void HandleWindowEvent(const SDL_WindowEvent& change, std::vector<WindowEvent>& events);
    void HandleMouseEvent(const SDL_Event& event, std::vector<WindowEvent>& events);
    void HandleTouchEvent(const SDL_TouchFingerEvent& finger, std::vector<WindowEvent>& events);
    void HandleKeyEvent(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& events);

    SDL_Window* _window = nullptr;
    Vec2 _scale{1};  // rendered pixels per unit of window coordinates
    bool _isVisible = false, _isVSyncEnabled = false;
    std::int64_t _finger = 0;  // id of the finger that is the pointer
};

}  // namespace Engine
