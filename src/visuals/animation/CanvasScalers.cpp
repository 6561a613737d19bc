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
LastScaler& Last() {
    static constinit ProcessState<LastScaler> last;
    return *last;
}

const CanvasScalerCustom* RefreshedScaler() {
    const CanvasScalerCustom* scaler = Last().Instance.Get();
    return scaler && scaler->_CanvasScaleX > 0 && scaler->_CanvasScaleY > 0 ? scaler : nullptr;
}

}  // namespace

CanvasScalerCustom* CanvasScalerCustom::Instance() { return Last().Instance.Get(); }
std::optional<Vec3> CanvasScalerCustom::_CanvasScale() { return Last().Scale; }

void CanvasScalerCustom::OnWake() { Last().Instance = this; }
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
    Last().Scale = scale;

    _DefaultOffsetX = (_ScreenWidth - _CanvasScaleX * s.RefrenceWidth) * 0.5f;
    _DefaultOffsetY = (_ScreenHeight - _CanvasScaleY * s.RefrenceHeight) * 0.5f;
    const auto beyondMargin = [this](float reserved) { return std::max(reserved - _DefaultOffsetY, 0.f); };
    _ShiftY = beyondMargin(s.ShiftYBottom) - beyondMargin(s.ShiftYTop);

    Transform& place = _Canvas->GetTransform();
    place.SetLocalScale(scale);
    place.SetLocalPosition({0, _ShiftY, s.DefaultZ});
    if (s.BlackBorder)
        RenderBorders();
    else
        RemoveBorders();
}

void CanvasScalerCustom::RenderBorders() {
    const CanvasScalerSettings& s = *Settings;
    const float width = _ScreenWidth / _CanvasScaleX, side = _DefaultOffsetX / _CanvasScaleX;
    const float top = (_DefaultOffsetY - _ShiftY) / _CanvasScaleY, bottom = (_DefaultOffsetY + _ShiftY) / _CanvasScaleY;
    RenderBorder(Top, {width, top}, {0, (top + s.RefrenceHeight) / 2});
    RenderBorder(Bottom, {width, bottom}, {0, -(bottom + s.RefrenceHeight) / 2});
    RenderBorder(Left, {side, s.RefrenceHeight}, {-(side + s.RefrenceWidth) / 2, 0});
    RenderBorder(Right, {side, s.RefrenceHeight}, {(side + s.RefrenceWidth) / 2, 0});
}

void CanvasScalerCustom::RenderBorder(Side side, Vec2 size, Vec2 place) {
    Ref<SpriteRenderer>& border = _borders[side];
    if ((side == Top || side == Bottom ? size.y : size.x) == 0) {
        if (border) Destroy(&border->GetSceneObject());
        border = {};
        return;
    }
    if (!m_Sprite) {
        const Held<PixelTexture> pixel = PixelTexture::Make(1, 1, TextureFormat::Rgba16);
        pixel->Memory()[0] = Color(0, 0, 0, 1);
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
    border->GetTransform().SetLocalPosition({place, Settings->DefaultZ});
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
static float InDips(int pixels) { return static_cast<float>(pixels) / (Screen().Dpi / 160); }
float ScreenSizeHelper::GetDPIWitdth(float width, float screenWidhtReference) {
    return width / screenWidhtReference * InDips(Screen().Width);
}
float ScreenSizeHelper::GetDPIHeight(float height, float screenHeightReference) {
    return height / screenHeightReference * InDips(Screen().Height);
}
float ScreenSizeHelper::GetDevicePixelRatio() {
    struct Step {
        float Dpi, Ratio;
    };
    for (const Step step : {Step{120, 1}, {160, 0.75f}, {240, 1}, {320, 1.5f}, {480, 2}, {640, 3}})
        if (GetDpi() <= step.Dpi) return step.Ratio;
    return 4;
}

// ---- Companions

void ScaleConstantRatio::Describe(TypeBuilder<ScaleConstantRatio>& type) {
    type.Base<Component>().Field<&ScaleConstantRatio::Enabled>("Enabled");
}
void ScaleConstantRatio::OnFrame() {
    const CanvasScalerCustom* scaler = RefreshedScaler();
    if (!scaler) return;
    const float x = scaler->_CanvasScaleX, y = scaler->_CanvasScaleY;
    const Vec3 scale = !Enabled ? Vec3(1, 1, 0) : y < x ? Vec3(y / x, 1, 0) : Vec3(1, x / y, 0);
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
    const CanvasScalerSettings* shift = EnabledCanvasShift ? scaler->Settings.Get() : nullptr;
    const float top = shift ? shift->ShiftYTop : 0, bottom = shift ? shift->ShiftYBottom : 0;
    const Vec2 canvasScale{scaler->_CanvasScaleX, scaler->_CanvasScaleY};

    _isStretched = true;
    RectTransform& rectangle = m_Image->Rectangle();
    const auto resize = [&](Vec2 size) { rectangle.SetSizeDelta(rectangle.SizeDelta() + size - rectangle.Size()); };  // for any anchors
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

// ---- Scroll views above a strip

static void MakeRoom(const std::vector<Ref<SceneObject>>& items, float scale, float y) {
    for (const Ref<SceneObject>& item : items) {
        if (!item) continue;
        Transform& place = item->GetTransform();
        place.SetLocalPosition({0, y, place.LocalPosition().z});
        place.SetLocalScale({scale, scale, place.LocalScale().z});
    }
}

void CanvasScalerAdvanced::Describe(TypeBuilder<CanvasScalerAdvanced>& type) {
    type.Base<Component>()
        .Field<&CanvasScalerAdvanced::_ShiftYBottom>("_ShiftYBottom")
        .Field<&CanvasScalerAdvanced::_ScrollItems>("_ScrollItems")
        .Call<&CanvasScalerAdvanced::Refresh>("Refresh");
}
void CanvasScalerAdvanced::OnWake() { m_Height = Screen().Height; }
void CanvasScalerAdvanced::Refresh() {
    if (!Get<Canvas>() || m_Height <= 0) return;
    const float height = static_cast<float>(m_Height), scale = (height - _ShiftYBottom) / height;
    MakeRoom(_ScrollItems, scale, (m_Height > 800 ? scale : 1) * _ShiftYBottom * 0.5f);
}

void CanvasScalerShiftY::Describe(TypeBuilder<CanvasScalerShiftY>& type) {
    type.Base<Component>()
        .Field<&CanvasScalerShiftY::_ShiftYBottom>("_ShiftYBottom")
        .Field<&CanvasScalerShiftY::_ScrollItems>("_ScrollItems")
        .Call<&CanvasScalerShiftY::Refresh>("Refresh");
}
void CanvasScalerShiftY::OnWake() { m_Height = Screen().Height; }
void CanvasScalerShiftY::Refresh() {
    if (!Get<Canvas>() || m_Height <= 0) return;
    const float height = static_cast<float>(m_Height);
    _ScaleFactor = (height - _ShiftYBottom) / height;
    MakeRoom(_ScrollItems, _ScaleFactor, (m_Height > 480 ? 480 / height : 1) * _ShiftYBottom * 0.5f);
}

}  // namespace Brindle::Framework
