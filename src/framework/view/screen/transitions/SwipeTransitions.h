#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Ease.h"
#include "engine/physics/Layers.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "framework/data/ScreenSpace.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

// The old screen moves out while the new one moves in. To take part, a screen needs an ISwipeTransitionController on the object of its
// screen controller.
namespace Orvik::View::Screen::Transitions::Swipe {

enum class SwipeDirection : int { Left = 0, Right = 1, Down = 2, Up = 3 };  // the direction in which both screens move
inline std::array<Engine::EnumName, 4> EnumNames(SwipeDirection) { return {{{"Left", 0}, {"Right", 1}, {"Down", 2}, {"Up", 3}}}; }
enum class SwipeMode : int { Arriving = 0, Leaving = 1 };

class ISwipeTransitionController {
public:
    virtual ~ISwipeTransitionController() = default;
    virtual void PrepareAnimation() = 0;
    virtual void Animate(float progress) = 0;
    virtual void CleanUpAfterAnimation() = 0;
    SwipeDirection Direction = SwipeDirection::Left;
    SwipeMode Mode = SwipeMode::Arriving;
};

class CameraSwipeTransitionController : public Engine::Component, public virtual ISwipeTransitionController {  // moves a live screen
public:
    static void Describe(Engine::TypeBuilder<CameraSwipeTransitionController>& type);
    void PrepareAnimation() override;
    void Animate(float progress) override;
    void CleanUpAfterAnimation() override;

private:
    Engine::Ref<Orvik::Utils::CameraCutout> _cameraCutout;
    Engine::Ref<Engine::Canvas> RootCanvas;
    Engine::Canvas::RenderMode _prevRenderMode{};
    bool _prevRaycasterEnabled = false;
};

class ImageSwipeTransitionController : public ISwipeTransitionController {  // moves a screenshot
public:
    static void Describe(Engine::TypeBuilder<ImageSwipeTransitionController>& type);
    void PrepareAnimation() override;
    void Animate(float progress) override;
    void CleanUpAfterAnimation() override;

private:
    Engine::Color Color{1, 1, 1, 1};
    int DownSample = 0;
    Engine::LayerMask ScreenshotIgnoresLayers;
    Engine::Held<Engine::RenderTexture> _screenshotTexture;
};

class ASwipeTransition : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<ASwipeTransition>& type);
    Engine::Routine OnNewScreenLoaded(std::shared_ptr<ScreenDetail> newScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return false; }
    void Cleanup() override;

protected:
    static Engine::Ref<ISwipeTransitionController> SwipeControllerOf(const std::shared_ptr<ScreenDetail>& screen);
    Engine::Routine Swipe(ISwipeTransitionController& leaving, bool prepareLeaving);
    Engine::Ref<ISwipeTransitionController> _arrivingController;  // of the new screen

private:
    SwipeDirection Direction = SwipeDirection::Left;
    Engine::Ease Ease = Engine::Ease::InOutQuad;
    float Duration = 0.5f;
    bool _isArrivingPrepared = false;
};

class SwipeTransition : public ASwipeTransition {  // moves both live screens; without animation if one of them has no controller
public:
    static void Describe(Engine::TypeBuilder<SwipeTransition>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    Engine::Routine Animate() override;
    void Cleanup() override;

private:
    Engine::Ref<ISwipeTransitionController> _leavingController;  // of the old screen
    bool _isLeavingPrepared = false;
};

class ScreenshotSwipeTransition : public ASwipeTransition {  // moves a screenshot of the old screen and the live new screen
public:
    static void Describe(Engine::TypeBuilder<ScreenshotSwipeTransition>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    Engine::Routine Animate() override { return Swipe(ScreenshotController, false); }
    void Cleanup() override;

private:
    ImageSwipeTransitionController ScreenshotController;
};

}  // namespace Orvik::View::Screen::Transitions::Swipe
