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
#include "tests/support/Photograph.h"
#include "tests/support/Thumb.h"

using namespace Engine;
using namespace Orvik::View::Window;
using Orvik::Core::AGame;
using Orvik::View::Screen::ScreenManager;

namespace {
// New missions show themselves when a level is ready, as often as they like.
constexpr const char* Missions = "Quests";
bool AreMissions(const WindowDetail& window) { return window.WindowDefinition()->ID == Missions; }
}  // namespace

std::vector<Player::Step> Player::Steps() {
    return {
        {.Says = "Loading", .WaitsFor = "LoadingScreen"},
        {.Says = "Change", .WaitsFor = "OpenSettings"},
        {.Says = "Level", .Taps = "OpenSettings", .IsHasty = true},
        {.Says = "Settings", .Windows = "Settings ", .Taps = "FrameRateSwitch"},
        {.Says = "Switched", .Windows = "Settings ", .Taps = "QuitGame", .IsHasty = true},
        {.Says = "Confirmation", .Windows = "Settings Confirmation ", .PressesBack = true},
        {.Says = "Back", .Windows = "Settings ", .Taps = "ReportBug"},
        {.Says = "Report", .WaitsFor = "Submit", .Taps = "Cancel"},
        {.Says = "FewButtons", .WaitsFor = "TapToPlay", .Level = 5},
        {.Says = "AllButtons", .Taps = "OpenBundles", .IsHasty = true},
        {.Says = "Bundles", .Windows = "Bundles ", .PressesBack = true},
        {.Says = "NoBundles", .WaitsFor = "OpenComics/Button", .Taps = "OpenComics", .IsHasty = true},
        {.Says = "Comics", .Windows = "Comics ", .PressesBack = true, .IsSlow = true},
        {.Says = "NoComics", .WaitsFor = "OpenQuests/Button", .Taps = "OpenQuests", .IsHasty = true, .IsSlow = true},
        {.Says = "Missions", .Windows = "Quests ", .PressesBack = true},
        {.Says = "NoMissions", .Taps = "Touch", .IsHasty = true},  // the coins
        {.Says = "Shop", .Windows = "CurrencyShop ", .PressesBack = true},
        {.Says = "NoShop", .Taps = "OpenCollection"},
        {.Says = "Outfits", .WaitsFor = "ToWeapons", .Taps = "ToWeapons"},
        {.Says = "Weapons", .WaitsFor = "WeaponGallery", .Taps = "ToColors"},
        {.Says = "Colours", .WaitsFor = "ColorEditor", .Taps = "Done"},
        {.Says = "Tapped", .WaitsFor = "TapToPlay", .Taps = "OpenSettings", .Speaks = "de", .HasTappedAll = true},
        {.Says = "German", .Windows = "Settings ", .Taps = "QuitGame"},
        {.Says = "GermanConfirmation", .Windows = "Settings Confirmation ", .Taps = "LeftButton", .IsHasty = true},
        {.Says = "GermanBack", .Windows = "Settings ", .Speaks = "en", .PressesBack = true},
        {.Says = "AllClosed", .Opens = "Small"},
        {.Says = "OtherScreen", .WaitsFor = "Somebody", .Opens = "Level"},
        {.Says = "AndBack", .WaitsFor = "OpenSettings", .Opens = "Small", .Returns = true},
        {.Says = "ThereAndBack", .WaitsFor = "TapToPlay"},
    };
}

Player::Player(Host& host, std::filesystem::path pictures) : _host(host), _pictures(std::move(pictures)) {
    AGame::WhenService<WindowManager>().Then({this, &Player::ListenToWindows});
    AGame::WhenService<ScreenManager>().Then({this, &Player::ListenToScreens});
}
void Player::ListenToWindows(Ref<WindowManager> windows) {
    windows->WindowEventSignal().AddListener([this, isExpected = true](WindowEventType type, WindowDetail* window) mutable {
        if (window) isExpected = !AreMissions(*window);  // that all are closed is said of the last one
        if (_next < _steps.size() && isExpected) ++_windowEvents[static_cast<int>(type)];
    });
}
void Player::ListenToScreens(Ref<ScreenManager> screens) {
    screens->OnScreenWillChangeSignal().AddListener([this] { _hasAskedForScreen = true; });
    screens->OnScreenChangedSignal().AddListener([this](const std::string& name) { _screens += name + " "; });
}

void Player::Expect(const std::string& what, const std::string& is, const std::string& expected) {
    if (is == expected) return;
    std::printf("%s: '%s' and not '%s'\n", what.c_str(), is.c_str(), expected.c_str());
    ++_faults;
}

void Player::PressBack() {
    _host.SetBackKey(true);
    _host.SetBackKey(false);
}

// Returning: from the first moment at which another change may begin, while the old screen still unloads.
void Player::Open(const std::string& screen, bool returns) {
    ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    const std::string before = screens->CurrentScreenID();
    if (returns) screens->OnScreenChangedSignal().AddOnce([screens, before](const std::string&) { screens->ChangeScreen(before); });
    screens->ChangeScreen(screen);
}

static int Level() { return Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex(); }

