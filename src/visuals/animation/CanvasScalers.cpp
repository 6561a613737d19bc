#include "visuals/animation/CanvasScalers.h"

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

using namespace Engine;

namespace Brindle::Framework {

void CanvasScalerSettings::Describe(TypeBuilder<CanvasScalerSettings>& type) {
    type.Base<DataAsset>()
        .Field<&CanvasScalerSettings::RefrenceWidth>("RefrenceWidth")
        .Field<&CanvasScalerSettings::RefrenceHeight>("RefrenceHeight")
        .Field<&CanvasScalerSettings::ShiftYTop>("ShiftYTop")
        .Field<&CanvasScalerSettings::ShiftYBottom>("ShiftYBottom")
        .Field<&CanvasScalerSettings::DefaultZ>("DefaultZ")
        .Field<&CanvasScalerSettings::MaximumAspectRatio>("MaximumAspectRatio")
        .Field<&CanvasScalerSettings::MinimumAspectRatio>("MinimumAspectRatio")
        .Field<&CanvasScalerSettings::BlackBorder>("BlackBorder");
}
void CanvasScalerCustom::Describe(TypeBuilder<CanvasScalerCustom>& type) {
    type.Base<UpdateInEditorCore>()
        .Field<&CanvasScalerCustom::_Canvas>("_Canvas")
        .Field<&CanvasScalerCustom::_Camera>("_Camera")
        .Field<&CanvasScalerCustom::Settings>("Settings");
}

// ---- CanvasScalerCustom

namespace {

struct LastScaler {
    Ref<CanvasScalerCustom> Instance;
    std::optional<Vec3> Scale;
};
LastScaler& GetLastScaler() {
    static constinit ProcessState<LastScaler> last;
    return *last;
}

const CanvasScalerCustom* RefreshedScaler() {
    const CanvasScalerCustom* scaler = GetLastScaler().Instance.Get();
    return scaler && scaler->_CanvasScaleX > 0 && scaler->_CanvasScaleY > 0 ? scaler : nullptr;
}

}  // namespace

CanvasScalerCustom* CanvasScalerCustom::Instance() { return GetLastScaler().Instance.Get(); }
std::optional<Vec3> CanvasScalerCustom::_CanvasScale() { return GetLastScaler().Scale; }

void CanvasScalerCustom::OnWake() { GetLastScaler().Instance = this; }
void CanvasScalerCustom::OnDestroy() {
    UpdateInEditorCore::OnDestroy();
    RemoveBorders();
}

void CanvasScalerCustom::Refresh() {
    if (!_Camera) return Log::Warning("Camera object not setup");
    if (!_Canvas) return Log::Warning("Canvas object not setup");
    if (!Settings) return Log::Warning("Settings of the canvas scaler not setup");
    const CanvasScalerSettings& s = *Settings;
    _ScreenWidth = static_cast<float>(Screen().Width);
    _ScreenHeight = static_cast<float>(Screen().Height);
    _Camera->SetOrthographicSize(_ScreenHeight * 0.5f);

    const float freeHeight = _ScreenHeight - s.ShiftYBottom - s.ShiftYTop, ratio = _ScreenWidth / freeHeight;
    _CanvasScaleX = _ScreenWidth / s.RefrenceWidth;
    _CanvasScaleY = freeHeight / s.RefrenceHeight;
    if (ratio > s.MaximumAspectRatio)
        _CanvasScaleX *= s.MaximumAspectRatio / ratio;
    else if (ratio < s.MinimumAspectRatio)
        _CanvasScaleY = s.RefrenceWidth / s.RefrenceHeight * _CanvasScaleX / s.MinimumAspectRatio;
    const Vec3 scale{_CanvasScaleX, _CanvasScaleY, _CanvasScaleY};
    GetLastScaler().Scale = scale;

    _DefaultOffsetX = (_ScreenWidth - _CanvasScaleX * s.RefrenceWidth) * 0.5f;
    _DefaultOffsetY = (_ScreenHeight - _CanvasScaleY * s.RefrenceHeight) * 0.5f;
    const auto beyondMargin = [this](float reserved) { return std::max(reserved - _DefaultOffsetY, 0.f); };
    _ShiftY = beyondMargin(s.ShiftYBottom) - beyondMargin(s.ShiftYTop);

    Transform& canvas = _Canvas->GetTransform();
    canvas.SetLocalScale(scale);
    canvas.SetLocalPosition({0, _ShiftY, s.DefaultZ});
    if (s.BlackBorder)
        UpdateBorders();
    else
        RemoveBorders();
}

void CanvasScalerCustom::UpdateBorders() {
    const CanvasScalerSettings& s = *Settings;
    const float width = _ScreenWidth / _CanvasScaleX, sideWidth = _DefaultOffsetX / _CanvasScaleX;
    const float top = (_DefaultOffsetY - _ShiftY) / _CanvasScaleY, bottom = (_DefaultOffsetY + _ShiftY) / _CanvasScaleY;
    UpdateBorder(Top, {width, top}, {0, (top + s.RefrenceHeight) / 2});
    UpdateBorder(Bottom, {width, bottom}, {0, -(bottom + s.RefrenceHeight) / 2});
    UpdateBorder(Left, {sideWidth, s.RefrenceHeight}, {-(sideWidth + s.RefrenceWidth) / 2, 0});
    UpdateBorder(Right, {sideWidth, s.RefrenceHeight}, {(sideWidth + s.RefrenceWidth) / 2, 0});
}

void CanvasScalerCustom::UpdateBorder(Side side, Vec2 size, Vec2 position) {
    Ref<SpriteRenderer>& border = _borders[side];
    const bool isHorizontal = side == Top || side == Bottom;
    const float thickness = isHorizontal ? size.y : size.x;
    if (thickness == 0) {
        if (border) Destroy(&border->GetSceneObject());
        border = {};
        return;
    }
    if (!m_Sprite) {
        const Held<PixelTexture> pixel = PixelTexture::Make(1, 1, TextureFormat::Rgba16);
        pixel->PixelData()[0] = Color(0, 0, 0, 1);
        pixel->Apply();
        m_Sprite = Sprite::Make(pixel, {0, 0, 1, 1}, {0.5f, 0.5f}, 1);
    }
    if (!border) {
        static constexpr std::array names{"~Top", "~Bottom", "~Left", "~Right"};
        border = &SceneObject::Make(names[side], &GetTransform()).Add<SpriteRenderer>();
        border->SetSprite(m_Sprite);
        border->SetColor({0, 0, 0, 1});
        border->SetSortingOrder(100);
    }
    border->GetTransform().SetLocalScale({size, 1});
    border->GetTransform().SetLocalPosition({position, Settings->DefaultZ});
}

void CanvasScalerCustom::RemoveBorders() {
    for (Ref<SpriteRenderer>& border : _borders) {
        if (border) Destroy(&border->GetSceneObject());
        border = {};
    }
}

// ---- ScreenSizeHelper

Vec3 ScreenSizeHelper::GetCanvasScale() { return CanvasScalerCustom::_CanvasScale().value_or(Vec3(1)); }
float ScreenSizeHelper::GetDpi() { return Screen().Dpi; }
static float PixelsToDips(int pixels) { return static_cast<float>(pixels) / (Screen().Dpi / 160); }
float ScreenSizeHelper::GetDPIWitdth(float width, float screenWidhtReference) {
    return width / screenWidhtReference * PixelsToDips(Screen().Width);
}
float ScreenSizeHelper::GetDPIHeight(float height, float screenHeightReference) {
    return height / screenHeightReference * PixelsToDips(Screen().Height);
}
float ScreenSizeHelper::GetDevicePixelRatio() {
    struct Step {
        float MaximumDpi, Ratio;
    };
    for (const Step step : {Step{120, 1}, {160, 0.75f}, {240, 1}, {320, 1.5f}, {480, 2}, {640, 3}})
        if (GetDpi() <= step.MaximumDpi) return step.Ratio;
    return 4;
}

// ---- Components that adapt their object to the canvas

void ScaleConstantRatio::Describe(TypeBuilder<ScaleConstantRatio>& type) {
    type.Base<Component>().Field<&ScaleConstantRatio::Enabled>("Enabled");
}
void ScaleConstantRatio::OnFrame() {
    const CanvasScalerCustom* scaler = RefreshedScaler();
    if (!scaler) return;
    const float x = scaler->_CanvasScaleX, y = scaler->_CanvasScaleY;
    Vec3 scale(1, 1, 0);
    if (Enabled && y < x) scale.x = y / x;
    if (Enabled && x < y) scale.y = x / y;
    if (GetTransform().LocalScale() != scale) GetTransform().SetLocalScale(scale);
}

void ScaleCustomByCanvas::Describe(TypeBuilder<ScaleCustomByCanvas>& type) {
    type.Base<Component>().Field<&ScaleCustomByCanvas::Enabled>("Enabled");
}
void ScaleCustomByCanvas::OnStart() {
    if (Enabled) GetTransform().SetLocalScale(GetTransform().LocalScale() * ScreenSizeHelper::GetCanvasScale());
}

void ScaleImageFullscreen::Describe(TypeBuilder<ScaleImageFullscreen>& type) {
    type.Base<Component>()
        .Field<&ScaleImageFullscreen::EnabledCanvasShift>("EnabledCanvasShift")
        .Field<&ScaleImageFullscreen::AutoUpdate>("AutoUpdate");
}
void ScaleImageFullscreen::OnWake() {
    m_Image = Get<Image>();
    Stretch();
}
void ScaleImageFullscreen::OnFrame() {
    if (AutoUpdate || !_isStretched) Stretch();
}
void ScaleImageFullscreen::Stretch() {
    const CanvasScalerCustom* scaler = RefreshedScaler();
    if (!m_Image || !scaler) return;
    const CanvasScalerSettings* settings = EnabledCanvasShift ? scaler->Settings.Get() : nullptr;
    const float top = settings ? settings->ShiftYTop : 0, bottom = settings ? settings->ShiftYBottom : 0;
    const Vec2 canvasScale{scaler->_CanvasScaleX, scaler->_CanvasScaleY};

    _isStretched = true;
    RectTransform& rectangle = m_Image->Rectangle();
    // SizeDelta is relative to the anchors. Changing it by the difference gives the requested size whatever the anchors are.
    const auto resize = [&](Vec2 size) { rectangle.SetSizeDelta(rectangle.SizeDelta() + size - rectangle.Size()); };
    if (const Ref<Sprite> sprite = m_Image->Sprite()) {
        const Vec2 size = sprite->PixelRect().Size(), screen{scaler->_ScreenWidth, scaler->_ScreenHeight - top - bottom};
        resize(size);
        rectangle.SetLocalScale({screen / size / canvasScale, 1});
    } else {
        resize(Vec2(scaler->_ScreenWidth, scaler->_ScreenHeight) / canvasScale);
        rectangle.SetLocalScale(Vec3(1));
    }
    rectangle.SetLocalPosition({0, (bottom * 0.5f - scaler->_ShiftY - top * 0.5f) / canvasScale.y, 0});
}

// ---- Free strip below scroll views

static void ScaleAndMove(const std::vector<Ref<SceneObject>>& items, float scale, float y) {
    for (const Ref<SceneObject>& item : items) {
        if (!item) continue;
        Transform& transform = item->GetTransform();
        transform.SetLocalPosition({0, y, transform.LocalPosition().z});
        transform.SetLocalScale({scale, scale, transform.LocalScale().z});
    }
}

void CanvasScalerAdvanced::Describe(TypeBuilder<CanvasScalerAdvanced>& type) {
    type.Base<Component>()
        .Field<&CanvasScalerAdvanced::_ShiftYBottom>("_ShiftYBottom")
        .Field<&CanvasScalerAdvanced::_ScrollItems>("_ScrollItems")
        .Callable<&CanvasScalerAdvanced::Refresh>("Refresh");
}
void CanvasScalerAdvanced::OnWake() { m_Height = Screen().Height; }
void CanvasScalerAdvanced::Refresh() {
    if (!Get<Canvas>() || m_Height <= 0) return;
    const float height = static_cast<float>(m_Height), scale = (height - _ShiftYBottom) / height;
    ScaleAndMove(_ScrollItems, scale, (m_Height > 800 ? scale : 1) * _ShiftYBottom * 0.5f);
}

void CanvasScalerShiftY::Describe(TypeBuilder<CanvasScalerShiftY>& type) {
    type.Base<Component>()
        .Field<&CanvasScalerShiftY::_ShiftYBottom>("_ShiftYBottom")
        .Field<&CanvasScalerShiftY::_ScrollItems>("_ScrollItems")
        .Callable<&CanvasScalerShiftY::Refresh>("Refresh");
}
void CanvasScalerShiftY::OnWake() { m_Height = Screen().Height; }
void CanvasScalerShiftY::Refresh() {
    if (!Get<Canvas>() || m_Height <= 0) return;
    const float height = static_cast<float>(m_Height);
    _ScaleFactor = (height - _ShiftYBottom) / height;
    ScaleAndMove(_ScrollItems, _ScaleFactor, (m_Height > 480 ? 480 / height : 1) * _ShiftYBottom * 0.5f);
}

}  // namespace Brindle::Framework
