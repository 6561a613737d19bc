#include "framework/view/screen/transitions/ScreenTransition.h"

#include <algorithm>
#include <climits>

#include "engine/core/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/core/AGame.h"
#include "framework/core/RectExtensions.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;

namespace Orvik::View::Screen::Transitions {

void AScreenTransition::Describe(TypeBuilder<AScreenTransition>& type) {
    type.Base<DataAsset>().Field<&AScreenTransition::UseUnscaledDeltaTime>("UseUnscaledDeltaTime");
}

float AScreenTransition::DeltaTime() const { return UseUnscaledDeltaTime ? Time::UnscaledDelta() : Time::Delta(); }

Routine AScreenTransition::Play(float duration, std::function<void(float)> setProgress) const {
    constexpr float finishedProgress = 2;  // any value above 1 ends the loop
    float progress = 0;
    while (progress <= 1) {
        progress = duration > 0 ? progress + DeltaTime() / duration : finishedProgress;
        setProgress(std::min(progress, 1.f));
        co_await NextFrame();
    }
}

namespace ScreenTransitionUtils {

template <class TImage> static TImage* FindImage(const Transform& parent, std::string_view name) {
    for (const Transform& child : parent.Children()) {
        TImage* image = child.Name() == name ? child.Get<TImage>() : nullptr;
        if (image) return image;
    }
    return nullptr;
}

template <class TImage> static TImage& CreateFullScreenImage(Transform& parent, std::string_view name) {
    SceneObject& object = SceneObject::Make(std::string(name), &parent, /*withRectTransform=*/true);
    object.SetLayer(parent.GetSceneObject().Layer());
    RectTransform& rectangle = *RectTransform::From(&object.GetTransform());
    RectTransformExtensions::SetAnchor(rectangle, AnchorPresets::StretchAll);
    RectTransformExtensions::ResetOffset(rectangle);
    TImage& image = object.Add<TImage>();
    image.SetEnabled(false);
    return image;
}

template <class TImage> static TImage* GetOrCreate(std::string_view name) {
    const auto* windows = Core::AGame::Service<Window::WindowManager>();
    const Ref<Transform> bottomUI = windows ? windows->BottomUI() : nullptr;
    if (!bottomUI) return nullptr;

    TImage* image = FindImage<TImage>(*bottomUI, name);
    if (!image) image = &CreateFullScreenImage<TImage>(*bottomUI, name);
    image->GetTransform().SetSiblingIndex(INT_MAX);  // the last sibling is drawn above all others
    return image;
}

Image* GetOrCreateImage() { return GetOrCreate<Image>("ScreenTransitionImage"); }
RawImage* GetOrCreateRawImage() { return GetOrCreate<RawImage>("ScreenTransitionRawImage"); }

}  // namespace ScreenTransitionUtils
}  // namespace Orvik::View::Screen::Transitions
