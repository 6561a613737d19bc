#include "tests/support/TapBot.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/HitTest.h"
#include "engine/ui/Pointer.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowButtons.h"
#include "framework/view/window/WindowManager.h"
#include "game/meta/kit/messages/PopupMessage.h"
#include "services/ads/LocalAdverts.h"
#include "services/consent/ConsentController.h"

using namespace Engine;
using namespace Orvik::View::Window;

void TapBot::TapAt(Vec2 place) {
    Pointer::Press(place, PointerButton::Primary);
    Pointer::Release(place, PointerButton::Primary);
}
std::optional<Vec2> TapBot::ScreenPositionOf(const SceneObject& target) {
    const RectTransform* rectangle = RectTransform::From(&target.GetTransform());
    const Canvas* canvas = target.FindUpwards<Canvas>();
    if (!rectangle || !canvas) return {};
    const Rect local = rectangle->LocalRect();
    const Vec3 centre = rectangle->PointToWorld({local.x + local.width / 2, local.y + local.height / 2, 0});
    const Vec2 place(const_cast<Canvas*>(canvas)->Root().WorldCamera()->WorldToScreen(centre));
    const Rect screen{0, 0, static_cast<float>(Screen().Width), static_cast<float>(Screen().Height)};
    return screen.Contains(place) ? std::optional(place) : std::nullopt;
}
bool TapBot::Tap(const SceneObject& target) {
    const std::optional<Vec2> place = ScreenPositionOf(target);
    if (place) TapAt(*place);
    return place.has_value();
}
bool TapBot::Tap(std::string_view name) {
    const SceneObject* target = Find(name);
    return target && Tap(*target);
}

static bool IsWithinReach(const SceneObject& target) {
    const std::optional<Vec2> place = TapBot::ScreenPositionOf(target);
    std::vector<GraphicHit> hits;
    if (place) HitTestAllCanvases(*place, hits);
    if (hits.empty()) return false;
    const Transform& hit = hits.front().Graphic->GetTransform();
    return &hit == &target.GetTransform() || hit.IsDescendantOf(target.GetTransform());
}

const SceneObject* TapBot::Find(std::string_view name) {
    const std::size_t slash = name.find('/');
    std::vector<Transform*> all;
    Scenes::FindAll(all);
    const SceneObject* first = nullptr;
    for (const Transform* each : all) {
        const SceneObject* found = &each->GetSceneObject();
        if (found->Name() != name.substr(0, slash)) continue;
        if (slash != name.npos) found = FindInTree(*found, name.substr(slash + 1));
        if (found && IsWithinReach(*found)) return found;
        if (!first) first = found;
    }
    return first;
}

const SceneObject* TapBot::FindInTree(const SceneObject& top, std::string_view name) {
    std::vector<Transform*> parts;
    top.GetAllInTree(parts);
    const auto found = std::ranges::find_if(parts, [&](const Transform* each) { return each->GetSceneObject().Name() == name; });
    return found == parts.end() ? nullptr : &(*found)->GetSceneObject();
}
void TapBot::TapCloseButton(const SceneObject& window) {
    for (const char* way : {"NoThanks", "Decline", "CloseComics", "Next", "Restart", "CloseRating"})
        if (const SceneObject* button = FindInTree(window, way)) {
            Tap(*button);
            return;
        }
    std::vector<Util::CloseWindowButton*> ways;
    window.GetAllInTree(ways);
    if (!ways.empty())
        Tap(ways.front()->GetSceneObject());
    else if (const SceneObject* price = FindInTree(window, "Price"))
        Tap(*price);
}

void TapBot::AfterFrame(double seconds) {
    constexpr double TapsEvery = 1.5;
    _shootingBot.AfterFrame();
    if (seconds < _nextTapTime) return;
    _nextTapTime = seconds + TapsEvery;
    TapToContinue();
}
bool TapBot::TryDismissPopupMessage() {
    std::vector<Kelmar::UI::PopupMessageController*> news;  // most wait for their turn, or have had it
    Scenes::FindAll(news);
    return std::ranges::any_of(news, [](const auto* each) {
        const SceneObject* background = FindInTree(each->GetSceneObject(), "Background");
        return background && background->Get<CanvasGroup>()->BlocksRaycasts() && Tap(*background);
    });
}
bool TapBot::TryDismissTopmost() {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) return Tap("Accept"), true;            // at the first start
    if (Scenes::FindFirst<Orvik::Adverts::LocalAds::LocalAdCover>()) return Tap("CloseAdvert"), true;  // when its time is over
    if (Tap("TapAnywhere") || Tap("BuyPrompt/Close") || Tap("LeavePrompt/Leave")) return true;
    const auto* windows = Orvik::Core::AGame::Service<WindowManager>();
    if (!windows || windows->OpenedWindows().empty()) {  // news wait below them
        if (TryDismissPopupMessage()) return true;
        const SceneObject* editor = Scenes::FindObject("ColorEditor");
        return editor ? Tap(*FindInTree(*editor, "Done")) : Tap("ToLevel");
    }
    const WindowDetail& top = *windows->OpenedWindows().back();
    if (top.State() == WindowState::Opened) TapCloseButton(*top.RootSceneObject());  // a second tap would fall through to what lies below
    return true;
}
void TapBot::TapRandomly(RandomGenerator& random) {
    std::vector<Button*> buttons;
    Scenes::FindAll(buttons);
    for (int taps = random.Range(1, 4); taps > 0; --taps)
        if (random.Range(0, 3) == 0 || buttons.empty())
            TapAt({random.Range(0.0f, 1.0f) * Screen().Width, random.Range(0.0f, 1.0f) * Screen().Height});
        else
            Tap(buttons[random.Range(0, static_cast<int>(buttons.size()))]->GetSceneObject());
}
void TapBot::TapToContinue() {
    if (!TryDismissTopmost()) Tap("TapToPlay");
}
