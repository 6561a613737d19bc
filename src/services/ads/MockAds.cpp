#include "services/ads/MockAds.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;

namespace Orvik::Adverts {
namespace MockAds {
namespace {
[[noreturn]] void ThrowNotImplemented() { throw NotImplementedError("Mock adverts cannot be loaded or shown."); }
}  // namespace

void MockAdverts::OnWake() {
    AAdverts::OnWake();
    Destroy(this);
}

void AMockLoading::Describe(TypeBuilder<AMockLoading>& type) {
    type.Base<Component>()
        .Field<&AMockLoading::AutoPreload>("AutoPreload")
        .Field<&AMockLoading::AutoPreloadDelay>("AutoPreloadDelay")
        .Field<&AMockLoading::ReloadAfterShown>("ReloadAfterShown")
        .Field<&AMockLoading::VirtualLoadTime>("VirtualLoadTime");
}

void MockInterstitialAds::Load(const Placement&) { ThrowNotImplemented(); }
bool MockInterstitialAds::ShowIfReady(const Placement&) { ThrowNotImplemented(); }
void MockInterstitialAds::LoadAndShow(const Placement&) { ThrowNotImplemented(); }
bool MockInterstitialAds::IsLoaded(const Placement&) const { ThrowNotImplemented(); }

void MockRewardedVideoAds::Load(const Placement&) { ThrowNotImplemented(); }
bool MockRewardedVideoAds::ShowIfReady(const std::string&, const Placement&) { ThrowNotImplemented(); }
bool MockRewardedVideoAds::IsLoaded(const Placement&) const { ThrowNotImplemented(); }

}  // namespace MockAds

static RectTransform& ShowBlocker(Color color) {
    SceneObject& blocker = SceneObject::Make("ScreenBlocker", {}, true);
    Canvas& canvas = blocker.Add<Canvas>();
    canvas.SetMode(Canvas::RenderMode::Overlay);
    canvas.SetWorldCamera(Core::ExtensionMethods::SceneObjectExtensions::FrontmostCamera());
    canvas.SetSortingLayer(1000);
    blocker.Add<PointerRaycaster>();
    Scenes::KeepAcrossScenes(blocker);
    SceneObject& picture = SceneObject::Make("Image", &blocker.GetTransform(), true);
    for (SceneObject* object : {&blocker, &picture}) object->SetLayer(std::max(Layers::Find("UI"), 0));
    picture.Add<Image>().SetColor(color);
    return *RectTransform::From(&picture.GetTransform());
}
SceneObject& MockUtils::ShowBlockingOverlay(Color backgroundColor) {
    RectTransform& picture = ShowBlocker(backgroundColor);
    Core::ExtensionMethods::RectTransformExtensions::SetAnchor(picture, AnchorPresets::StretchAll);
    Core::ExtensionMethods::RectTransformExtensions::ResetOffset(picture);
    return picture.Parent()->GetSceneObject();
}
SceneObject& MockUtils::ShowBlockingOverlay(Color backgroundColor, AnchorPresets anchor, PivotPresets pivot, Vec2 size) {
    RectTransform& picture = ShowBlocker(backgroundColor);
    Core::ExtensionMethods::RectTransformExtensions::SetAnchor(picture, anchor);
    Core::ExtensionMethods::RectTransformExtensions::SetPivot(picture, pivot);
    picture.SetSizeDelta(size);
    return picture.Parent()->GetSceneObject();
}

}  // namespace Orvik::Adverts
