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

void TapBot::TapAt(Vec2 position) {
    Pointer::Press(position, PointerButton::Primary);
    Pointer::Release(position, PointerButton::Primary);
}

std::optional<Vec2> TapBot::ScreenPositionOf(const SceneObject& target) {
    const RectTransform* rectangle = RectTransform::From(&target.GetTransform());
    const Canvas* canvas = target.FindUpwards<Canvas>();
    if (!rectangle || !canvas) return {};
    const Rect localRect = rectangle->LocalRect();
    const Vec3 center = rectangle->PointToWorld({localRect.x + localRect.width / 2, localRect.y + localRect.height / 2, 0});
    const Vec2 position(const_cast<Canvas*>(canvas)->Root().WorldCamera()->WorldToScreen(center));
    const Rect screen{0, 0, static_cast<float>(Screen().Width), static_cast<float>(Screen().Height)};
    return screen.Contains(position) ? std::optional(position) : std::nullopt;
}

bool TapBot::Tap(const SceneObject& target) {
    const std::optional<Vec2> position = ScreenPositionOf(target);
    if (position) TapAt(*position);
    return position.has_value();
}

bool TapBot::Tap(std::string_view name) {
    const SceneObject* target = Find(name);
    return target && Tap(*target);
}

// Returns whether a tap on the center of the object hits the object or one of its descendants, and not something that covers them.
static bool CanBeTapped(const SceneObject& target) {
    const std::optional<Vec2> position = TapBot::ScreenPositionOf(target);
    if (!position) return false;
    std::vector<GraphicHit> hits;
    HitTestAllCanvases(*position, hits);
    if (hits.empty()) return false;
    const Transform& topmost = hits.front().Graphic->GetTransform();
    return &topmost == &target.GetTransform() || topmost.IsDescendantOf(target.GetTransform());
}

const SceneObject* TapBot::Find(std::string_view name) {
    const std::size_t slashPosition = name.find('/');
    const bool hasAncestorName = slashPosition != name.npos;
    const std::string_view rootName = name.substr(0, slashPosition);
    std::vector<Transform*> transforms;
    Scenes::FindAll(transforms);

    const SceneObject* firstMatch = nullptr;
    for (const Transform* transform : transforms) {
        const SceneObject& candidate = transform->GetSceneObject();
        if (candidate.Name() != rootName) continue;
        const SceneObject* match = hasAncestorName ? FindInTree(candidate, name.substr(slashPosition + 1)) : &candidate;
        if (match && CanBeTapped(*match)) return match;
        if (!firstMatch) firstMatch = match;
    }
    return firstMatch;
}

const SceneObject* TapBot::FindInTree(const SceneObject& root, std::string_view name) {
    std::vector<Transform*> transforms;
    root.GetAllInTree(transforms);
    for (const Transform* transform : transforms)
        if (transform->GetSceneObject().Name() == name) return &transform->GetSceneObject();
    return nullptr;
}

// Returns a button that closes the window, or else the first buy button in the window. Returns null if the window has neither.
static const SceneObject* FindLeaveButton(const SceneObject& window) {
    for (const char* buttonName : {"NoThanks", "Decline", "CloseComics", "Next", "Restart", "CloseRating"})
        if (const SceneObject* button = TapBot::FindInTree(window, buttonName)) return button;

    std::vector<Util::CloseWindowButton*> closeButtons;
    window.GetAllInTree(closeButtons);
    if (!closeButtons.empty()) return &closeButtons.front()->GetSceneObject();
    return TapBot::FindInTree(window, "Price");
}

void TapBot::TapToLeaveWindow(const SceneObject& window) {
    if (const SceneObject* button = FindLeaveButton(window)) Tap(*button);
}

void TapBot::AfterFrame(double seconds) {
    constexpr double TapInterval = 1.5;
    _shootingBot.AfterFrame();
    if (seconds < _nextTapTime) return;
    _nextTapTime = seconds + TapInterval;
    TapToContinue();
}

bool TapBot::TryDismissPopupMessage() {
    std::vector<Kelmar::UI::PopupMessageController*> messages;
    Scenes::FindAll(messages);
    for (const auto* message : messages) {
        const SceneObject* background = FindInTree(message->GetSceneObject(), "Background");
        const bool isShown = background && background->Get<CanvasGroup>()->BlocksRaycasts();  // other messages are queued or disappearing
        if (isShown && Tap(*background)) return true;
    }
    return false;
}

// Dismisses a consent question, an advert or another overlay that covers even the windows.
static bool TryDismissOverlay() {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) {
        TapBot::Tap("Accept");
        return true;
    }
    if (Scenes::FindFirst<Orvik::Adverts::LocalAds::LocalAdCover>()) {
        TapBot::Tap("CloseAdvert");  // has no effect before the advert's countdown ends
        return true;
    }
    for (const char* overlayButton : {"TapAnywhere", "BuyPrompt/Close", "LeavePrompt/Leave"})
        if (TapBot::Tap(overlayButton)) return true;
    return false;
}

// Returns whether a window is open. While a window opens or closes, does not tap, because the tap could hit something below the window.
static bool TryLeaveTopmostWindow() {
    const auto* windows = Orvik::Core::AGame::Service<WindowManager>();
    if (!windows || windows->OpenedWindows().empty()) return false;
    const WindowDetail& topmost = *windows->OpenedWindows().back();
    if (topmost.State() == WindowState::Opened) TapBot::TapToLeaveWindow(*topmost.RootSceneObject());
    return true;
}

// Leaves the colour editor if it is open, or else the collection of outfits and weapons.
static bool TryLeaveCollection() {
    const SceneObject* colorEditor = Scenes::FindObject("ColorEditor");
    if (!colorEditor) return TapBot::Tap("ToLevel");
    const SceneObject* doneButton = TapBot::FindInTree(*colorEditor, "Done");
    return TapBot::Tap(*doneButton);
}

bool TapBot::TryDismissTopmost() {
    return TryDismissOverlay() || TryLeaveTopmostWindow() || TryDismissPopupMessage() || TryLeaveCollection();
}

static Vec2 RandomScreenPosition(RandomGenerator& random) {
    const float x = random.Range(0.0f, 1.0f) * Screen().Width;
    const float y = random.Range(0.0f, 1.0f) * Screen().Height;
    return {x, y};
}

void TapBot::TapRandomly(RandomGenerator& random) {
    std::vector<Button*> buttons;
    Scenes::FindAll(buttons);
    const int tapCount = random.Range(1, 4);
    for (int i = 0; i < tapCount; ++i) {
        const bool tapsAnywhere = random.Range(0, 3) == 0 || buttons.empty();
        if (tapsAnywhere) {
            TapAt(RandomScreenPosition(random));
        } else {
            const int buttonIndex = random.Range(0, static_cast<int>(buttons.size()));
            Tap(buttons[buttonIndex]->GetSceneObject());
        }
    }
}

void TapBot::TapToContinue() {
    if (!TryDismissTopmost()) Tap("TapToPlay");
}
