#pragma once
#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "tests/support/ShootingBot.h"

namespace Engine {
class Host;
}  // namespace Engine
namespace Orvik::View::Screen {
class ScreenManager;
}
namespace Orvik::View::Window {
class WindowManager;
}

// A scripted player. In each step he waits until an object exists and has stopped moving, saves a picture and taps the object. The steps
// cover every button of the menu. Some of them tap twice, because that must not open or close two things. After the last step he plays one
// level after the other and shoots well.
class Player : public Engine::RefTarget {
public:
    Player(Engine::Host& host, std::filesystem::path pictures);
    void AfterFrame(double seconds);  // `seconds` since the start of the game
    bool KeepsRealTime() const;
    bool IsDone() const;                 // all steps are done and a shot has hit somebody
    bool IsStuck(double seconds) const;  // a step has waited too long
    bool HasNoScreen() const;            // the first screen could not be loaded
    int Finish();                        // prints the errors and returns their number

private:
    struct Step {
        std::string Name;
        std::string WaitsFor = {};  // name of an active object
        std::string Windows = {};   // IDs of the windows that should be open, each followed by a space
        std::string Taps = {};
        bool TapsTwice = false;
        std::string Language = {};  // changes to this language
        bool PressesBack = false;
        std::string OpensScreen = {};          // changes to this screen
        bool ReturnsToPreviousScreen = false;  // changes back as soon as the screen has opened
        bool IsSlow = false;                   // runs in real time while a window is open, because it takes long to draw
        int Level = 0;                         // skips levels up to this index
        bool ReportsUntappedButtons = false;   // reports the buttons of the menu that no step has tapped
    };
    static constexpr double Pause = 0.1;  // seconds after each step, in which a second tap could take effect
    static std::vector<Step> Steps();
    void ReportUntappedButtons();
    bool IsAtRest(const std::string& name);  // compares with the position at the last call
    void ListenToWindows(Engine::Ref<Orvik::View::Window::WindowManager> windows);
    void ListenToScreens(Engine::Ref<Orvik::View::Screen::ScreenManager> screens);
    void Expect(const std::string& what, const std::string& actual, const std::string& expected);
    std::string ExpectedWindowEvents() const;  // opening, open, closing, closed, all closed
    bool IsReadyFor(const Step& step);
    void Perform(const Step& step);
    void ReadTutorial(double seconds);
    void PlayLevels(double seconds);
    void SavePicture(double seconds, const std::string& name);
    void PressBack();
    static void OpenScreen(const std::string& screen, bool returns);

    Engine::Host& _host;
    std::filesystem::path _pictures;
    std::vector<Step> _steps = Steps();
    std::size_t _nextStep = 0;  // index of the next step
    std::size_t _picturesAfterSteps = 0;
    ShootingBot _shootingBot;
    std::optional<Engine::Vec2> _targetPosition;  // of the object that he will tap, in the last frame
    double _nextActionAt = 0;
    double _readingSince = 0;  // 0 while no tutorial is shown
    int _tutorialPictures = 0;
    int _errors = 0;
    std::array<int, 5> _windowEvents{};  // number of events by WindowEventType
    std::string _openedScreens;
    bool _hasAskedForScreen = false;
};
