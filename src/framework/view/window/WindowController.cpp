#include "framework/view/window/WindowController.h"

#include "engine/core/Error.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/core/SceneExtensions.h"
#include "framework/view/window/WindowBlurredBackground.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Orvik::View::Window {

void AWindowBlurredBackground::Describe(TypeBuilder<AWindowBlurredBackground>& type) { type.Base<Component>(); }

void BaseWindowController::Describe(TypeBuilder<BaseWindowController>& type) {
    type.Base<BaseParentViewBehaviour>()
        .Field<&BaseWindowController::WindowTimeScale>("WindowTimeScale")
        .Field<&BaseWindowController::CloseWindowOnBackPress>("CloseWindowOnBackPress")
        .Field<&BaseWindowController::ReturnValue>("ReturnValue")
        .Field<&BaseWindowController::AnimationController>("AnimationController")
        .Field<&BaseWindowController::BlurredBackground>("BlurredBackground")
        .Field<&BaseWindowController::_WindowOccludesView>("WindowOccludesView")
        .Field<&BaseWindowController::ActionOnBeingOccluded>("ActionOnBeingOccluded");
}

void BaseWindowController::OnWake() {
    Init();
    _canvasGroup = &SceneObjectExtensions::GetOrAddComponent<CanvasGroup>(GetSceneObject());
    _canvasGroup->SetAlpha(1);
    _graphicRaycaster = &SceneObjectExtensions::GetOrAddComponent<PointerRaycaster>(GetSceneObject());
    if (!AnimationController) AnimationController = Get<Animation::AWindowAnimationController>();
    if (!AnimationController) return;
    AnimationController->OnOpenAnimationFinishedSignal().AddListener({this, &BaseWindowController::OnWindowOpenAnimationFinished});
    AnimationController->OnCloseAnimationFinishedSignal().AddListener({this, &BaseWindowController::OnWindowCloseAnimationFinished});
}

void BaseWindowController::OnDestroy() {
    BaseParentViewBehaviour::OnDestroy();
    OpenFinishedCallback = {};
    _openFinishedInternalCallback = {};
    _uniqueWindowID = -1;
    if (BlurredBackground) BlurredBackground->ReleaseBackground();
    _onCloseRequestSignal.RemoveAllListeners();
}

std::shared_ptr<WindowDetail> BaseWindowController::GetOpenedWindowDetail() const {
    const auto* manager = Core::AGame::Service<WindowManager>();
    return manager ? manager->GetOpenedWindow(_uniqueWindowID) : nullptr;
}

// ---- Opening

void BaseWindowController::WindowWillOpen(WindowHidingBehaviour hidingBehaviour) {
    // Reset the state from the last time that this window was open.
    _hasFocus = false;
    _windowReady = false;
    _isOccluded = false;
    _explicitInteractive = true;

    // The window may have been deactivated behind another window when it was last open. With WindowHidingBehaviour::Deactivate, the
    // WindowManager activates the window later.
    if (hidingBehaviour == WindowHidingBehaviour::Hide) ActivateWindow();

    const auto* manager = Core::AGame::Service<WindowManager>();
    const bool areBackgroundsDisabled = manager && manager->DisableBlurredBackgrounds();
    if (BlurredBackground && !areBackgroundsDisabled) CreateBlurredBackground(manager);
}

// Returns the canvas groups of all windows that must not appear in the blurred background: this window and the closing windows. A closing
// window would stay visible in the background image after it has closed. The result also contains the current alpha of each group, so that
// the caller can restore it after hiding the group.
std::vector<BaseWindowController::CanvasGroupAlpha> BaseWindowController::FindGroupsHiddenInBackground(const WindowManager* manager) const {
    std::vector<CanvasGroupAlpha> groups;
    if (_canvasGroup) groups.emplace_back(_canvasGroup, _canvasGroup->Alpha());
    if (!manager) return groups;
    for (const auto& window : manager->OpenedWindows()) {
        const BaseWindowController* controller = window->WindowController();
        const bool isClosing = window->State() == WindowState::Closing;
        if (!controller || !isClosing) continue;
        groups.emplace_back(controller->_canvasGroup, controller->_canvasGroup->Alpha());
    }
    return groups;
}

void BaseWindowController::CreateBlurredBackground(const WindowManager* manager) {
    BlurredBackground->SetEnabled(true);

    // The background shows all layers except the ignored ones.
    if (auto* background = Cast<WindowBlurredBackground>(BlurredBackground.Get())) {
        const LayerMask ignoredLayers = manager ? manager->BlurredBackgroundIgnoreLayers() : LayerMask();
        background->LayerMask = {~ignoredLayers.Bits};
    }

    // Make this window and all closing windows invisible while the background is rendered.
    const std::vector<CanvasGroupAlpha> hiddenGroups = FindGroupsHiddenInBackground(manager);
    for (const auto& [group, alpha] : hiddenGroups) group->SetAlpha(0);
    BlurredBackground->CreateBackground();
    for (const auto& [group, alpha] : hiddenGroups) group->SetAlpha(alpha);
}

