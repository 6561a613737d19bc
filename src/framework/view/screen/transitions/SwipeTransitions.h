#pragma once
#include "engine/core/MathTypes.h"
#include "engine/motion/Ease.h"
#include "engine/physics/Layers.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "framework/data/ScreenSpace.h"
#include "framework/view/screen/transitions/ScreenTransition.h"

// Transitions in which the old screen moves out of view while the new screen moves in. Nothing moves unless the new screen has an
// ISwipeTransitionController on the object of its screen controller.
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
    void SetMovement(SwipeMode mode, SwipeDirection direction) {
        Mode = mode;
        Direction = direction;
    }
    SwipeDirection Direction = SwipeDirection::Left;
    SwipeMode Mode = SwipeMode::Arriving;
};

// Moves a screen by changing the viewport of its camera.
class CameraSwipeTransitionController : public Engine::Component, public virtual ISwipeTransitionController {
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

class ImageSwipeTransitionController : public ISwipeTransitionController {  // moves a screenshot of the old screen
public:
    static void Describe(Engine::TypeBuilder<ImageSwipeTransitionController>& type);
    void PrepareAnimation() override;
    void Animate(float progress) override;
    void CleanUpAfterAnimation() override;

private:
    Engine::Color Color{1, 1, 1, 1};
    int DownSample = 0;
    Engine::LayerMask ScreenshotIgnoresLayers;
    Engine::StrongRef<Engine::RenderTexture> _screenshotTexture;
};

class ASwipeTransition : public AScreenTransition {
public:
    static void Describe(Engine::TypeBuilder<ASwipeTransition>& type);
    Engine::Routine OnNewScreenLoaded(std::shared_ptr<ScreenDetail> newScreen) override;
    bool DisposeOldScreenBeforeAnimation() const override { return false; }
    void Cleanup() override;

protected:
    static Engine::Ref<ISwipeTransitionController> SwipeControllerOf(const std::shared_ptr<ScreenDetail>& screen);
    Engine::Routine Swipe(ISwipeTransitionController& outgoing, bool prepareOutgoing);
    Engine::Ref<ISwipeTransitionController> _incomingController;  // controller of the new screen

private:
    SwipeDirection Direction = SwipeDirection::Left;
    Engine::Ease Ease = Engine::Ease::InOutQuad;
    float Duration = 0.5f;
    bool _isIncomingPrepared = false;
};

// Moves the old and the new screen themselves, not a screenshot of the old one. Both screens need an ISwipeTransitionController.
class SwipeTransition : public ASwipeTransition {
public:
    static void Describe(Engine::TypeBuilder<SwipeTransition>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    Engine::Routine Animate() override;
    void Cleanup() override;

private:
    Engine::Ref<ISwipeTransitionController> _outgoingController;  // controller of the old screen
    bool _isOutgoingPrepared = false;
};

class ScreenshotSwipeTransition : public ASwipeTransition {  // moves a screenshot of the old screen, and the new screen itself
public:
    static void Describe(Engine::TypeBuilder<ScreenshotSwipeTransition>& type);
    Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> oldScreen) override;
    Engine::Routine Animate() override { return Swipe(ScreenshotController, /*prepareOutgoing=*/false); }
    void Cleanup() override;

private:
    ImageSwipeTransitionController ScreenshotController;
};

}  // namespace Orvik::View::Screen::Transitions::Swipe
