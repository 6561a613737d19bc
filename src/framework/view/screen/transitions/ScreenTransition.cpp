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

Routine AScreenTransition::Play(float duration, std::function<void(float)> step) const {
    for (float progress = 0; progress <= 1;) {
        progress = duration > 0 ? progress + DeltaTime() / duration : 2;  // 2 ends the loop after this frame
        step(std::min(progress, 1.f));
        co_await NextFrame();
    }
}

namespace ScreenTransitionUtils {

template <class TImage> static TImage* GetOrCreate(std::string_view name) {
    const auto* windows = Core::AGame::Service<Window::WindowManager>();
    const Ref<Transform> layer = windows ? windows->BottomUI() : nullptr;
    if (!layer) return nullptr;
    TImage* image = nullptr;
    for (const Transform& child : layer->Children())
        if (!image && child.Name() == name) image = child.Get<TImage>();
    if (!image) {
        SceneObject& object = SceneObject::Make(std::string(name), layer, true);
        object.SetLayer(layer->GetSceneObject().Layer());
        auto& rectangle = *Ref(object.Get<RectTransform>());
        RectTransformExtensions::SetAnchor(rectangle, AnchorPresets::StretchAll);
        RectTransformExtensions::ResetOffset(rectangle);
        image = &object.Add<TImage>();
        image->SetEnabled(false);
    }
    image->GetTransform().SetSiblingIndex(INT_MAX);
    return image;
}

Image* GetOrCreateImage() { return GetOrCreate<Image>("ScreenTransitionImage"); }
RawImage* GetOrCreateRawImage() { return GetOrCreate<RawImage>("ScreenTransitionRawImage"); }

}  // namespace ScreenTransitionUtils
}  // namespace Orvik::View::Screen::Transitions
