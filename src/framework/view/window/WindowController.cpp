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
    OpenFinishedCallback = _openFinishedInternalCallback = {};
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
    _hasFocus = _windowReady = _isOccluded = false;
    _explicitInteractive = true;
    if (hidingBehaviour == WindowHidingBehaviour::Hide) ActivateWindow();  // still inactive if another window covered it when it was closed
    const auto* manager = Core::AGame::Service<WindowManager>();
    const bool areBackgroundsDisabled = manager && manager->DisableBlurredBackgrounds();
    if (BlurredBackground && !areBackgroundsDisabled) CreateBlurredBackground(manager);
}

void BaseWindowController::CreateBlurredBackground(const WindowManager* manager) {
    BlurredBackground->SetEnabled(true);
    if (auto* background = Cast<WindowBlurredBackground>(BlurredBackground.Get()))
        background->LayerMask = {manager ? ~manager->BlurredBackgroundIgnoreLayers().Bits : LayerMask::All().Bits};

    // Neither this window nor windows that are closing may appear in the background.
    std::vector<std::pair<Ref<CanvasGroup>, float>> hiddenGroups;  // with their alpha
    if (_canvasGroup) hiddenGroups.emplace_back(_canvasGroup, _canvasGroup->Alpha());
    if (manager)
        for (const auto& window : manager->OpenedWindows()) {
            const BaseWindowController* controller = window->WindowController();
            if (!controller || window->State() != WindowState::Closing) continue;
            hiddenGroups.emplace_back(controller->_canvasGroup, controller->_canvasGroup->Alpha());
        }

    for (const auto& [group, alpha] : hiddenGroups) group->SetAlpha(0);
    BlurredBackground->CreateBackground();
    for (const auto& [group, alpha] : hiddenGroups) group->SetAlpha(alpha);
}

// An animation would never finish on an inactive object, and a fade would make a hidden window visible again.
bool BaseWindowController::CanAnimate() const {
    const bool isHidden = _isOccluded && ActionOnBeingOccluded == WindowOccludedAction::Hide;
    return AnimationController && !isHidden && AnimationController->GetSceneObject().IsActiveInHierarchy();
}

void BaseWindowController::BlockRaycasts() {
    _previousBlocksRaycasts = true;  // ShowWindowInternal restores this value
    _canvasGroup->SetBlocksRaycasts(true);
}

bool BaseWindowController::WindowOpeningHandler(Callback<void()> openingFinished) {
    if (!CanAnimate()) {
        WindowOpeningImmediatelyHandler(std::move(openingFinished));
        return false;
    }
    _openFinishedInternalCallback = std::move(openingFinished);
    BlockRaycasts();
    if (!AnimationController->StartOpenAnimation({})) OnWindowOpenAnimationFinished();
    UpdateInteractiveState();
    return true;
}

void BaseWindowController::WindowOpeningImmediatelyHandler(Callback<void()> openingFinished) {
    _openFinishedInternalCallback = std::move(openingFinished);
    if (AnimationController) AnimationController->SetToOpenedState();
    OnWindowOpenAnimationFinished();
}

void BaseWindowController::OnWindowOpenAnimationFinished() {
    if (_state != WindowState::Opening) return;  // the window was closed during the animation
    BlockRaycasts();
    UpdateInteractiveState();
    WindowManager::TryOrLogError([this] { OnWindowOpened(); });
    std::exchange(_openFinishedInternalCallback, {})();
    std::exchange(OpenFinishedCallback, {})();
    CheckReadyState();
}

void BaseWindowController::CheckReadyState() {
    if (_windowReady || _state != WindowState::Opened || !_hasFocus) return;
    _windowReady = true;
    WindowManager::TryOrLogError([this] { OnWindowReady(); });
}

// ---- Closing

void BaseWindowController::WindowClosingHandler(Callback<void()> closingFinished) {
    if (!CanAnimate()) {
        OnWindowCloseAnimationFinished();
        return closingFinished();
    }
    _canvasGroup->SetInteractable(false);
    const Callback<void()> onFinished(this, [this, closingFinished] {
        OnWindowCloseAnimationFinished();  // a controller without presets does not send the signal that calls this
        closingFinished();
    });
    AnimationController->StartCloseAnimation(onFinished);
}

void BaseWindowController::WindowClosingImmediatelyHandler(Callback<void()> closingFinished) {
    _openFinishedInternalCallback = {};
    _canvasGroup->SetInteractable(false);
    if (AnimationController) AnimationController->FinishAnimation();
    OnWindowCloseAnimationFinished();
    closingFinished();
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
    _canvasGroup->SetAlpha(1);  // alpha and raycaster are still off if the window was covered when it was closed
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

// Call it before hiding or deactivating an occluded window: a running fade would make the window visible again, and an animation would
// never finish on an inactive object. Returns false if the window has closed with its animation or is no longer occluded.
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
    if (occluded && !FinishAnimationAndCheckOccluded()) return;
    if (ActionOnBeingOccluded == WindowOccludedAction::Hide) {
        if (occluded)
            HideWindowInternal();
        else
            ShowWindowInternal();
    } else if (ActionOnBeingOccluded == WindowOccludedAction::Deactivate) {
        if (occluded)
            DeactivateWindow();
        else
            ActivateWindow();
    }
    OnWindowStateChange();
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
    stopPropagation = eventID == CloseWindowEvent::EventName;
    if (!stopPropagation || param.IsNull()) return;
    const auto* close = param.As<CloseWindowEvent>();
    if (!close) throw InvalidCastError("a request to close the window carries something else");
    if (close->Immediately)
        CloseWindowImmediately(close->Result);
    else
        CloseWindow(close->Result);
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
