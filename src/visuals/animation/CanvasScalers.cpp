#include "visuals/animation/CanvasScalers.h"

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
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
    static constinit Resettable<LastScaler> lastScaler;
    return *lastScaler;
}

// Returns the CanvasScalerCustom that woke last. Returns null if there is none, or if the component has not computed a valid
// scale.
const CanvasScalerCustom* FindRefreshedScaler() {
    const CanvasScalerCustom* scaler = GetLastScaler().Instance.Get();
    if (!scaler) return nullptr;
    const bool hasScale = scaler->_CanvasScaleX > 0 && scaler->_CanvasScaleY > 0;
    return hasScale ? scaler : nullptr;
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
    const char* setupError = FindSetupError();
    if (setupError) {
        Log::Warning(setupError);
        return;
    }

    const CanvasScalerSettings& settings = *Settings;
    _ScreenWidth = static_cast<float>(Screen().Width);
    _ScreenHeight = static_cast<float>(Screen().Height);
    _Camera->SetOrthographicSize(_ScreenHeight * 0.5f);

    // Let the canvas fill the available part of the screen, but keep the aspect ratio within the limits.
    const float availableHeight = _ScreenHeight - settings.ShiftYBottom - settings.ShiftYTop;
    const float aspectRatio = _ScreenWidth / availableHeight;
    _CanvasScaleX = _ScreenWidth / settings.RefrenceWidth;
    _CanvasScaleY = availableHeight / settings.RefrenceHeight;
    if (aspectRatio > settings.MaximumAspectRatio)
        _CanvasScaleX *= settings.MaximumAspectRatio / aspectRatio;
    else if (aspectRatio < settings.MinimumAspectRatio)
        _CanvasScaleY = settings.RefrenceWidth / settings.RefrenceHeight * _CanvasScaleX / settings.MinimumAspectRatio;
    const Vec3 canvasScale{_CanvasScaleX, _CanvasScaleY, _CanvasScaleY};
    GetLastScaler().Scale = canvasScale;

    // Centre the canvas on the screen, then shift the canvas to keep ShiftYTop and ShiftYBottom pixels free.
    _DefaultOffsetX = (_ScreenWidth - _CanvasScaleX * settings.RefrenceWidth) * 0.5f;
    _DefaultOffsetY = (_ScreenHeight - _CanvasScaleY * settings.RefrenceHeight) * 0.5f;
    const float missingAtBottom = std::max(settings.ShiftYBottom - _DefaultOffsetY, 0.f);
    const float missingAtTop = std::max(settings.ShiftYTop - _DefaultOffsetY, 0.f);
    _ShiftY = missingAtBottom - missingAtTop;

    Transform& canvasTransform = _Canvas->GetTransform();
    canvasTransform.SetLocalScale(canvasScale);
    canvasTransform.SetLocalPosition({0, _ShiftY, settings.DefaultZ});
    if (settings.BlackBorder)
        UpdateBorders();
    else
        RemoveBorders();
}

const char* CanvasScalerCustom::FindSetupError() const {
    if (!_Camera) return "Camera object not setup";
    if (!_Canvas) return "Canvas object not setup";
    if (!Settings) return "Settings of the canvas scaler not setup";
    return nullptr;
}

void CanvasScalerCustom::UpdateBorders() {
    // Each border fills the space between one side of the canvas and the edge of the screen.
    const Vec2 canvasSize{Settings->RefrenceWidth, Settings->RefrenceHeight};
    const Vec2 margin{_DefaultOffsetX, _DefaultOffsetY};  // in pixels, before the canvas is shifted by _ShiftY
    const float screenWidth = _ScreenWidth / _CanvasScaleX;
    const float topHeight = (margin.y - _ShiftY) / _CanvasScaleY;
    const float bottomHeight = (margin.y + _ShiftY) / _CanvasScaleY;
    const float sideWidth = margin.x / _CanvasScaleX;

    // The centres of the borders, in canvas units and relative to the centre of the canvas.
    const Vec2 topCenter{0, (topHeight + canvasSize.y) / 2};
    const Vec2 bottomCenter{0, -(bottomHeight + canvasSize.y) / 2};
    const Vec2 rightCenter{(sideWidth + canvasSize.x) / 2, 0};
    const Vec2 leftCenter{-rightCenter.x, 0};

    UpdateBorder(Top, {screenWidth, topHeight}, topCenter);
    UpdateBorder(Bottom, {screenWidth, bottomHeight}, bottomCenter);
    UpdateBorder(Left, {sideWidth, canvasSize.y}, leftCenter);
    UpdateBorder(Right, {sideWidth, canvasSize.y}, rightCenter);
}

