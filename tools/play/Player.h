#pragma once
#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "tests/support/Marksman.h"

namespace Engine {
class Host;
}  // namespace Engine
namespace Orvik::View::Screen {
class ScreenManager;
}
namespace Orvik::View::Window {
class WindowManager;
}

// What the scripted player does, one step after the other: waits for something to be there and at rest, keeps a picture, taps it. He is
// hasty and taps twice where that must not open or close two things. First he taps every button of the menu; after the last step he plays
// on and shoots well.
class Player : public Engine::Living {
public:
    Player(Engine::Host& host, std::filesystem::path pictures);
    void AfterFrame(double seconds);  // since the start
    bool KeepsRealTime() const;
    bool IsDone() const;                 // all steps, and somebody was hit
    bool IsStuck(double seconds) const;  // what a step waits for does not come
    bool HasNoScreen() const;            // the first one could not be loaded: there is no game
    int Finish();                        // says what went wrong, and how often

private:
    struct Step {
        std::string Says;
        std::string WaitsFor = {};  // an active object of this name
        std::string Windows = {};   // those that are open then
        std::string Taps = {};
        bool IsHasty = false;
        std::string Speaks = {};  // a language
        bool PressesBack = false;
        std::string Opens = {};     // a screen
        bool Returns = false;       // from it, at once
        bool IsSlow = false;        // to draw, as long as a window is open
        int Level = 0;              // skips until he has won so many
        bool HasTappedAll = false;  // each button of the menu
    };
    static constexpr double Pause = 0.1;  // after each step, for what a second tap could do
    static std::vector<Step> Steps();
    void FindUntapped();  // buttons of the menu
    bool IsAtRest(const std::string& name);
    void ListenToWindows(Engine::Ref<Orvik::View::Window::WindowManager> windows);
    void ListenToScreens(Engine::Ref<Orvik::View::Screen::ScreenManager> screens);
    void Expect(const std::string& what, const std::string& is, const std::string& expected);
    std::string ExpectedWindowEvents() const;  // opening, open, closing, closed, all closed
    void Learn(double seconds);
    void PlayOn(double seconds);
    void KeepPicture(double seconds, const std::string& name);
    void PressBack();
    static void Open(const std::string& screen, bool returns);

    Engine::Host& _host;
    std::filesystem::path _pictures;
    std::vector<Step> _steps = Steps();
    std::size_t _next = 0, _played = 0;
    Marksman _marksman;
    std::optional<Engine::Vec2> _target;  // where he taps next
    double _notBefore = 0, _reading = 0;  // since when
    int _lessons = 0;
    int _faults = 0;
    std::array<int, 5> _windowEvents{};  // by their type
    std::string _screens;                // that opened
    bool _hasAskedForScreen = false;
};
