#include "tools/play/Player.h"

#include <algorithm>
#include <cstdio>

#include "engine/platform/Files.h"
#include "engine/platform/Host.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/text/Localization.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowController.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "services/consent/ConsentController.h"
#include "tests/support/Screenshot.h"
#include "tests/support/TapBot.h"

using namespace Engine;
using namespace Orvik::View::Window;
using Orvik::Core::AGame;
using Orvik::View::Screen::ScreenManager;

namespace {
// The game can open this window by itself during any step.
constexpr const char* MissionsWindowId = "Quests";
bool IsMissionsWindow(const WindowDetail& window) { return window.WindowDefinition()->ID == MissionsWindowId; }
}  // namespace

std::vector<Player::Step> Player::Steps() {
    return {
        // The game starts.
        {.Name = "Loading", .WaitsFor = "LoadingScreen"},
        {.Name = "Change", .WaitsFor = "OpenSettings"},

        // Open and close the settings, the quit confirmation and the bug report.
        {.Name = "Level", .Taps = "OpenSettings", .TapsTwice = true},
        {.Name = "Settings", .OpenWindows = {"Settings"}, .Taps = "FrameRateSwitch"},
        {.Name = "Switched", .OpenWindows = {"Settings"}, .Taps = "QuitGame", .TapsTwice = true},
        {.Name = "Confirmation", .OpenWindows = {"Settings", "Confirmation"}, .PressesBack = true},
        {.Name = "Back", .OpenWindows = {"Settings"}, .Taps = "ReportBug"},
        {.Name = "Report", .WaitsFor = "Submit", .Taps = "Cancel"},

        // Skip levels until all buttons of the menu are there, and open the window of each button.
        {.Name = "FewButtons", .WaitsFor = "TapToPlay", .Level = 5},
        {.Name = "AllButtons", .Taps = "OpenBundles", .TapsTwice = true},
        {.Name = "Bundles", .OpenWindows = {"Bundles"}, .PressesBack = true},
        {.Name = "NoBundles", .WaitsFor = "OpenComics/Button", .Taps = "OpenComics", .TapsTwice = true},
        {.Name = "Comics", .OpenWindows = {"Comics"}, .PressesBack = true, .IsSlow = true},
        {.Name = "NoComics", .WaitsFor = "OpenQuests/Button", .Taps = "OpenQuests", .TapsTwice = true, .IsSlow = true},
        {.Name = "Missions", .OpenWindows = {"Quests"}, .PressesBack = true},
        {.Name = "NoMissions", .Taps = "Touch", .TapsTwice = true},  // the coin counter, which opens the shop
        {.Name = "Shop", .OpenWindows = {"CurrencyShop"}, .PressesBack = true},

        // Visit the collection of outfits, weapons and colours.
        {.Name = "NoShop", .Taps = "OpenCollection"},
        {.Name = "Outfits", .WaitsFor = "ToWeapons", .Taps = "ToWeapons"},
        {.Name = "Weapons", .WaitsFor = "WeaponGallery", .Taps = "ToColors"},
        {.Name = "Colours", .WaitsFor = "ColorEditor", .Taps = "Done"},

        // Show the settings in German.
        {.Name = "Tapped", .WaitsFor = "TapToPlay", .Taps = "OpenSettings", .Language = "de", .ReportsUntappedButtons = true},
        {.Name = "German", .OpenWindows = {"Settings"}, .Taps = "QuitGame"},
        {.Name = "GermanConfirmation", .OpenWindows = {"Settings", "Confirmation"}, .Taps = "LeftButton", .TapsTwice = true},
        {.Name = "GermanBack", .OpenWindows = {"Settings"}, .Language = "en", .PressesBack = true},

        // Change to another screen and back.
        {.Name = "AllClosed", .OpensScreen = "Small"},
        {.Name = "OtherScreen", .WaitsFor = "Somebody", .OpensScreen = "Level"},
        {.Name = "AndBack", .WaitsFor = "OpenSettings", .OpensScreen = "Small", .ReturnsToPreviousScreen = true},
        {.Name = "ThereAndBack", .WaitsFor = "TapToPlay"},
    };
}

