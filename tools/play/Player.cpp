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
// The window with the missions opens by itself when a level is ready, so it may appear at any step.
constexpr const char* Missions = "Quests";
bool IsMissionsWindow(const WindowDetail& window) { return window.WindowDefinition()->ID == Missions; }
}  // namespace

std::vector<Player::Step> Player::Steps() {
    return {
        {.Name = "Loading", .WaitsFor = "LoadingScreen"},
        {.Name = "Change", .WaitsFor = "OpenSettings"},
        {.Name = "Level", .Taps = "OpenSettings", .TapsTwice = true},
        {.Name = "Settings", .Windows = "Settings ", .Taps = "FrameRateSwitch"},
        {.Name = "Switched", .Windows = "Settings ", .Taps = "QuitGame", .TapsTwice = true},
        {.Name = "Confirmation", .Windows = "Settings Confirmation ", .PressesBack = true},
        {.Name = "Back", .Windows = "Settings ", .Taps = "ReportBug"},
        {.Name = "Report", .WaitsFor = "Submit", .Taps = "Cancel"},
        {.Name = "FewButtons", .WaitsFor = "TapToPlay", .Level = 5},
        {.Name = "AllButtons", .Taps = "OpenBundles", .TapsTwice = true},
        {.Name = "Bundles", .Windows = "Bundles ", .PressesBack = true},
        {.Name = "NoBundles", .WaitsFor = "OpenComics/Button", .Taps = "OpenComics", .TapsTwice = true},
        {.Name = "Comics", .Windows = "Comics ", .PressesBack = true, .IsSlow = true},
        {.Name = "NoComics", .WaitsFor = "OpenQuests/Button", .Taps = "OpenQuests", .TapsTwice = true, .IsSlow = true},
        {.Name = "Missions", .Windows = "Quests ", .PressesBack = true},
        {.Name = "NoMissions", .Taps = "Touch", .TapsTwice = true},  // the coin counter, which opens the shop
        {.Name = "Shop", .Windows = "CurrencyShop ", .PressesBack = true},
        {.Name = "NoShop", .Taps = "OpenCollection"},
        {.Name = "Outfits", .WaitsFor = "ToWeapons", .Taps = "ToWeapons"},
        {.Name = "Weapons", .WaitsFor = "WeaponGallery", .Taps = "ToColors"},
        {.Name = "Colours", .WaitsFor = "ColorEditor", .Taps = "Done"},
        {.Name = "Tapped", .WaitsFor = "TapToPlay", .Taps = "OpenSettings", .Language = "de", .ReportsUntappedButtons = true},
        {.Name = "German", .Windows = "Settings ", .Taps = "QuitGame"},
        {.Name = "GermanConfirmation", .Windows = "Settings Confirmation ", .Taps = "LeftButton", .TapsTwice = true},
        {.Name = "GermanBack", .Windows = "Settings ", .Language = "en", .PressesBack = true},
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
    windows->WindowEventSignal().AddListener([this, isExpected = true](WindowEventType type, WindowDetail* window) mutable {
        // The event for "all windows are closed" has no window. It is expected if the last window was.
        if (window) isExpected = !IsMissionsWindow(*window);
        if (_nextStep < _steps.size() && isExpected) ++_windowEvents[static_cast<int>(type)];
    });
}
void Player::ListenToScreens(Ref<ScreenManager> screens) {
    screens->OnScreenWillChangeSignal().AddListener([this] { _hasAskedForScreen = true; });
    screens->OnScreenChangedSignal().AddListener([this](const std::string& name) { _openedScreens += name + " "; });
}

void Player::Expect(const std::string& what, const std::string& actual, const std::string& expected) {
    if (actual == expected) return;
    std::printf("%s: '%s' instead of '%s'\n", what.c_str(), actual.c_str(), expected.c_str());
    ++_errors;
}

void Player::PressBack() {
    _host.SetBackKeyDown(true);
    _host.SetBackKeyDown(false);
}

// Returns to the old screen as early as the game allows another change, which is while the old screen is still unloading.
void Player::OpenScreen(const std::string& screen, bool returns) {
    ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    const std::string before = screens->CurrentScreenID();
    if (returns) screens->OnScreenChangedSignal().AddOnce([screens, before](const std::string&) { screens->ChangeScreen(before); });
    screens->ChangeScreen(screen);
}

static int Level() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }

void Player::ReportUntappedButtons() {
    std::vector<Button*> buttons;
    Scenes::FindAll(buttons);
    for (const Button* button : buttons) {
        if (button->GetSceneObject().FindUpwards<BaseWindowController>() || !TapBot::ScreenPositionOf(button->GetSceneObject())) continue;
        const auto isTapped = [&](const Step& step) {  // a step can name the button or one of its parents
            for (const Transform* transform = &button->GetTransform(); transform; transform = transform->Parent())
                if (transform->GetSceneObject().Name() == step.Taps) return true;
            return button->Name() == "TapToPlay" || button->Name() == "LimitedOffer";  // the offer is not always there
        };
        if (std::ranges::any_of(_steps, isTapped)) continue;
        std::printf("No step taps the button '%s': add one in tools/play/Player.cpp\n", button->Name().c_str());
        ++_errors;
    }
}

// Loading needs real time, because it happens on other threads. A window that takes long to draw gets fewer frames that way.
bool Player::KeepsRealTime() const {
    const WindowManager* windows = AGame::Service<WindowManager>();
    return _nextStep < 2 || (_nextStep < _steps.size() && _steps[_nextStep].IsSlow && windows && !windows->OpenedWindows().empty());
}