// Inactive and hidden windows are not animated: the animation of an inactive window might never finish, and a fade would make a hidden
// window visible again.
bool BaseWindowController::CanAnimate() const {
    const bool isHidden = _isOccluded && ActionOnBeingOccluded == WindowOccludedAction::Hide;
    return AnimationController && !isHidden && AnimationController->GetSceneObject().IsActiveInHierarchy();
}

void BaseWindowController::BlockRaycasts() {
    _previousBlocksRaycasts = true;  // for ShowWindowInternal(), in case the window is hidden now
    _canvasGroup->SetBlocksRaycasts(true);
}

// Opens the window, with an animation if CanAnimate() returns true.
bool BaseWindowController::WindowOpeningHandler(Callback<void()> onOpened) {
    if (!CanAnimate()) {
        WindowOpeningImmediatelyHandler(std::move(onOpened));
        return false;
    }

    _openFinishedInternalCallback = std::move(onOpened);  // called by OnWindowOpenAnimationFinished()
    BlockRaycasts();                                      // the window catches all clicks during the animation

    // If the animation has started, its finished signal calls OnWindowOpenAnimationFinished(). Otherwise, call the function here.
    const bool hasStarted = AnimationController->StartOpenAnimation(/*openFinishedCallback=*/{});
    if (!hasStarted) OnWindowOpenAnimationFinished();

    UpdateInteractiveState();  // the window does not react to clicks while it is animated
    return true;
}

void BaseWindowController::WindowOpeningImmediatelyHandler(Callback<void()> onOpened) {
    _openFinishedInternalCallback = std::move(onOpened);
    if (AnimationController) AnimationController->SetToOpenedState();
    OnWindowOpenAnimationFinished();
}

// Clears the callback before the call, so that the called function can set a new callback.
static void CallOnce(Callback<void()>& callback) {
    const Callback<void()> function = std::exchange(callback, {});
    function();
}

void BaseWindowController::OnWindowOpenAnimationFinished() {
    if (_state != WindowState::Opening) return;  // the window was closed during the animation
    BlockRaycasts();
    UpdateInteractiveState();
    WindowManager::TryOrLogError([this] { OnWindowOpened(); });
    CallOnce(_openFinishedInternalCallback);
    CallOnce(OpenFinishedCallback);
    CheckReadyState();
}

void BaseWindowController::CheckReadyState() {
    if (_windowReady || _state != WindowState::Opened || !_hasFocus) return;
    _windowReady = true;
    WindowManager::TryOrLogError([this] { OnWindowReady(); });
}

// ---- Closing

void BaseWindowController::WindowClosingHandler(Callback<void()> onClosed) {
    // A window that cannot be animated closes immediately.
    if (!CanAnimate()) {
        OnWindowCloseAnimationFinished();
        onClosed();
        return;
    }

    // Start the closing animation. The window no longer reacts to clicks.
    _canvasGroup->SetInteractable(false);
    const Callback<void()> onFinished(this, [this, onClosed] {
        // Usually, OnCloseAnimationFinishedSignal() has already called this function, and the second call changes nothing. But an animation
        // controller without presets does not send the signal.
        OnWindowCloseAnimationFinished();
        onClosed();
    });
    AnimationController->StartCloseAnimation(onFinished);
}

void BaseWindowController::WindowClosingImmediatelyHandler(Callback<void()> onClosed) {
    _openFinishedInternalCallback = {};
    _canvasGroup->SetInteractable(false);
    if (AnimationController) AnimationController->FinishAnimation();
    OnWindowCloseAnimationFinished();
    onClosed();
}

void BaseWindowController::EndClosingInProgress() {
    if (AnimationController) AnimationController->FinishAnimation();
}

void BaseWindowController::OnWindowCloseAnimationFinished() {
    _canvasGroup->SetBlocksRaycasts(false);
    if (BlurredBackground) BlurredBackground->ReleaseBackground();
}

// ---- Showing and hiding

void BaseWindowController::SetBackgroundEnabled(bool enabled) {
    if (BlurredBackground) BlurredBackground->SetEnabled(enabled);
}

void BaseWindowController::HideWindowInternal() {
    WindowManager::TryOrLogError([this] { HideWindow(); });
    SetBackgroundEnabled(false);
    _previousBlocksRaycasts = _canvasGroup->BlocksRaycasts();
    _canvasGroup->SetAlpha(0);
    _canvasGroup->SetBlocksRaycasts(false);
    _graphicRaycaster->SetEnabled(false);
    WindowManager::TryOrLogError([this] { OnHideView(this); });
    UpdateInteractiveState();
}

void BaseWindowController::ShowWindowInternal() {
    _canvasGroup->SetAlpha(1);
    _canvasGroup->SetBlocksRaycasts(_previousBlocksRaycasts);
    _graphicRaycaster->SetEnabled(true);
    WindowManager::TryOrLogError([this] { ShowWindow(); });
    WindowManager::TryOrLogError([this] { OnShowView(this); });
    UpdateInteractiveState();
    SetBackgroundEnabled(true);
}

