#include "tests/play/Player.h"

#include <cstdio>

#include "engine/platform/Files.h"
#include "engine/platform/Host.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Localization.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "tests/support/Photograph.h"

using namespace Engine;
using Orvik::View::Screen::ScreenManager;

std::vector<Player::Step> Player::Steps() {
    return {
        {.Says = "Loading", .WaitsFor = "LoadingScreen", .Pause = 0},
        {.Says = "Change", .WaitsFor = "OpenSettings", .Pause = 0.7},
        {.Says = "Level", .Taps = "OpenSettings"},
        {.Says = "Settings", .WaitsFor = "FrameRateSwitch", .Taps = "FrameRateSwitch"},
        {.Says = "Switched", .Taps = "QuitGame"},
        {.Says = "Confirmation", .WaitsFor = "ConfirmationWindow(Clone)", .PressesBack = true},
        {.Says = "Back", .Speaks = "de"},
        {.Says = "German", .Taps = "CloseSettings", .Speaks = "en"},
        {.Says = "Closed", .Opens = "Small"},
        {.Says = "OtherScreen", .WaitsFor = "Somebody", .Opens = "Level"},
        {.Says = "AndBack", .Opens = "Small", .Returns = true},
        {.Says = "ThereAndBack", .WaitsFor = "OpenSettings"},
    };
}

Player::Player(Host& host, std::filesystem::path pictures) : _host(host), _pictures(std::move(pictures)) {}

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

void Player::AfterFrame(double seconds) {
    if (_next == _steps.size() || seconds < _notBefore) return;
    const Step& step = _steps[_next];
    if (!step.WaitsFor.empty() && !Scenes::FindObject(step.WaitsFor)) return;
    const std::vector<std::byte> png = Photograph(720, 1280);
    Files::WriteText(_pictures / ("Play" + std::to_string(_next) + step.Says + ".png"),
                     {reinterpret_cast<const char*>(png.data()), png.size()});
    std::printf("%5.2f s  %s\n", seconds, step.Says.c_str());
    if (!step.Taps.empty()) Tap(step.Taps);
    if (!step.Speaks.empty()) Localization::SetLanguage(step.Speaks);
    if (step.PressesBack) PressBack();
    if (!step.Opens.empty()) Open(step.Opens, step.Returns);
    _notBefore = seconds + step.Pause;
    ++_next;
}

void Player::Tap(const std::string& name) {
    const SceneObject* target = Scenes::FindObject(name);
    const RectTransform* rectangle = target ? RectTransform::From(&target->GetTransform()) : nullptr;
    const Canvas* canvas = target ? target->GetAbove<Canvas>() : nullptr;
    if (!rectangle || !canvas) return;
    const Rect local = rectangle->LocalRect();
    const Vec3 centre = rectangle->PointToWorld({local.x + local.width / 2, local.y + local.height / 2, 0});
    const Vec2 place = Vec2(const_cast<Canvas*>(canvas)->Root().WorldCamera()->WorldToScreen(centre));
    Pointer::Press(place, PointerButton::Primary);
    Pointer::Release(place, PointerButton::Primary);
}

int Player::Finish() const {
    for (std::size_t i = _next; i < _steps.size(); ++i) std::printf("Never reached: %s\n", _steps[i].Says.c_str());
    return static_cast<int>(_steps.size() - _next);
}
