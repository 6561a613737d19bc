#include "engine/content/Content.h"
#include "framework/RegisterFramework.h"
#include "framework/view/ComponentViewBehaviours.h"
#include "framework/view/GlobalCamera.h"
#include "framework/view/LowMemoryDetectionForPreload.h"
#include "framework/view/SafeAreaController.h"
#include "framework/view/SingleButtonViewBehaviour.h"
#include "framework/view/ViewIdentifier.h"
#include "framework/view/screen/PauseManager.h"
#include "framework/view/screen/transitions/FadeTransitions.h"
#include "framework/view/screen/transitions/SwipeTransitions.h"
#include "framework/view/screen/transitions/TransitionManager.h"
#include "framework/view/window/ConfirmationWindow.h"
#include "framework/view/window/TweenWindowAnimation.h"
#include "framework/view/window/WindowBlurredBackground.h"
#include "framework/view/window/WindowButtons.h"
#include "framework/view/window/WindowCheck.h"

namespace Orvik {

using namespace View;

void RegisterViewTypes() {
    Engine::RegisterType<EventBehaviour>();
    Engine::RegisterType<ABaseViewBehaviour>();
    Engine::RegisterType<AViewBehaviour>();
    Engine::RegisterType<BaseParentViewBehaviour>();
    Engine::RegisterType<ParentViewBehaviour>();
    Engine::RegisterType<LowMemoryDetectionForPreload>();

    Engine::RegisterType<GlobalCamera>();
    Engine::RegisterType<AGlobalCameraChangeListener>();
    Engine::RegisterType<GlobalCameraLinkToCanvas>();
    Engine::RegisterType<GlobalCameraOverride>();
    Engine::RegisterType<GlobalCameraLayerBehaviour>();

    Engine::RegisterType<ViewAnimationBehaviour>();
    Engine::RegisterType<ViewAnimatorBehaviour>();
    Engine::RegisterType<ViewCameraBehaviour>();
    Engine::RegisterType<ViewCanvasGroupBehaviour>();
    Engine::RegisterType<ViewParticleSystemBehaviour>();
    Engine::RegisterType<ViewParticlesBehaviour>();
    Engine::RegisterType<ViewRectMaskBehaviour>();
    Engine::RegisterType<ViewRichTextBehaviour>();
    Engine::RegisterType<ViewTrailRendererBehaviour>();
    Engine::RegisterType<ViewUniversalBehaviour>();
    Engine::RegisterType<ViewIdentifier>();
    Engine::RegisterType<ViewStateNotifier>();
    Engine::RegisterType<SafeAreaController>();
    Engine::RegisterType<SingleButtonViewBehaviour>();

    Engine::RegisterType<Window::WindowDefinition>();
    Engine::RegisterType<Window::BoolReturnValue>();
    Engine::RegisterType<Window::IntReturnValue>();
    Engine::RegisterType<Window::StringReturnValue>();
    Engine::RegisterType<Window::AWindowBlurredBackground>();
    Engine::RegisterType<Window::WindowBlurredBackground>();
    Engine::RegisterType<Window::BaseWindowController>();
    Engine::RegisterType<Window::WindowPositionTranslator>();
    Engine::RegisterType<Window::WindowManager>();
    Engine::RegisterType<Window::Animation::AWindowAnimationController>();
    Engine::RegisterType<Window::Animation::AWindowAnimationSegment>();
    Engine::RegisterType<Window::Animation::ATogetherAnimationController>();
    Engine::RegisterType<Window::Animation::WindowAnimationController>();
    Engine::RegisterType<Window::Animation::WindowAnimationBridge>();
    {
        using namespace Window::Animation::Tweening;
        Engine::RegisterType<Base::ATweenAnimation>();
        Engine::RegisterType<Base::ATweenTransformAnimation>();
        Engine::RegisterType<Base::TweenAnchoredPos3DAnimation>();
        Engine::RegisterType<Base::TweenCanvasGroupAnimation>();
        Engine::RegisterType<Base::TweenGraphicAlphaAnimation>();
        Engine::RegisterType<Base::TweenRotateAnimation>();
        Engine::RegisterType<Base::TweenScaleAnimation>();
        Engine::RegisterType<Base::TweenTranslateAnimation>();
        Engine::RegisterType<TweenWindowAnimationPreset>();
        Engine::RegisterType<WindowAnimationPresetsController>();
        Engine::RegisterType<ATweenSegment>();
        Engine::RegisterType<WindowTweenSegment>();
        Engine::RegisterType<WindowTweenSegments>();
    }
    {
        using namespace Window::Util;
        Engine::RegisterType<ConfirmationWindowSetup>();
        Engine::RegisterType<ConfirmationWindowController>();
        Engine::RegisterType<CloseWindowButton>();
        Engine::RegisterType<OpenWindowButton>();
        Engine::RegisterType<QuitGameButton>();
        Engine::RegisterType<MoveCanvasToWindowCamera>();
    }

    Engine::RegisterType<Screen::BaseScreenController>();
    Engine::RegisterType<Screen::ScreenManager>();
    Engine::RegisterType<Screen::PauseManager>();
    Engine::RegisterType<Screen::AdditionalScenesLoader>();
    Engine::RegisterType<Screen::Utils::ChangeScreenButton>();
    Engine::RegisterType<Screen::Behaviour::ScreenRootBehaviour>();
    Engine::RegisterType<Screen::Behaviour::ScreenRootDisableBehaviour>();
    Engine::RegisterType<Screen::Behaviour::ScreenRootParentBehaviour>();
    Engine::RegisterType<Screen::Behaviour::ScreenRootCanvasBehaviour>();
    Engine::RegisterType<Screen::Behaviour::ScreenRootDeactivateBehaviour>();
    {
        using namespace Screen::Transitions;
        Engine::RegisterType<AScreenTransition>();
        Engine::RegisterType<TransitionManager>();
        Engine::RegisterType<FadeOut::FadeOutTransition>();
        Engine::RegisterType<ScreenshotFadeOut::ScreenshotFadeOut>();
        Engine::RegisterType<Swipe::ASwipeTransition>();
        Engine::RegisterType<Swipe::SwipeTransition>();
        Engine::RegisterType<Swipe::ScreenshotSwipeTransition>();
        Engine::RegisterType<Swipe::CameraSwipeTransitionController>();
    }
    Engine::Content::AddCheck(&View::Window::CheckWindows);
}

}  // namespace Orvik
