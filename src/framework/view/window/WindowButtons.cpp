#include "framework/view/window/WindowButtons.h"

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Phone.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::View::Window::Util {

void AWindowButtonBehaviour::OnShow() {
    if (auto* button = Get<Button>()) ListenWhileShown(button->SignalClicked(), {this, &AWindowButtonBehaviour::OnClicked});
}

// ---- Closing

void CloseWindowButton::Describe(TypeBuilder<CloseWindowButton>& type) {
    type.Base<AWindowBehaviour>()
        .Field<&CloseWindowButton::CloseImmediately>("CloseImmediately")
        .Field<&CloseWindowButton::ReturnValue>("ReturnValue")
        .Field<&CloseWindowButton::ReturnString>("ReturnString")
        .Field<&CloseWindowButton::ReturnInt>("ReturnInt")
        .Field<&CloseWindowButton::ReturnBool>("ReturnBool");
}
Value CloseWindowButton::GetResult() const {
    switch (ReturnValue) {
        case ReturnType::Nothing:
            return {};
        case ReturnType::String:
            return ReturnString;
        case ReturnType::Integer:
            return ReturnInt;
        case ReturnType::Bool:
            return ReturnBool;
    }
    throw ArgumentRangeError("ReturnValue", static_cast<int>(ReturnValue));
}
void CloseWindowButton::OnClicked() { CloseWindow(CloseImmediately, GetResult()); }

// ---- Opening

void OpenWindowButton::Describe(TypeBuilder<OpenWindowButton>& type) {
    type.Base<Component>()
        .Field<&OpenWindowButton::_WindowDefinition>("_WindowDefinition")
        .Field<&OpenWindowButton::_OverrideContext>("_OverrideContext")
        .Field<&OpenWindowButton::_Context>("_Context")
        .Field<&OpenWindowButton::_OpenCallbackEvents>("_OpenCallbackEvents")
        .Field<&OpenWindowButton::_CloseCallbackEvents>("_CloseCallbackEvents");
}
void OpenWindowButton::OnWake() {
    if (auto* button = Get<Button>()) button->SignalClicked().AddListener({this, &OpenWindowButton::OnClick});
}
void OpenWindowButton::OnClick() {
    auto* windows = AGame::Service<WindowManager>();
    if (!windows || !_WindowDefinition) return;
    const Value context = _OverrideContext ? Value(_Context) : Value();
    windows->OpenWindowOnRoot(_WindowDefinition, context, {this, &OpenWindowButton::CloseCallback},
                              {this, &OpenWindowButton::OpenCallback});
}
void OpenWindowButton::OpenCallback(WindowDetail& windowDetail) {
    _OpenCallbackEvents.Invoke(AGame::RequiredService<WindowManager>().GetOpenedWindow(windowDetail.UniqueID()));
}
void OpenWindowButton::CloseCallback(const WindowReturnData& windowReturnData) { _CloseCallbackEvents.Invoke(windowReturnData); }

// ---- Quitting

void QuitGameButton::Describe(TypeBuilder<QuitGameButton>& type) {
    type.Base<AWindowBehaviour>()
        .Field<&QuitGameButton::ShowConfirmationWindow>("ShowConfirmationWindow")
        .Field<&QuitGameButton::ConfirmationWindowDefinition>("ConfirmationWindowDefinition")
        .Field<&QuitGameButton::ConfirmationWindowSetup>("ConfirmationWindowSetup");
}
void QuitGameButton::OnClicked() {
    if (ShowConfirmationWindow)
        QuitGameWithConfirmation(ConfirmationWindowDefinition, ConfirmationWindowSetup);
    else
        QuitGame();
}
void QuitGameButton::QuitGame() {
    const bool isInBackground = Phone::Current().MoveToBackground();
    if (!isInBackground) Application::Quit();
}
void QuitGameButton::QuitGameWithConfirmation(Ref<WindowDefinition> windowDefinition,
                                              Ref<Util::ConfirmationWindowSetup> confirmationWindowSetup) {
    if (auto* windows = AGame::Service<WindowManager>())
        windows->OpenWindowOnRoot(windowDefinition, confirmationWindowSetup, &QuitGameButton::OnExitConfirmation);
}
void QuitGameButton::OnExitConfirmation(const WindowReturnData& windowReturnData) {
    const bool isConfirmed = windowReturnData.Result.Get<bool>();
    if (isConfirmed) QuitGame();
}

void MoveCanvasToWindowCamera::Describe(TypeBuilder<MoveCanvasToWindowCamera>& type) { type.Base<Component>(); }
void MoveCanvasToWindowCamera::OnStart() {
    const auto* windows = AGame::Service<WindowManager>();
    auto* canvas = Get<Canvas>();
    if (windows && canvas) canvas->SetWorldCamera(windows->MainCamera());
}

}  // namespace Orvik::View::Window::Util
