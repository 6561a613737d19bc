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

// A scripted player of the game. In each step, he waits until the game is ready, saves a picture and performs the actions of the step.
// After the last step, he plays levels and fires at enemies.
class Player : public Engine::RefTarget {
public:
    Player(Engine::Host& host, std::filesystem::path pictures);
    void AfterFrame(double seconds);     // call after each frame with the seconds since the start of the game
    bool NeedsRealTime() const;          // whether the game has to run in real time at the moment
    bool IsDone() const;                 // whether the player has done all steps and fired at an enemy
    bool IsStuck(double seconds) const;  // whether a step has waited too long
    bool HasNoScreen() const;            // whether the first screen could not be loaded
    int PrintAndCountErrors();           // call once at the end

private:
    struct Step {
        std::string Name;
        std::string WaitsFor = {};                  // name of an object that must be active before the step begins
        std::vector<std::string> OpenWindows = {};  // IDs of the windows that should be open before the step
        std::string Taps = {};                      // name of the object to tap
        bool TapsTwice = false;
        std::string Language = {};  // changes to this language
        bool PressesBack = false;
        std::string OpensScreen = {};
        bool ReturnsToPreviousScreen = false;  // returns to the previous screen as soon as the new screen has opened
        bool IsSlow = false;                   // the game runs in real time while a window is open in this step
        int Level = 0;                         // skips levels up to this index
        bool ReportsUntappedButtons = false;
    };
    static constexpr double Pause = 0.1;  // seconds to wait after a step
    static std::vector<Step> Steps();
    void ReportUntappedButtons();
    bool HasStoppedMoving(const std::string& name);  // whether the object is where the last call found it
    void ListenToWindows(Engine::Ref<Orvik::View::Window::WindowManager> windows);
    void ListenToScreens(Engine::Ref<Orvik::View::Screen::ScreenManager> screens);
    // Prints and counts an error if the values differ.
    void Expect(const std::string& what, const std::string& actual, const std::string& expected);
    void Expect(const std::string& what, const std::vector<std::string>& actual, const std::vector<std::string>& expected);
    std::string ExpectedWindowEvents() const;  // the number of events of each type, in the order of WindowEventType
    bool HasUnexpectedMissionsWindow(const Step& step) const;
    bool IsReadyFor(const Step& step);
    void Perform(const Step& step);
    void ReadTutorial(double seconds);
    void PlayLevels(double seconds);
    void SavePicture(double seconds, const std::string& name);
    void PressBack();
    static void OpenScreen(const std::string& screen, bool returnsToPreviousScreen);

    Engine::Host& _host;
    std::filesystem::path _pictures;
    std::vector<Step> _steps = Steps();
    std::size_t _nextStep = 0;
    std::size_t _pictureCountAfterSteps = 0;
    ShootingBot _shootingBot;
    // screen position that the last call of HasStoppedMoving() has found
    std::optional<Engine::Vec2> _targetPosition;
    double _nextActionTime = 0;    // seconds since the start of the game
    double _textReadingStart = 0;  // when the current wait in ReadTutorial() began, or 0
    int _tutorialPictureCount = 0;
    int _errorCount = 0;
    std::array<int, 5> _windowEventCounts{};  // indexed by WindowEventType
    std::vector<std::string> _openedScreens;  // IDs in the order of opening
    bool _isFirstScreenRequested = false;
};