void Player::FindUntapped() {
    std::vector<Button*> buttons;
    Scenes::FindAll(buttons);
    for (const Button* button : buttons) {
        if (button->GetSceneObject().GetAbove<BaseWindowController>() || !Thumb::PlaceOf(button->GetSceneObject())) continue;
        const auto isTapped = [&](const Step& step) {  // by its own name or that of what it belongs to
            for (const Transform* each = &button->GetTransform(); each; each = each->Parent())
                if (each->GetSceneObject().Name() == step.Taps) return true;
            return button->Name() == "TapToPlay" || button->Name() == "LimitedOffer";  // the latter comes and goes
        };
        if (std::ranges::any_of(_steps, isTapped)) continue;
        std::printf("Nobody tapped '%s': give it a step in tools/play/Player.cpp\n", button->Name().c_str());
        ++_faults;
    }
}

// What is loaded needs its time, and a window that takes long to draw gets few frames.
bool Player::KeepsRealTime() const {
    const WindowManager* windows = AGame::Service<WindowManager>();
    return _next < 2 || (_next < _steps.size() && _steps[_next].IsSlow && windows && !windows->OpenedWindows().empty());
}

// Buttons slide in, and windows grow.
bool Player::IsAtRest(const std::string& name) {
    const SceneObject* target = Thumb::Find(name);
    const std::optional<Vec2> place = target ? Thumb::PlaceOf(*target) : std::nullopt;
    return std::exchange(_target, place) == place && place;
}

void Player::AfterFrame(double seconds) {
    const bool isFirstStart = Scenes::FindFirst<Orvik::Consent::ConsentController>();
    if (isFirstStart || Scenes::FindObject("CloseAdvert")) {
        Thumb::Tap(isFirstStart ? "Accept" : "CloseAdvert");
        return;
    }
    if (!Scenes::FindObject("Submit") && Thumb::TapNews()) return;  // news wait below the bug report
    if (Scenes::FindObject("TapAnywhere")) return Learn(seconds);
    _reading = 0;
    if (seconds < _notBefore) return _marksman.AfterFrame();
    if (_next == _steps.size()) return PlayOn(seconds);
    const Step& step = _steps[_next];
    if (!step.WaitsFor.empty() && !Thumb::Find(step.WaitsFor)) return;
    const ScreenManager* screens = Kelmar::KelmarGame::ScreenMgr();
    if (_next > 1 && screens && screens->IsChanging()) return;
    if (!step.Taps.empty() && !IsAtRest(step.Taps)) return;
    const WindowManager* windows = AGame::Service<WindowManager>();
    const auto isMoving = [](const auto& window) { return window->State() != WindowState::Opened; };
    if (windows && std::ranges::any_of(windows->OpenedWindows(), isMoving)) return;  // on a slow machine it takes its time
    if (windows && !windows->OpenedWindows().empty() && AreMissions(*windows->OpenedWindows().back()) &&
        step.Windows.find(Missions) == std::string::npos) {
        Thumb::Leave(*windows->OpenedWindows().back()->RootSceneObject());
        _notBefore = seconds + Pause;
        return;
    }
    KeepPicture(seconds, step.Says);
    if (windows) {
        std::string opened;
        for (const auto& window : windows->OpenedWindows()) opened += window->WindowDefinition()->ID + " ";
        Expect("Open windows", opened, step.Windows);
    }
    for (int taps = step.Taps.empty() ? 0 : step.IsHasty ? 2 : 1; taps > 0; --taps) Thumb::Tap(step.Taps);
    if (!step.Speaks.empty()) Localization::SetLanguage(step.Speaks);
    if (step.PressesBack) PressBack();
    if (!step.Opens.empty()) Open(step.Opens, step.Returns);
    while (Level() < step.Level) AGame::NeededService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
    if (step.HasTappedAll) FindUntapped();
    _notBefore = seconds + Pause;
    ++_next;
}

// He reads what a lesson says before he taps; where it only wants him to watch, his tap does nothing.
void Player::Learn(double seconds) {
    constexpr double ReadingTime = 1;
    if (_reading == 0) _reading = seconds;
    if (seconds < _reading + ReadingTime) return;
    KeepPicture(seconds, "Lesson" + std::to_string(++_lessons));
    Thumb::Tap("TapAnywhere");
    _reading = seconds;
}

// From level to level, as long as there is time.
void Player::PlayOn(double seconds) {
    constexpr double PictureEvery = 2;
    KeepPicture(seconds, "On");
    Thumb::TapOnwards();
    _notBefore = seconds + PictureEvery;
    ++_played;
}
bool Player::IsStuck(double seconds) const {
    constexpr double Patience = 60;
    return _next < _steps.size() && seconds > _notBefore + Patience;
}
bool Player::IsDone() const { return _next == _steps.size() && _marksman.Hits() > 0; }

void Player::KeepPicture(double seconds, const std::string& name) {
    const std::vector<std::byte> png = Photograph(720, 1280);
    Files::WriteText(_pictures / ("Play" + std::to_string(_next + _played) + name + ".png"),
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
    if (_marksman.Hits() == 0) std::printf("Nobody was hit.\n"), ++_faults;
    for (std::size_t i = _next; i < _steps.size(); ++i, ++_faults) std::printf("Never reached: %s\n", _steps[i].Says.c_str());
    Expect("Screens that opened", _screens, "Level Outfits Weapons Colors Level Small Level Small Level ");
    std::string events;
    for (const int count : _windowEvents) events += std::to_string(count) + " ";
    Expect("Windows opening, open, closing, closed, all closed", events, ExpectedWindowEvents());
    return _faults;
}
