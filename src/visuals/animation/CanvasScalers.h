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

// Components that fit a world-space canvas to the size of the screen. Its camera shows one world unit as one pixel.
namespace Brindle::Framework {

class CanvasScalerSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerSettings>& type);
    float RefrenceWidth = 540, RefrenceHeight = 960;             // size of the canvas, in canvas units
    float ShiftYTop = 0, ShiftYBottom = 0;                       // pixels that stay free at the top and bottom of the screen
    float DefaultZ = 90;                                         // local z position of the canvas and its borders
    float MaximumAspectRatio = 2.3f, MinimumAspectRatio = 1.5f;  // width / height of the canvas on the screen; the rest is margin
    bool BlackBorder = false;                                    // covers the margins
};

// Scales the canvas when it starts and on each Refresh(). Logs a warning and changes nothing if the camera, canvas or settings are missing.
class CanvasScalerCustom : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerCustom>& type);
    static CanvasScalerCustom* Instance();              // the scaler that was created last, or null if it has been destroyed
    static std::optional<Engine::Vec3> _CanvasScale();  // nullopt before the first refresh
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
    void UpdateBorders();
    void UpdateBorder(Side side, Engine::Vec2 size, Engine::Vec2 position);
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

// ScaleConstantRatio, ScaleCustomByCanvas and ScaleImageFullscreen adapt their object to the scale of the canvas. They do nothing until a
// CanvasScalerCustom has refreshed.

// Keeps the aspect ratio of its object although the canvas is stretched.
class ScaleConstantRatio : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScaleConstantRatio>& type);
    bool Enabled = true;

protected:
    void OnFrame() override;
};

// Multiplies the scale of its object by the scale of the canvas, once when it starts.
class ScaleCustomByCanvas : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScaleCustomByCanvas>& type);
    bool Enabled = true;

protected:
    void OnStart() override;
};

// Stretches the image on the same object over the whole screen.
class ScaleImageFullscreen : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScaleImageFullscreen>& type);
    bool EnabledCanvasShift = false;  // leaves ShiftYTop and ShiftYBottom free if the image has a sprite
    bool AutoUpdate = true;           // every frame; otherwise once, as soon as a scaler has refreshed

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void Stretch();
    bool _isStretched = false;
    Engine::Ref<Engine::Image> m_Image;
};

// CanvasScalerAdvanced and CanvasScalerShiftY keep a strip below scroll views free: Refresh() shrinks the views and moves them up. The two
// differ in how far they move the views on tall screens.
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
