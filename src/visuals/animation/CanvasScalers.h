#pragma once
#include <array>
#include <optional>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"
#include "visuals/core/FastUpdate.h"

namespace Engine {
class Camera;
class Canvas;
class Image;
class Sprite;
class SpriteRenderer;
}  // namespace Engine

// Fits a canvas that stands in the world, in front of a camera of its own, to any screen: one world unit is a pixel there.
namespace Brindle::Framework {

class CanvasScalerSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerSettings>& type);
    float RefrenceWidth = 540, RefrenceHeight = 960;             // in canvas units
    float ShiftYTop = 0, ShiftYBottom = 0;                       // pixels that stay free there
    float DefaultZ = 90;                                         // of the canvas and its borders
    float MaximumAspectRatio = 2.3f, MinimumAspectRatio = 1.5f;  // width by height of what is shown; the rest is margin
    bool BlackBorder = false;                                    // over the margins
};

// Does its work when it starts and at each Refresh. Without a camera, canvas or settings it says so and changes nothing.
class CanvasScalerCustom : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerCustom>& type);
    static CanvasScalerCustom* Instance();              // the last one that woke; none: it is gone
    static std::optional<Engine::Vec3> _CanvasScale();  // none before the first refresh
    void Refresh();

    Engine::Ref<Engine::Canvas> _Canvas;
    Engine::Ref<Engine::Camera> _Camera;
    Engine::Ref<CanvasScalerSettings> Settings;
    float _DefaultOffsetX = 0, _DefaultOffsetY = 0;  // the margin on each side, in pixels
    float _ShiftY = 0, _CanvasScaleX = 0, _CanvasScaleY = 0, _ScreenWidth = 0, _ScreenHeight = 0;

protected:
    void OnWake() override;
    void OnStart() override { Refresh(); }
    void OnDestroy() override;

private:
    enum Side { Top, Bottom, Left, Right };
    void RenderBorders();
    void RenderBorder(Side side, Engine::Vec2 size, Engine::Vec2 place);
    void RemoveBorders();

    std::array<Engine::Ref<Engine::SpriteRenderer>, 4> _borders;
    Engine::Held<Engine::Sprite> m_Sprite;
};

struct ScreenSizeHelper {
    static Engine::Vec3 GetCanvasScale();  // 1 before the first refresh
    static float GetDPIWitdth(float width, float screenWidhtReference);
    static float GetDPIHeight(float height, float screenHeightReference);
    static float GetDpi();
    static float GetDevicePixelRatio();
};

// The companions. While no scaler has refreshed they leave their object alone.
class ScaleConstantRatio : public Engine::Component {  // undoes the canvas's stretch
public:
    static void Describe(Engine::TypeBuilder<ScaleConstantRatio>& type);
    bool Enabled = true;

protected:
    void OnFrame() override;
};
class ScaleCustomByCanvas : public Engine::Component {  // once, when it starts
public:
    static void Describe(Engine::TypeBuilder<ScaleCustomByCanvas>& type);
    bool Enabled = true;

protected:
    void OnStart() override;
};
class ScaleImageFullscreen : public Engine::Component {  // stretches the image beside it over the screen
public:
    static void Describe(Engine::TypeBuilder<ScaleImageFullscreen>& type);
    bool EnabledCanvasShift = false;  // over the part that is not reserved
    bool AutoUpdate = true;           // else once, when there is a scaler

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void Stretch();
    bool _isStretched = false;
    Engine::Ref<Engine::Image> m_Image;
};

// Make room for a strip at the bottom of scroll views, by Refresh.
class CanvasScalerAdvanced : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerAdvanced>& type);
    void Refresh();
    float _ShiftYBottom = 0;
    std::vector<Engine::Ref<Engine::SceneObject>> _ScrollItems;

protected:
    void OnWake() override;

private:
    int m_Height = 0;
};
class CanvasScalerShiftY : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerShiftY>& type);
    void Refresh();
    float _ShiftYBottom = 0, _ScaleFactor = 0;
    std::vector<Engine::Ref<Engine::SceneObject>> _ScrollItems;

protected:
    void OnWake() override;

private:
    int m_Height = 0;
};

}  // namespace Brindle::Framework