// Buttons slide in and windows grow, so a tap must wait until they stand still.
bool Player::IsAtRest(const std::string& name) {
    const SceneObject* target = TapBot::Find(name);
    const std::optional<Vec2> position = target ? TapBot::ScreenPositionOf(*target) : std::nullopt;
    const bool isAtRest = position && position == _targetPosition;
    _targetPosition = position;
    return isAtRest;
}

bool Player::IsReadyFor(const Step& step) {
    if (!step.WaitsFor.empty() && !TapBot::Find(step.WaitsFor)) return false;
    const ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    if (_nextStep > 1 && screens && screens->IsChanging()) return false;
    if (!step.Taps.empty() && !IsAtRest(step.Taps)) return false;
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
    while (Level() < step.Level) AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
    if (step.ReportsUntappedButtons) ReportUntappedButtons();
}

void Player::AfterFrame(double seconds) {
    const bool isFirstStart = Scenes::FindFirst<Orvik::Consent::ConsentController>();
    if (isFirstStart || Scenes::FindObject("CloseAdvert")) {
        TapBot::Tap(isFirstStart ? "Accept" : "CloseAdvert");
        return;
    }
    if (!Scenes::FindObject("Submit") && TapBot::TryDismissPopupMessage()) return;  // news stay open below the bug report sheet
    if (Scenes::FindObject("TapAnywhere")) return ReadTutorial(seconds);
    _readingSince = 0;
    if (seconds < _nextActionAt) return _shootingBot.AfterFrame();
    if (_nextStep == _steps.size()) return PlayLevels(seconds);
    const Step& step = _steps[_nextStep];
    if (!IsReadyFor(step)) return;

    const WindowManager* windows = AGame::Service<WindowManager>();
    if (windows && !windows->OpenedWindows().empty() && IsMissionsWindow(*windows->OpenedWindows().back()) &&
        step.Windows.find(Missions) == std::string::npos) {
        TapBot::TapCloseButton(*windows->OpenedWindows().back()->RootSceneObject());
        _nextActionAt = seconds + Pause;
        return;
    }

    SavePicture(seconds, step.Name);
    if (windows) {
        std::string opened;
        for (const auto& window : windows->OpenedWindows()) opened += window->WindowDefinition()->ID + " ";
        Expect("Open windows", opened, step.Windows);
    }
    Perform(step);
    _nextActionAt = seconds + Pause;
    ++_nextStep;
}

// Shows each text of a tutorial for a second before he taps. The tap has no effect while the tutorial only wants him to watch.
void Player::ReadTutorial(double seconds) {
    constexpr double ReadingTime = 1;
    if (_readingSince == 0) _readingSince = seconds;
    if (seconds < _readingSince + ReadingTime) return;
    SavePicture(seconds, "Lesson" + std::to_string(++_tutorialPictures));
    TapBot::Tap("TapAnywhere");
    _readingSince = seconds;
}

// Plays one level after the other until the time is up.
void Player::PlayLevels(double seconds) {
    constexpr double PictureInterval = 2;
    SavePicture(seconds, "On");
    TapBot::TapToContinue();
    _nextActionAt = seconds + PictureInterval;
    ++_picturesAfterSteps;
}
bool Player::IsStuck(double seconds) const {
    constexpr double Patience = 60;
    return _nextStep < _steps.size() && seconds > _nextActionAt + Patience;
}
bool Player::IsDone() const { return _nextStep == _steps.size() && _shootingBot.ShotCount() > 0; }

void Player::SavePicture(double seconds, const std::string& name) {
    const std::vector<std::byte> png = CaptureScreenshotAsPng(720, 1280);
    Files::WriteText(_pictures / ("Play" + std::to_string(_nextStep + _picturesAfterSteps) + name + ".png"),
                     {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%5.2f s  %s\n", seconds, name.c_str());
}

bool Player::HasNoScreen() const {
    const ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    return _hasAskedForScreen && screens && !screens->IsChanging() && screens->CurrentScreenID().empty();
}

std::string Player::ExpectedWindowEvents() const {
    int opened = 0, allClosed = 0;
    std::string before;
    for (const Step& step : _steps) {
        if (step.Windows.starts_with(Missions)) continue;
        opened += static_cast<int>(std::max<std::ptrdiff_t>(std::ranges::count(step.Windows, ' ') - std::ranges::count(before, ' '), 0));
        allClosed += !before.empty() && step.Windows.empty();
        before = step.Windows;
    }
    std::string events;
    for (const int count : {opened, opened, opened, opened, allClosed}) events += std::to_string(count) + " ";
    return events;
}

int Player::Finish() {
    if (HasNoScreen()) {
        std::printf("The first screen could not be loaded.\n");
        return 1;
    }
    if (_shootingBot.ShotCount() == 0) {
        std::printf("No shot hit an enemy.\n");
        ++_errors;
    }
    for (std::size_t i = _nextStep; i < _steps.size(); ++i) {
        std::printf("Step not reached: %s\n", _steps[i].Name.c_str());
        ++_errors;
    }
    Expect("Screens that opened", _openedScreens, "Level Outfits Weapons Colors Level Small Level Small Level ");
    std::string events;
    for (const int count : _windowEvents) events += std::to_string(count) + " ";
    Expect("Windows opening, open, closing, closed, all closed", events, ExpectedWindowEvents());
    return _errors;
}