static void RemoveBorder(Ref<SpriteRenderer>& border) {
    if (border) Destroy(&border->GetSceneObject());
    border = {};
}
void CanvasScalerCustom::UpdateBorder(Side side, Vec2 size, Vec2 center) {
    Ref<SpriteRenderer>& border = _borders[side];
    const bool isHorizontal = side == Top || side == Bottom;
    const float thickness = isHorizontal ? size.y : size.x;
    if (thickness == 0) {
        RemoveBorder(border);
        return;
    }
    if (!border) border = &CreateBorder(side);
    border->GetTransform().SetLocalScale({size, 1});
    border->GetTransform().SetLocalPosition({center, Settings->DefaultZ});
}

static StrongRef<Sprite> MakeSinglePixelSprite(const Color& color) {
    const StrongRef<PixelTexture> texture = PixelTexture::Make(1, 1, TextureFormat::Rgba16);
    texture->PixelData()[0] = color;
    texture->Apply();
    const Rect wholeTexture{0, 0, 1, 1};
    constexpr Vec2 center{0.5f, 0.5f};
    constexpr float pixelsPerUnit = 1;
    return Sprite::Make(texture, wholeTexture, center, pixelsPerUnit);
}

SpriteRenderer& CanvasScalerCustom::CreateBorder(Side side) {
    const Color black(0, 0, 0, 1);
    if (!m_Sprite) m_Sprite = MakeSinglePixelSprite(black);  // all borders share this sprite

    static constexpr std::array names{"~Top", "~Bottom", "~Left", "~Right"};  // in the order of Side
    constexpr int sortingOrder = 100;
    SpriteRenderer& border = SceneObject::Make(names[side], &GetTransform()).Add<SpriteRenderer>();
    border.SetSprite(m_Sprite);
    border.SetColor(black);
    border.SetSortingOrder(sortingOrder);
    return border;
}

void CanvasScalerCustom::RemoveBorders() {
    for (Ref<SpriteRenderer>& border : _borders) RemoveBorder(border);
}

// ---- ScreenSizeHelper

Vec3 ScreenSizeHelper::GetCanvasScale() { return CanvasScalerCustom::_CanvasScale().value_or(Vec3(1)); }
float ScreenSizeHelper::GetDpi() { return Screen().Dpi; }
// A density-independent pixel is 1/160 inch.
static float PixelsToDips(int pixels) { return static_cast<float>(pixels) / (Screen().Dpi / 160); }
float ScreenSizeHelper::GetDPIWitdth(float width, float referenceScreenWidth) {
    return width / referenceScreenWidth * PixelsToDips(Screen().Width);
}
float ScreenSizeHelper::GetDPIHeight(float height, float referenceScreenHeight) {
    return height / referenceScreenHeight * PixelsToDips(Screen().Height);
}
float ScreenSizeHelper::GetDevicePixelRatio() {
    struct ScreenDensity {
        float MaximumDpi, PixelRatio;
    };
    constexpr ScreenDensity densities[] = {{120, 1}, {160, 0.75f}, {240, 1}, {320, 1.5f}, {480, 2}, {640, 3}};
    constexpr float highestPixelRatio = 4;
    for (const ScreenDensity& density : densities)
        if (GetDpi() <= density.MaximumDpi) return density.PixelRatio;
    return highestPixelRatio;
}

// ---- Components that adapt their object to the canvas

