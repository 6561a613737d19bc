#include "tests/support/Thumb.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Pointer.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowButtons.h"
#include "framework/view/window/WindowManager.h"
#include "game/meta/messages/PopupMessage.h"
#include "services/ads/LocalAdverts.h"
#include "services/consent/ConsentController.h"

using namespace Engine;
using namespace Orvik::View::Window;

void Thumb::TapAt(Vec2 place) {
    Pointer::Press(place, PointerButton::Primary);
    Pointer::Release(place, PointerButton::Primary);
}
bool Thumb::Tap(const SceneObject& target) {
    const RectTransform* rectangle = RectTransform::From(&target.GetTransform());
    const Canvas* canvas = target.GetAbove<Canvas>();
    if (!rectangle || !canvas) return false;
    const Rect local = rectangle->LocalRect();
    const Vec3 centre = rectangle->PointToWorld({local.x + local.width / 2, local.y + local.height / 2, 0});
    TapAt(Vec2(const_cast<Canvas*>(canvas)->Root().WorldCamera()->WorldToScreen(centre)));
    return true;
}
bool Thumb::Tap(std::string_view name) {
    const SceneObject* target = Scenes::FindObject(name);
    return target && Tap(*target);
}

void Thumb::Leave(const SceneObject& window) {
    std::vector<Transform*> parts;
    window.GetBelow(parts);
    for (const char* way : {"NoThanks", "Decline", "Next", "Restart"}) {
        const auto button =
            std::find_if(parts.begin(), parts.end(), [&](const Transform* each) { return each->GetSceneObject().Name() == way; });
        if (button != parts.end()) return void(Tap((*button)->GetSceneObject()));
    }
    std::vector<Util::CloseWindowButton*> ways;
    window.GetBelow(ways);
    if (!ways.empty()) return void(Tap(ways.front()->GetSceneObject()));
    const auto price =
        std::find_if(parts.begin(), parts.end(), [](const Transform* each) { return each->GetSceneObject().Name() == "Price"; });
    if (price != parts.end()) Tap((*price)->GetSceneObject());
}

void Thumb::PlayOn(double seconds) {
    constexpr double TapsEvery = 1.5;
    _marksman.AfterFrame();
    if (seconds < _tapsNext) return;
    _tapsNext = seconds + TapsEvery;
    TapOnwards();
}
bool Thumb::TapAway() {
    if (Scenes::FindFirst<Orvik::Consent::ConsentController>()) return Tap("Accept"), true;            // at the first start
    if (Scenes::FindFirst<Orvik::Adverts::LocalAds::LocalAdCover>()) return Tap("CloseAdvert"), true;  // when its time is over
    if (Tap("TapAnywhere")) return true;
    if (const auto* news = Scenes::FindFirst<Kelmar::UI::PopupMessageController>()) return Tap(news->GetSceneObject());
    const auto* windows = Orvik::Core::AGame::Service<WindowManager>();
    if (!windows || windows->OpenedWindows().empty()) return false;
    Leave(*windows->OpenedWindows().back()->RootSceneObject());
    return true;
}
void Thumb::TapOnwards() {
    if (!TapAway()) Tap("TapToPlay");
}
