#include "visuals/core/ComponentExtensions.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Image.h"
#include "framework/core/RectExtensions.h"

using namespace Engine;

namespace Brindle::Framework::Core::Extensions {

void BrindleComponentExtensions::SetPivot(Rectangle rectTransform, Vec2 pivot) {
    if (!rectTransform) return;
    const Vec2 pivotOffset = (rectTransform->Pivot() - pivot) * rectTransform->Size();
    rectTransform->SetPivot(pivot);
    rectTransform->SetLocalPosition(rectTransform->LocalPosition() - Vec3(pivotOffset, 0));
}

// Returns the camera of the canvas. If the canvas has no camera, returns the main camera, which can be null.
static Camera* FindCameraFor(const RectTransform& rectTransform) {
    using Orvik::Core::ExtensionMethods::RectTransformExtensions;
    Camera* canvasCamera = nullptr;
    const bool hasCanvasCamera = RectTransformExtensions::TryGetCanvasCamera(rectTransform, canvasCamera);
    return hasCanvasCamera ? canvasCamera : Camera::Main().Get();
}

// Returns how far the horizontal centre of the rectangle is to the right of its pivot, which must have the same x as the anchor.
static float DistanceToCenterX(const RectTransform& rectTransform) {
    const float pivotX = rectTransform.AnchorMin().x;
    return (0.5f - pivotX) * rectTransform.Size().x;
}

// Returns the position of the other rectangle's pivot, relative to the pivot of `rectTransform` and in its local space.
static Vec2 OffsetToPivotOf(const RectTransform& other, const RectTransform& rectTransform, Camera* camera) {
    const Vec2 screenPosition(camera->WorldToScreen(other.Position()));
    Vec2 offset(0);
    rectTransform.ScreenToLocal(screenPosition, camera, offset);
    return offset;
}

Vec2 BrindleComponentExtensions::SwitchToRectTransform(const RectTransform& from, const RectTransform& to, bool centerX) {
    Camera* camera = FindCameraFor(from);
    if (!camera) return to.AnchoredPosition();

    // Add the distance from the pivot of `to` to the pivot of `from`.
    const Vec2 offset = OffsetToPivotOf(from, to, camera);
    Vec2 position = to.AnchoredPosition() + offset;
    if (centerX) position.x += DistanceToCenterX(from);
    return position;
}

void BrindleComponentExtensions::SetFillParent(RectTransform& rectTransform) {
    rectTransform.SetAnchorMin({0, 0});
    rectTransform.SetAnchorMax({1, 1});
    rectTransform.SetSizeDelta({0, 0});
    rectTransform.SetAnchoredPosition({0, 0});
}
void BrindleComponentExtensions::CopyFrom(RectTransform& rectTransform, const RectTransform& other) {
    rectTransform.SetAnchorMin(other.AnchorMin());
    rectTransform.SetAnchorMax(other.AnchorMax());
    rectTransform.SetSizeDelta(other.SizeDelta());
    rectTransform.SetAnchoredPosition(other.AnchoredPosition());
}
void BrindleComponentExtensions::CopySize(RectTransform& rectTransform, const RectTransform& other) {
    rectTransform.SetLocalScale(other.LocalScale());
    rectTransform.SetSizeDelta(other.Size());
    rectTransform.SetAnchoredPosition(other.AnchoredPosition());
    rectTransform.SetPivot(other.Pivot());
}
void BrindleComponentExtensions::CopyFrom(Image& image, const Image& other) {
    image.SetSprite(other.Sprite());
    image.SetKind(other.Kind());
    image.SetFillAmount(other.FillAmount());
    image.SetFillMethod(other.FillMethod());
    image.SetPreserveAspect(other.PreservesAspect());
    image.SetColor(other.Color());
}

static void SetActive(Ref<SceneObject> object, bool active) {
    if (object && object->IsActive() != active) object->SetActive(active);
}
void BrindleComponentExtensions::Activate(Object object) { SetActive(object, true); }
void BrindleComponentExtensions::Deactivate(Object object) { SetActive(object, false); }

static void SetChildrenActive(Ref<Transform> transform, bool active) {
    if (!transform) return;
    for (Transform& child : transform->Children()) child.GetSceneObject().SetActive(active);
}
void BrindleComponentExtensions::EnableChildern(Ref<Transform> transform) { SetChildrenActive(transform, true); }
void BrindleComponentExtensions::DisableChildern(Ref<Transform> transform) { SetChildrenActive(transform, false); }

Routine BrindleComponentExtensions::ExecuteAfterTime(Callback<void()> action, float delay) {
    co_await Seconds(delay);
    action();
}

std::vector<SceneObject*> BrindleComponentExtensions::Sorted(std::vector<SceneObject*> objects) {
    std::stable_sort(objects.begin(), objects.end(),
                     [](const SceneObject* a, const SceneObject* b) { return CompareSceneObjects(*a, *b) < 0; });
    return objects;
}
std::vector<SceneObject*> BrindleComponentExtensions::FindSceneObjectsOfTag(std::string_view tag) {
    std::vector<SceneObject*> objects = FindSceneObjectsWithComponent<Transform>();
    std::erase_if(objects, [&](const SceneObject* object) { return object->Tag() != tag; });
    return objects;
}
SceneObject* BrindleComponentExtensions::FindChildByTag(Ref<Transform> parent, std::string_view tag) {
    if (!parent || tag.empty()) return nullptr;
    for (Transform& child : parent->Children())
        if (child.GetSceneObject().Tag() == tag) return &child.GetSceneObject();
    return nullptr;
}

std::string ColorExtensions::ToHexString(Color color) {
    constexpr std::string_view hexDigits = "0123456789ABCDEF";
    std::string hex = "#";
    for (const float channel : {color.r, color.g, color.b}) {
        const auto value = static_cast<std::size_t>(Math::Clamp01(channel) * 255);
        hex += hexDigits[value / 16];
        hex += hexDigits[value % 16];
    }
    return hex;
}

template <class T> static T FirstNumber(std::string_view text) {
    constexpr std::string_view decimalDigits = "0123456789";
    const std::size_t start = text.find_first_of(decimalDigits);
    if (start == std::string_view::npos) return 0;
    const std::size_t end = text.find_first_not_of(decimalDigits, start);
    const std::string_view digits = text.substr(start, end - start);

    T number = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    const bool isParsed = result.ec == std::errc();
    return isParsed ? number : 0;
}
int StringExtensions::ExtractNumber(std::string_view text) { return FirstNumber<int>(text); }
float StringExtensions::ExtractDecimalNumber(std::string_view text) { return FirstNumber<float>(text); }

}  // namespace Brindle::Framework::Core::Extensions