void ScaleConstantRatio::Describe(TypeBuilder<ScaleConstantRatio>& type) {
    type.Base<Component>().Field<&ScaleConstantRatio::Enabled>("Enabled");
}
void ScaleConstantRatio::OnFrame() {
    const CanvasScalerCustom* scaler = FindRefreshedScaler();
    if (!scaler) return;
    const float canvasScaleX = scaler->_CanvasScaleX, canvasScaleY = scaler->_CanvasScaleY;
    Vec3 scale(1, 1, 0);
    if (Enabled && canvasScaleY < canvasScaleX) scale.x = canvasScaleY / canvasScaleX;
    if (Enabled && canvasScaleX < canvasScaleY) scale.y = canvasScaleX / canvasScaleY;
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

// Sets the size of the rectangle, whatever the anchors are.
static void SetSize(RectTransform& rectTransform, Vec2 size) {
    rectTransform.SetSizeDelta(rectTransform.SizeDelta() + size - rectTransform.Size());
}

static void FillScreen(Image& image, const CanvasScalerCustom& scaler, float availableHeight) {
    const Vec2 canvasScale{scaler._CanvasScaleX, scaler._CanvasScaleY};
    RectTransform& rectTransform = image.Rectangle();
    const Ref<Sprite> sprite = image.Sprite();
    if (sprite) {
        // An image with a sprite gets the size of the sprite. The scale of the image stretches it to the available size.
        const Vec2 spriteSize = sprite->PixelRect().Size();
        const Vec2 availableSize{scaler._ScreenWidth, availableHeight};
        SetSize(rectTransform, spriteSize);
        rectTransform.SetLocalScale({availableSize / spriteSize / canvasScale, 1});
    } else {
        // An image without a sprite always gets the size of the whole screen, even if a part of the screen has to stay free.
        const Vec2 screenSize{scaler._ScreenWidth, scaler._ScreenHeight};
        SetSize(rectTransform, screenSize / canvasScale);
        rectTransform.SetLocalScale(Vec3(1));
    }
}

// Returns how far the centre of the available part of the screen is above the centre of the canvas, in canvas units. The strips at the top
// and bottom of the screen, whose heights are given in pixels, are not available.
static float OffsetToAvailableCenter(const CanvasScalerCustom& scaler, float topStrip, float bottomStrip) {
    const float canvasOffset = scaler._ShiftY;  // the canvas is this many pixels above the centre of the screen
    const float pixelsUp = bottomStrip * 0.5f - canvasOffset - topStrip * 0.5f;
    return pixelsUp / scaler._CanvasScaleY;
}

void ScaleImageFullscreen::Stretch() {
    const CanvasScalerCustom* scaler = FindRefreshedScaler();
    if (!m_Image || !scaler) return;
    _isStretched = true;

    // The pixels to leave free at the top and bottom of the screen.
    const CanvasScalerSettings* settings = EnabledCanvasShift ? scaler->Settings.Get() : nullptr;
    const float topStrip = settings ? settings->ShiftYTop : 0;
    const float bottomStrip = settings ? settings->ShiftYBottom : 0;

    const float availableHeight = scaler->_ScreenHeight - topStrip - bottomStrip;
    FillScreen(*m_Image, *scaler, availableHeight);

    // Put the image in the centre of the available part of the screen.
    const float positionY = OffsetToAvailableCenter(*scaler, topStrip, bottomStrip);
    m_Image->Rectangle().SetLocalPosition({0, positionY, 0});
}

// ---- Free space below scroll views

static void ScaleAndMove(const std::vector<Ref<SceneObject>>& items, float scale, float positionY) {
    for (const Ref<SceneObject>& item : items) {
        if (!item) continue;
        Transform& transform = item->GetTransform();
        transform.SetLocalPosition({0, positionY, transform.LocalPosition().z});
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
    const auto screenHeight = static_cast<float>(m_Height);
    const float scale = (screenHeight - _ShiftYBottom) / screenHeight;
    const bool isTallScreen = m_Height > 800;
    const float positionY = (isTallScreen ? scale : 1) * _ShiftYBottom * 0.5f;
    ScaleAndMove(_ScrollItems, scale, positionY);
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
    const auto screenHeight = static_cast<float>(m_Height);
    _ScaleFactor = (screenHeight - _ShiftYBottom) / screenHeight;
    constexpr int referenceHeight = 480;
    const float heightRatio = m_Height > referenceHeight ? referenceHeight / screenHeight : 1;
    const float positionY = heightRatio * _ShiftYBottom * 0.5f;
    ScaleAndMove(_ScrollItems, _ScaleFactor, positionY);
}

}  // namespace Brindle::Framework