Player::Player(Host& host, std::filesystem::path pictures) : _host(host), _pictures(std::move(pictures)) {
    AGame::WhenService<WindowManager>().Then({this, &Player::ListenToWindows});
    AGame::WhenService<ScreenManager>().Then({this, &Player::ListenToScreens});
}
void Player::ListenToWindows(Ref<WindowManager> windows) {
    windows->WindowEventSignal().AddListener([this, wasMissionsWindow = false](WindowEventType type, WindowDetail* window) mutable {
        // The event "all windows are closed" comes without a window. It belongs to the window that was closed last.
        if (window) wasMissionsWindow = IsMissionsWindow(*window);
        const bool areStepsDone = _nextStep >= _steps.size();
        if (!areStepsDone && !wasMissionsWindow) ++_windowEventCounts[static_cast<int>(type)];
    });
}
void Player::ListenToScreens(Ref<ScreenManager> screens) {
    screens->OnScreenWillChangeSignal().AddListener([this] { _isFirstScreenRequested = true; });
    screens->OnScreenChangedSignal().AddListener([this](const std::string& name) { _openedScreens.push_back(name); });
}

void Player::Expect(const std::string& what, const std::string& actual, const std::string& expected) {
    if (actual == expected) return;
    std::printf("%s: '%s' instead of '%s'\n", what.c_str(), actual.c_str(), expected.c_str());
    ++_errorCount;
}

static std::string Join(const std::vector<std::string>& words) {
    std::string text;
    for (const std::string& word : words) text += word + " ";
    return text;
}
void Player::Expect(const std::string& what, const std::vector<std::string>& actual, const std::vector<std::string>& expected) {
    Expect(what, Join(actual), Join(expected));
}

void Player::PressBack() {
    _host.SetBackKeyDown(true);
    _host.SetBackKeyDown(false);
}

void Player::OpenScreen(const std::string& screen, bool returnsToPreviousScreen) {
    ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    if (returnsToPreviousScreen) {
        // Until this signal, the game does not accept another change of the screen.
        const std::string previousScreen = screens->CurrentScreenID();
        screens->OnScreenChangedSignal().AddOnce([screens, previousScreen](const std::string&) { screens->ChangeScreen(previousScreen); });
    }
    screens->ChangeScreen(screen);
}

static int CurrentLevelIndex() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }

// Returns whether the button or one of its parents has this name.
static bool IsPartOf(const std::string& name, const Button& button) {
    for (const Transform* transform = &button.GetTransform(); transform; transform = transform->Parent())
        if (transform->GetSceneObject().Name() == name) return true;
    return false;
}

void Player::ReportUntappedButtons() {
    std::vector<Button*> buttons;
    Scenes::FindAll(buttons);
    for (const Button* button : buttons) {
        const bool isInWindow = button->GetSceneObject().FindUpwards<BaseWindowController>();
        const bool isVisible = TapBot::ScreenPositionOf(button->GetSceneObject()).has_value();
        // "TapToPlay" is tapped after the steps, and the limited offer is not always there.
        const bool needsNoStep = button->Name() == "TapToPlay" || button->Name() == "LimitedOffer";
        if (isInWindow || !isVisible || needsNoStep) continue;

        const bool hasStep = std::ranges::any_of(_steps, [&](const Step& step) { return IsPartOf(step.Taps, *button); });
        if (hasStep) continue;
        std::printf("No step taps the button '%s': add one in tools/play/Player.cpp\n", button->Name().c_str());
        ++_errorCount;
    }
}