void BaseWindowController::ActivateWindow() { GetSceneObject().SetActive(true); }
void BaseWindowController::DeactivateWindow() { GetSceneObject().SetActive(false); }
void BaseWindowController::ActivateWindowInternal() {
    ActivateWindow();

    // Show the window. It may have been hidden behind another window when it was last open.
    _canvasGroup->SetAlpha(1);
    _graphicRaycaster->SetEnabled(true);

    OnShowView(this);
    UpdateInteractiveState();
}
void BaseWindowController::DeactivateWindowInternal() {
    WindowManager::TryOrLogError([this] { OnHideView(this); });
    DeactivateWindow();
}

void BaseWindowController::SetInteractive(bool interactive) {
    _explicitInteractive = interactive;
    UpdateInteractiveState();
}
void BaseWindowController::UpdateInteractiveState() {
    const bool isAnimating = AnimationController && AnimationController->IsAnimating();
    if (_canvasGroup) _canvasGroup->SetInteractable(IsViewVisible() && _explicitInteractive && !isAnimating);
}

// Finishes a running animation before an occluded window is hidden or deactivated. Otherwise, a fade would make the hidden window visible
// again, or the animation of a deactivated window might never finish. Returns false if the window must not be hidden any more.
bool BaseWindowController::FinishAnimationBeforeHiding() {
    const bool staysVisible = ActionOnBeingOccluded == WindowOccludedAction::None;
    if (staysVisible || !AnimationController) return true;

    const bool wasClosing = _state == WindowState::Closing;
    WindowManager::TryOrLogError([this] { AnimationController->FinishAnimation(); });
    return !wasClosing && _isOccluded;  // the end of the animation may have closed the window or ended the occlusion
}

void BaseWindowController::SetIsOccluded(bool occluded) {
    if (_isOccluded == occluded) return;
    _isOccluded = occluded;
    WindowManager::TryOrLogError([&] { OnWindowOccludedChange(occluded); });

    if (occluded) {
        const bool canBeHidden = FinishAnimationBeforeHiding();
        if (!canBeHidden) return;  // the window was closing, or a nested call of this function has ended the occlusion
        HideOccludedWindow();
    } else {
        ShowAfterOcclusion();
    }
    OnWindowStateChange();
}
void BaseWindowController::HideOccludedWindow() {
    if (ActionOnBeingOccluded == WindowOccludedAction::Hide)
        HideWindowInternal();
    else if (ActionOnBeingOccluded == WindowOccludedAction::Deactivate)
        DeactivateWindow();
}
void BaseWindowController::ShowAfterOcclusion() {
    if (ActionOnBeingOccluded == WindowOccludedAction::Hide)
        ShowWindowInternal();
    else if (ActionOnBeingOccluded == WindowOccludedAction::Deactivate)
        ActivateWindow();
}
void BaseWindowController::SetHasFocus(bool hasFocus) {
    _hasFocus = hasFocus;
    OnWindowFocusChange(hasFocus);
    OnWindowStateChange();
    CheckReadyState();
}
void BaseWindowController::SetState(WindowState state) {
    _state = state;
    OnWindowStateChange();
}

// ---- Close requests from inside the window

void BaseWindowController::HandleBackKeyPress() {
    if (CloseWindowOnBackPress) CloseWindow(ReturnValue ? ReturnValue->GetValue() : Value());
}

void BaseWindowController::HandleGameEvent(const std::string& eventID, bool& stopPropagation, const Value& param) {
    const bool isCloseEvent = eventID == CloseWindowEvent::EventName;
    stopPropagation = isCloseEvent;  // if the parent window received the close event, it would close as well
    if (!isCloseEvent) return;

    // A button or another view inside this window asks to close the window.
    if (param.IsNull()) return;
    const auto* closeEvent = param.As<CloseWindowEvent>();
    if (!closeEvent) throw InvalidCastError("the parameter of the event that closes a window is not a CloseWindowEvent");

    if (closeEvent->Immediately)
        CloseWindowImmediately(closeEvent->Result);
    else
        CloseWindow(closeEvent->Result);
}

void ABaseWindowBehaviour::Describe(TypeBuilder<ABaseWindowBehaviour>& type) { type.Base<ABaseViewBehaviour>(); }
void ABaseWindowBehaviour::CloseWindow(bool immediately, const Value& result) {
    SendGameEvent_Internal(std::string(CloseWindowEvent::EventName), CloseWindowEvent{immediately, result});
}

void AWindowBehaviour::Describe(TypeBuilder<AWindowBehaviour>& type) {
    type.Base<ABaseWindowBehaviour>()
        .Field<&AWindowBehaviour::_linkType>("_linkType")
        .Field<&AWindowBehaviour::_parentType>("_parentType")
        .Field<&AWindowBehaviour::RelinkOnParentChange>("RelinkOnParentChange");
}
void AWindowBehaviour::OnWake() {
    if (_linkType == ViewBehaviourLinkType::Dynamic) FindAndLinkToParentBehaviour(_parentType);
}
void AWindowBehaviour::OnParentChanged() {
    if (RelinkOnParentChange && _linkType == ViewBehaviourLinkType::Dynamic) Relink(*this, GetParentViewBehaviourExclusive(_parentType));
}

}  // namespace Orvik::View::Window
