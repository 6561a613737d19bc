#include "framework/RegisterFramework.h"
#include "framework/view/ComponentViewBehaviours.h"
#include "framework/view/GlobalCamera.h"
#include "framework/view/SafeAreaController.h"
#include "framework/view/SingleButtonViewBehaviour.h"
#include "framework/view/ViewIdentifier.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowBlurredBackground.h"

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
    Engine::RegisterType<Window::Animation::WindowAnimationController>();
    Engine::RegisterType<Window::Animation::WindowAnimationBridge>();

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
}

}  // namespace Orvik