// Files are loaded on other threads, which need real time. While a slow window is open, the game also runs in real time, so that fewer
// frames are drawn.
bool Player::NeedsRealTime() const {
    const bool isLoading = _nextStep < 2;
    if (isLoading) return true;
    const WindowManager* windows = AGame::Service<WindowManager>();
    const bool isWindowOpen = windows && !windows->OpenedWindows().empty();
    return isWindowOpen && _nextStep < _steps.size() && _steps[_nextStep].IsSlow;
}

// Buttons slide in and windows grow, so a tap must wait until its target has the same position in two frames.
bool Player::HasStoppedMoving(const std::string& name) {
    const SceneObject* target = TapBot::Find(name);
    const std::optional<Vec2> position = target ? TapBot::ScreenPositionOf(*target) : std::nullopt;
    const bool hasStopped = position && position == _targetPosition;
    _targetPosition = position;
    return hasStopped;
}

bool Player::IsReadyFor(const Step& step) {
    if (!step.WaitsFor.empty() && !TapBot::Find(step.WaitsFor)) return false;
    const ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    const bool isLoadingStep = _nextStep <= 1;  // the first two steps show the loading screen and the change to the first screen
    if (!isLoadingStep && screens && screens->IsChanging()) return false;
    if (!step.Taps.empty() && !HasStoppedMoving(step.Taps)) return false;
    const WindowManager* windows = AGame::Service<WindowManager>();
    return !windows ||
           std::ranges::all_of(windows->OpenedWindows(), [](const auto& window) { return window->State() == WindowState::Opened; });
}

void Player::Perform(const Step& step) {
    if (!step.Taps.empty()) TapBot::Tap(step.Taps);
    if (step.TapsTwice) TapBot::Tap(step.Taps);
    if (!step.Language.empty()) Localization::SetLanguage(step.Language);
    if (step.PressesBack) PressBack();
    if (!step.OpensScreen.empty()) OpenScreen(step.OpensScreen, step.ReturnsToPreviousScreen);
    while (CurrentLevelIndex() < step.Level) AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
    if (step.ReportsUntappedButtons) ReportUntappedButtons();
}

// Returns whether the topmost window is the missions window and the step does not expect it.
bool Player::HasUnexpectedMissionsWindow(const Step& step) const {
    const WindowManager* windows = AGame::Service<WindowManager>();
    if (!windows || windows->OpenedWindows().empty()) return false;
    const bool isExpected = std::ranges::count(step.OpenWindows, MissionsWindowId) > 0;
    return !isExpected && IsMissionsWindow(*windows->OpenedWindows().back());
}

void Player::AfterFrame(double seconds) {
    // First handle consent questions, adverts, announcements and tutorials.
    const bool isConsentQuestionShown = Scenes::FindFirst<Orvik::Consent::ConsentController>();
    if (isConsentQuestionShown || Scenes::FindObject("CloseAdvert")) {
        TapBot::Tap(isConsentQuestionShown ? "Accept" : "CloseAdvert");
        return;
    }
    const bool isBugReportOpen = Scenes::FindObject("Submit");  // announcements below the bug report stay open
    if (!isBugReportOpen && TapBot::TryDismissPopupMessage()) return;
    if (Scenes::FindObject("TapAnywhere")) {
        ReadTutorial(seconds);
        return;
    }
    _textReadingStart = 0;

    if (seconds < _nextActionTime) {
        _shootingBot.AfterFrame();
        return;
    }
    if (_nextStep == _steps.size()) {
        PlayLevels(seconds);
        return;
    }
    const Step& step = _steps[_nextStep];
    if (!IsReadyFor(step)) return;

    const WindowManager* windows = AGame::Service<WindowManager>();
    if (HasUnexpectedMissionsWindow(step)) {
        TapBot::TapToLeaveWindow(*windows->OpenedWindows().back()->RootSceneObject());
        _nextActionTime = seconds + Pause;
        return;
    }

    SavePicture(seconds, step.Name);
    if (windows) {
        std::vector<std::string> openWindows;
        for (const auto& window : windows->OpenedWindows()) openWindows.push_back(window->WindowDefinition()->ID);
        Expect("Open windows", openWindows, step.OpenWindows);
    }
    Perform(step);
    _nextActionTime = seconds + Pause;
    ++_nextStep;
}

