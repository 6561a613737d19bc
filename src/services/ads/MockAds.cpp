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

static constexpr bool WithRectTransform = true;

static SceneObject& CreateFrontmostCanvas() {
    SceneObject& overlay = SceneObject::Make("ScreenBlocker", {}, WithRectTransform);
    Canvas& canvas = overlay.Add<Canvas>();
    canvas.SetMode(Canvas::RenderMode::Overlay);
    canvas.SetWorldCamera(Core::ExtensionMethods::SceneObjectExtensions::FrontmostCamera());
    constexpr int frontmostSortingLayer = 1000;
    canvas.SetSortingLayer(frontmostSortingLayer);
    overlay.Add<PointerRaycaster>();
    Scenes::KeepAcrossScenes(overlay);
    return overlay;
}

// Creates a canvas in front of the game, with an image that blocks taps. Returns the image.
static RectTransform& CreateBlockingImage(Color color) {
    SceneObject& overlay = CreateFrontmostCanvas();
    SceneObject& image = SceneObject::Make("Image", &overlay.GetTransform(), WithRectTransform);
    const int layer = std::max(Layers::Find("UI"), 0);
    overlay.SetLayer(layer);
    image.SetLayer(layer);
    image.Add<Image>().SetColor(color);
    return *RectTransform::From(&image.GetTransform());
}
SceneObject& MockUtils::ShowBlockingOverlay(Color backgroundColor) {
    RectTransform& image = CreateBlockingImage(backgroundColor);
    Core::ExtensionMethods::RectTransformExtensions::SetAnchor(image, AnchorPresets::StretchAll);
    Core::ExtensionMethods::RectTransformExtensions::ResetOffset(image);
    return image.Parent()->GetSceneObject();
}
SceneObject& MockUtils::ShowBlockingOverlay(Color backgroundColor, AnchorPresets anchor, PivotPresets pivot, Vec2 size) {
    RectTransform& image = CreateBlockingImage(backgroundColor);
    Core::ExtensionMethods::RectTransformExtensions::SetAnchor(image, anchor);
    Core::ExtensionMethods::RectTransformExtensions::SetPivot(image, pivot);
    image.SetSizeDelta(size);
    return image.Parent()->GetSceneObject();
}

}  // namespace Orvik::Adverts
