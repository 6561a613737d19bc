#include "game/meta/kit/ModularWindow.h"

#include "framework/view/window/WindowManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/meta/kit/ViewExtensions.h"

using namespace Engine;
using namespace Orvik::View;
using namespace Orvik::View::Window;
using Kelmar::Entities::TimeScale::TimeScaleManager;

namespace Kelmar {

void BaseKelmarWindowController::Describe(TypeBuilder<BaseKelmarWindowController>& type) {
    type.Base<BaseWindowController>().Field<&BaseKelmarWindowController::_CurrenciesInOverlay>("_CurrenciesInOverlay");
}
void BaseKelmarWindowController::OnWindowStateChange() {
    BaseWindowController::OnWindowStateChange();
    auto* views = Orvik::Core::AGame::Service<ViewExtensions>();
    if (!views || !HasFocus()) return;
    if (State() == WindowState::Opening) views->WillRequireCurrencies(_CurrenciesInOverlay);
    if (State() == WindowState::Opened) views->SetRequiredCurrencies(_CurrenciesInOverlay);
}

void ModularWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);
    _context = context;
    SignalContextReceived.Dispatch(context);
}
void ModularWindowController::OnWindowClosed(bool onPreload) {
    BaseKelmarWindowController::OnWindowClosed(onPreload);
    SignalClosed.Dispatch();
}

void AModularViewBehaviour::OnShowView(BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    const Ref<IRootParentBehaviour> root = GetRootParentViewBehaviour<IRootParentBehaviour>();
    _parentView = Cast<IModularView>(ObjectOf(root));
    if (!_parentView) return;
    _parentView->SignalContextReceived.AddListener({this, &AModularViewBehaviour::OnContextReceived});
    _parentView->SignalClosed.AddListener({this, &AModularViewBehaviour::OnWindowClosed});
    InitializeWithContext(_parentView->Context());
    OnShowView(*_parentView);
}
void AModularViewBehaviour::OnHideView(BaseParentViewBehaviour* parentView) {
    AViewBehaviour::OnHideView(parentView);
    if (_parentView) OnHideView(*_parentView);
}
void AModularViewBehaviour::OnWindowClosed() {
    OnParentClosed(*_parentView);
    _parentView->SignalContextReceived.RemoveListener({this, &AModularViewBehaviour::OnContextReceived});
    _parentView->SignalClosed.RemoveListener({this, &AModularViewBehaviour::OnWindowClosed});
}

void PauseGameWhileWindowOpen::OnShow() {
    AModularViewBehaviour::OnShow();
    auto* time = TimeScaleManager::Instance();
    if (!time || _isPaused) return;
    _isPaused = true;
    time->Pause();
}
void PauseGameWhileWindowOpen::OnHide() {
    const bool wasPaused = std::exchange(_isPaused, false);
    auto* time = TimeScaleManager::Instance();
    if (wasPaused && time) time->Unpause();
    AModularViewBehaviour::OnHide();
}

WindowSequenceAction::WindowSequenceAction(Definition windowDefinition, WindowState completionTime, Value context,
                                           WindowDetail::ClosedCallback callbackOnClosed, Callback<void(WindowDetail&)> callbackOnOpened)
    : _windowDefinition(windowDefinition),
      _completionState(completionTime),
      _context(std::move(context)),
      _callbackOnClosed(std::move(callbackOnClosed)),
      _callbackOnOpened(std::move(callbackOnOpened)) {}
void WindowSequenceAction::Update(float parentDeltaTime) {
    const bool hasStarted = IsPlaying() || IsPaused() || IsCompleted();
    if (hasStarted) return;
    const bool isDelayed = ConsumeDelay(GetLocalDeltaTime(parentDeltaTime));
    if (!isDelayed) Play();
}
void WindowSequenceAction::Play() {
    ASequenceAction::Play();
    if (_windowDefinition)
        Orvik::Core::AGame::WhenService<WindowManager>().Then({this, &WindowSequenceAction::OnWindowManager});
    else
        SetAsComplete();
}
static bool IsOpen(const std::shared_ptr<WindowDetail>& window) {
    if (!window || !window->WindowController()) return false;
    return window->State() == WindowState::Opening || window->State() == WindowState::Opened;
}
void WindowSequenceAction::OnWindowManager(Ref<WindowManager> manager) {
    _openedWindowDetail = manager->OpenWindowOnRoot(_windowDefinition, _context, _callbackOnClosed, _callbackOnOpened);

    if (IsOpen(_openedWindowDetail))
        CompleteWhenStateReached();
    else
        SetAsComplete();  // a window that fails to open must not block the next action
}
void WindowSequenceAction::CompleteWhenStateReached() {
    // Complete() does nothing if the action is already complete, so several callbacks may call it.
    const auto onStateReached = [this](auto&&...) { Complete(); };
    switch (_completionState) {
        case WindowState::Opening:
            SetAsComplete();  // the window is already opening, so complete the action now
            break;
        case WindowState::Opened:
            _openedWindowDetail->AddOnClosing({this, onStateReached});  // the window may be closed before it is fully open
            _openedWindowDetail->AddOnOpened({this, onStateReached});
            break;
        case WindowState::Closed:
            _openedWindowDetail->AddOnClosed({this, onStateReached});
            break;
        case WindowState::Closing:
        default:
            _openedWindowDetail->AddOnClosing({this, onStateReached});
            break;
    }
}
void WindowSequenceAction::Kill(bool complete) {
    const std::shared_ptr<WindowDetail> window = std::exchange(_openedWindowDetail, nullptr);
    if (IsOpen(window)) window->WindowController()->CloseWindowImmediately();
    ASequenceAction::Kill(complete);
}
void WindowSequenceAction::Dispose() {
    _windowDefinition = {};
    _context = {};
    _callbackOnClosed = {};
    _callbackOnOpened = {};
    _openedWindowDetail = nullptr;
    ASequenceAction::Dispose();
}

}  // namespace Kelmar