// Taps once per second while a tutorial is shown, and saves a picture of each text before the tap.
void Player::ReadTutorial(double seconds) {
    constexpr double ReadingTime = 1;
    if (_textReadingStart == 0) _textReadingStart = seconds;
    if (seconds < _textReadingStart + ReadingTime) return;
    SavePicture(seconds, "Lesson" + std::to_string(++_tutorialPictureCount));
    TapBot::Tap("TapAnywhere");
    _textReadingStart = seconds;
}

// Saves a picture and taps to start or continue a level. Between the calls, the ShootingBot fires at enemies.
void Player::PlayLevels(double seconds) {
    constexpr double PictureInterval = 2;
    SavePicture(seconds, "On");
    TapBot::TapToContinue();
    _nextActionTime = seconds + PictureInterval;
    ++_pictureCountAfterSteps;
}

bool Player::IsStuck(double seconds) const {
    constexpr double LongestWait = 60;
    return _nextStep < _steps.size() && seconds > _nextActionTime + LongestWait;
}
bool Player::IsDone() const { return _nextStep == _steps.size() && _shootingBot.ShotCount() > 0; }

void Player::SavePicture(double seconds, const std::string& name) {
    const std::vector<std::byte> png = CaptureScreenshotAsPng(720, 1280);
    const std::size_t pictureNumber = _nextStep + _pictureCountAfterSteps;
    Files::WriteText(_pictures / ("Play" + std::to_string(pictureNumber) + name + ".png"),
                     {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%5.2f s  %s\n", seconds, name.c_str());
}

bool Player::HasNoScreen() const {
    const ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    if (!_isFirstScreenRequested || !screens || screens->IsChanging()) return false;
    return screens->CurrentScreenID().empty();
}

static std::string JoinCounts(const std::array<int, 5>& counts) {
    std::string text;
    for (const int count : counts) text += std::to_string(count) + " ";
    return text;
}

std::string Player::ExpectedWindowEvents() const {
    int openedWindowCount = 0, allClosedCount = 0;
    std::size_t previousOpenCount = 0;
    for (const Step& step : _steps) {
        // ListenToWindows() does not count the events of the missions window, because the game can also open it by itself.
        const bool showsMissionsWindow = !step.OpenWindows.empty() && step.OpenWindows.front() == MissionsWindowId;
        if (showsMissionsWindow) continue;

        const std::size_t openCount = step.OpenWindows.size();
        if (openCount > previousOpenCount) openedWindowCount += static_cast<int>(openCount - previousOpenCount);
        if (openCount == 0 && previousOpenCount > 0) ++allClosedCount;
        previousOpenCount = openCount;
    }
    // Each opened window raises one event of each of the types "opening", "open", "closing" and "closed".
    return JoinCounts({openedWindowCount, openedWindowCount, openedWindowCount, openedWindowCount, allClosedCount});
}

int Player::PrintAndCountErrors() {
    if (HasNoScreen()) {
        std::printf("The first screen could not be loaded.\n");
        return 1;
    }
    if (_shootingBot.ShotCount() == 0) {
        std::printf("The player never fired at an enemy.\n");
        ++_errorCount;
    }
    for (std::size_t i = _nextStep; i < _steps.size(); ++i) {
        std::printf("Step not reached: %s\n", _steps[i].Name.c_str());
        ++_errorCount;
    }
    Expect("Screens that opened", _openedScreens, {"Level", "Outfits", "Weapons", "Colors", "Level", "Small", "Level", "Small", "Level"});
    Expect("Windows opening, open, closing, closed, all closed", JoinCounts(_windowEventCounts), ExpectedWindowEvents());
    return _errorCount;
}
