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

    // Activate the object. It may have been deactivated behind another window when it was last open. For WindowHidingBehaviour::Deactivate,
    // WindowManager activates the object.
    if (hidingBehaviour == WindowHidingBehaviour::Hide) ActivateWindow();

    const auto* manager = Core::AGame::Service<WindowManager>();
    const bool areBackgroundsDisabled = manager && manager->DisableBlurredBackgrounds();
    if (BlurredBackground && !areBackgroundsDisabled) CreateBlurredBackground(manager);
}

std::vector<BaseWindowController::GroupWithAlpha> BaseWindowController::FindGroupsHiddenInBackground(const WindowManager* manager) const {
    // Neither this window nor windows that are closing may appear in the background.
    std::vector<GroupWithAlpha> groups;
    if (_canvasGroup) groups.emplace_back(_canvasGroup, _canvasGroup->Alpha());
    if (!manager) return groups;
    for (const auto& window : manager->OpenedWindows()) {
        const BaseWindowController* controller = window->WindowController();
        if (!controller || window->State() != WindowState::Closing) continue;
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
    const std::vector<GroupWithAlpha> hiddenGroups = FindGroupsHiddenInBackground(manager);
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

    _openFinishedInternalCallback = std::move(onOpened);
    BlockRaycasts();  // the window catches all clicks during the animation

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
        // Usually, OnCloseAnimationFinishedSignal() has already called this function. But an animation controller without presets does not
        // send the signal.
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

// Must be called before an occluded window is hidden or deactivated. Otherwise, a running fade would make the window visible again, or an
// animation might never finish. If there is no animation controller, or ActionOnBeingOccluded is None, returns true.
// Otherwise, returns false if the window was already closing or is no longer occluded.
bool BaseWindowController::FinishAnimationAndCheckOccluded() {
    if (ActionOnBeingOccluded == WindowOccludedAction::None || !AnimationController) return true;
    const bool wasClosing = _state == WindowState::Closing;
    WindowManager::TryOrLogError([this] { AnimationController->FinishAnimation(); });
    return !wasClosing && _isOccluded;
}

void BaseWindowController::SetIsOccluded(bool occluded) {
    if (_isOccluded == occluded) return;
    _isOccluded = occluded;
    WindowManager::TryOrLogError([&] { OnWindowOccludedChange(occluded); });

    // Finish a running animation before the window disappears. The end of the animation may close the window, or end the occlusion.
    if (occluded) {
        const bool canBeHidden = FinishAnimationAndCheckOccluded();
        if (!canBeHidden) return;
    }
    HideOrShow(/*hide=*/occluded);
    OnWindowStateChange();
}
void BaseWindowController::HideOrShow(bool hide) {
    // A hidden window is invisible but still active.
    if (ActionOnBeingOccluded == WindowOccludedAction::Hide) {
        if (hide)
            HideWindowInternal();
        else
            ShowWindowInternal();
    } else if (ActionOnBeingOccluded == WindowOccludedAction::Deactivate) {
        if (hide)
            DeactivateWindow();
        else
            ActivateWindow();
    }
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
    stopPropagation = isCloseEvent;  // otherwise, the parent window would close as well
    if (!isCloseEvent || param.IsNull()) return;

    // A button or another view inside this window asks to close it.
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
