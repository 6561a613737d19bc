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
    enum class Kind { Minimized, Restored, Closed, LowMemory, Press, Move, Release, BackKeyDown, BackKeyUp, Typed };
    Kind What;
    Vec2 Position = Vec2(0);  // pixels of the picture, (0, 0) bottom left
    PointerButton Button = {};
    std::string Text = {};
};

// The program's one window with the device that draws into it, for the Host alone. A window that cannot be opened throws an Error.
class Window {
public:
    explicit Window(const HostSetup& setup);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    static void ShowMessage(const std::string& title, const std::string& text);  // until it is closed; none without a display
    void TakeEvents(std::vector<WindowEvent>& into);                             // what has happened since the last call, in order
    void AwaitEvent(int milliseconds);                                           // sleeps until something happens, at most that long
    bool IsSeen() const { return _isSeen; }                                      // false: hidden, or there is no display
    bool IsPacedByDisplay() const { return _isPacedByDisplay; }                  // showing a picture waits for the display
    void SetKeptAwake(bool awake);
    void SetTyping(bool on);

private:
    void ReadScreenFacts();
    Vec2 ToPixels(int x, int y) const;
    void TakeChange(const SDL_WindowEvent& change, std::vector<WindowEvent>& into);
    void TakeMouse(const SDL_Event& event, std::vector<WindowEvent>& into);
    void TakeFinger(const SDL_TouchFingerEvent& finger, std::vector<WindowEvent>& into);
    void TakeKey(const SDL_KeyboardEvent& event, std::vector<WindowEvent>& into);

    SDL_Window* _window = nullptr;
    Vec2 _scale{1};  // pixels of the picture for one unit of the window
    bool _isSeen = false, _isPacedByDisplay = false;
    std::int64_t _finger = 0;
};

}  // namespace Engine
