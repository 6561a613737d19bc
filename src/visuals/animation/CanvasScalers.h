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

// Components that fit a world-space canvas and its objects to the size of the screen. The camera of the canvas shows one world unit as one
// pixel.
namespace Brindle::Framework {

class CanvasScalerSettings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerSettings>& type);
    float RefrenceWidth = 540, RefrenceHeight = 960;  // size of the canvas, in canvas units
    float ShiftYTop = 0, ShiftYBottom = 0;            // pixels that stay free at the top and bottom of the screen
    float DefaultZ = 90;                              // local z position of the canvas and its borders
    // Limits for the aspect ratio (width / height) of the canvas on the screen.
    float MaximumAspectRatio = 2.3f, MinimumAspectRatio = 1.5f;
    bool BlackBorder = false;  // whether the screen around the canvas is covered with black
};

// Scales and moves the canvas when the component starts and whenever Refresh() is called. If the camera, the canvas or the settings are
// missing, Refresh() logs a warning instead.
class CanvasScalerCustom : public Core::Utilities::UpdateInEditorCore {
public:
    static void Describe(Engine::TypeBuilder<CanvasScalerCustom>& type);
    static CanvasScalerCustom* Instance();              // the scaler that woke last, or null if it has been destroyed
    static std::optional<Engine::Vec3> _CanvasScale();  // nullopt before a Refresh() has succeeded
    void Refresh();

    Engine::Ref<Engine::Canvas> _Canvas;
    Engine::Ref<Engine::Camera> _Camera;
    Engine::Ref<CanvasScalerSettings> Settings;

    // These values are computed by Refresh().
    float _DefaultOffsetX = 0, _DefaultOffsetY = 0;  // pixels between the canvas and the screen edges, before the shift by _ShiftY
    float _ShiftY = 0;                               // pixels by which the canvas is moved up from the centre of the screen
    float _CanvasScaleX = 0, _CanvasScaleY = 0;      // pixels per canvas unit
    float _ScreenWidth = 0, _ScreenHeight = 0;

protected:
    void OnWake() override;
    void OnStart() override { Refresh(); }
    void OnDestroy() override;

private:
    enum Side { Top, Bottom, Left, Right };
    const char* FindSetupError() const;  // returns null if the camera, the canvas and the settings are set
    void UpdateBorders();
    void UpdateBorder(Side side, Engine::Vec2 size, Engine::Vec2 center);  // removes the border if its thickness is 0
    Engine::SpriteRenderer& CreateBorder(Side side);
    void RemoveBorders();

    std::array<Engine::Ref<Engine::SpriteRenderer>, 4> _borders;
    Engine::StrongRef<Engine::Sprite> m_Sprite;
};

struct ScreenSizeHelper {
    static Engine::Vec3 GetCanvasScale();  // 1 if _CanvasScale() is nullopt
    // These two functions return the length that takes up the same fraction of this screen as the given length does on the reference
    // screen. The result is in units of 1/160 inch.
    static float GetDPIWitdth(float width, float referenceScreenWidth);
    static float GetDPIHeight(float height, float referenceScreenHeight);
    static float GetDpi();
    static float GetDevicePixelRatio();
};

// Sets the scale of its object in every frame, so that the object keeps its aspect ratio on a stretched canvas. If Enabled is false, the x
// and y scale are set to 1, and the object is stretched with the canvas. Has no effect until a CanvasScalerCustom has scaled the canvas.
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
    // Whether the image leaves the strips free that CanvasScalerSettings reserves at the top and bottom of the screen. An image without a
    // sprite always gets the size of the whole screen.
    bool EnabledCanvasShift = false;
    bool AutoUpdate = true;  // true: the image is stretched in every frame; false: once

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void Stretch();
    bool _isStretched = false;  // whether Stretch() has ever succeeded
    Engine::Ref<Engine::Image> m_Image;
};

// Refresh() shrinks the _ScrollItems and moves them up, to leave free space below the items. A larger _ShiftYBottom leaves more space.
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
