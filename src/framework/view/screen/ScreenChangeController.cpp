#include "framework/view/screen/ScreenChangeController.h"

#include "engine/core/TryOrLog.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/view/screen/ScreenManager.h"

using namespace Engine;

namespace Orvik::View::Screen {

void AScreenChangeController::InitializeController(std::string nextScreenName) {
    _loadedOk = true;
    NewScreen = nullptr;
    NextScreenName = std::move(nextScreenName);
    OldScreen = _manager.ActiveScreen;
}

void AScreenChangeController::Clear() {
    NewScreen = OldScreen = nullptr;
    NextScreenName.clear();
}

void AScreenChangeController::Revert() {
    _loadedOk = false;
    if (OldScreen && OldScreen->ScreenController()) {
        if (NewScreen && NewScreen != OldScreen) NewScreen->DisposeScreen(_manager, {});
        _manager.ActiveScreen = OldScreen;
    }
    if (_manager.ActiveSceneController()) ActivateNewScreen();  // without an old screen, the new one stays active
}

void AScreenChangeController::NotifyActiveScreenOfClosing() {
    BaseScreenController* controller = _manager.ActiveSceneController();
    if (!controller) return;
    TryOrLog([&] { controller->OnScreenClosing(); }, controller);
    if (_manager.ActiveScreen->IsGoingToBeUnloaded(_manager)) TryOrLog([&] { controller->OnScreenWillDestroy(); }, controller);
}

Routine AScreenChangeController::ReloadScreen() {
    NewScreen = _manager.GetScreenDetail(NextScreenName);
    OldScreen = nullptr;
    co_await NewScreen->ReloadScene(ScreenDetail::ReloadMode::UnloadAsyncAndLoadWaitForBoth);
    if (!NewScreen->IsLoaded()) _manager.ActiveScreen = nullptr;  // the next change to this screen must load it, not reload it
}

void AScreenChangeController::DetachOldScreen() {
    BaseScreenController* controller = OldScreen->ScreenController();
    if (controller) controller->SetFocus(false);
    _manager.DispatchOldScreenHiddenSignal(*OldScreen);
    if (controller && _manager.WindowManager()) controller->RemoveChildBehaviour(_manager.WindowManager()->RootViewEventBehaviour());
    if (_manager.ActiveScreen == OldScreen) _manager.ActiveScreen = nullptr;
}

Routine AScreenChangeController::UnloadOldScreenWait() {
    if (!OldScreen) co_return;
    DetachOldScreen();
    co_await OldScreen->WaitForScreenDispose(_manager);
    OldScreen = nullptr;
}
Promise<ScreenDetail*> AScreenChangeController::WhenUnloadOldScreen() {
    const Promise<ScreenDetail*> disposed;
    if (OldScreen) {
        DetachOldScreen();
        OldScreen->DisposeScreen(_manager, [disposed](ScreenDetail& screen) { disposed.Resolve(&screen); });
        OldScreen = nullptr;
    } else {
        disposed.Resolve(nullptr);
    }
    return disposed;
}

Promise<> AScreenChangeController::WhenLoadNewScreen() {
    const Promise<> loaded;
    _manager.StartRoutine(LoadNewScreen([loaded] { loaded.Resolve(); }));
    return loaded;
}

Routine AScreenChangeController::LoadNewScreen(Callback<void()> onComplete) {
    const ScreenPtr screen = _manager.GetScreenDetail(NextScreenName);
    NewScreen = screen;
    if (screen->IsLoaded()) co_return onComplete();
    Scenes::SetPriority(screen->ChangeLoadPriority ? screen->LoadThreadPriority : _manager.DefaultLoadThreadPriority());
    screen->LoadScreen(_manager, false);
    while (!screen->IsLoaded() && !screen->LoadError()) co_await NextFrame();
    Scenes::SetPriority(_manager.DefaultLoadThreadPriority());
    onComplete();
}

void AScreenChangeController::InitializeNewScreen(const ScreenParams& parameters) {
    BaseScreenController& controller = *NewScreen->ScreenController();
    controller.SetOccluded(false);  // may still be set from the last visit; ScreenManager sets the current value after the change
    controller.SetActive(true);
    if (OldScreen && OldScreen->ScreenController()) OldScreen->ScreenController()->SetFocus(false);
    _manager.ActiveScreen = NewScreen;
    controller.PrepareScreen(parameters);
    for (SceneObject* root : controller.GetSceneObject().GetScene()->Roots())
        if (auto* listener = root->Get<IOnScreenPrepareListener>()) listener->OnScreenPrepare(controller);
    _manager.DispatchNewScreenShownSignal(*NewScreen);
}

void AScreenChangeController::DispatchScreenChangingSignal() {
    _manager.DispatchScreenStartChangingSignal({NextScreenName, OldScreen ? OldScreen->ScreenName : std::string()});
}

void AScreenChangeController::ActivateNewScreen() {
    _manager.ActiveScreen->SetAsActiveScreen();
    auto* windows = _manager.WindowManager();
    if (windows && windows->RootViewEventBehaviour())
        _manager.ActiveSceneController()->AddChildBehaviour(*windows->RootViewEventBehaviour());
}

bool AScreenChangeController::CheckNewScreenValid() {
    _loadedOk = NewScreen && NewScreen->IsLoaded();
    return _loadedOk;
}

Routine DefaultScreenChangeController::Run(std::string nextScreenName, ScreenParams parameters) {
    InitializeController(std::move(nextScreenName));
    NotifyActiveScreenOfClosing();
    if (_manager.CurrentScreenID() == NextScreenName) {
        co_await ReloadScreen();
    } else {
        if (WaitForUnloadBeforeLoad) co_await UnloadOldScreenWait();
        co_await LoadNewScreen();
        for (; LoadDelay > 0; --LoadDelay) co_await NextFrame();
    }
    if (CheckNewScreenValid()) {
        InitializeNewScreen(parameters);
        DispatchScreenChangingSignal();
        if (!WaitForUnloadBeforeLoad) UnloadOldScreen();
        ActivateNewScreen();
    }
    Clear();
}

// ---- ChangeScreenButton

namespace Utils {

void ChangeScreenButton::Describe(TypeBuilder<ChangeScreenButton>& type) {
    type.Base<Component>().Field<&ChangeScreenButton::ScreenID>("ScreenID");
}
void ChangeScreenButton::OnWake() {
    _button = Get<Button>();
    if (_button) _button->SignalClicked().AddListener({this, &ChangeScreenButton::OnClick});
}
void ChangeScreenButton::OnClick() {
    if (auto* screens = Core::AGame::Service<ScreenManager>()) screens->ChangeScreen(ScreenID);
}

}  // namespace Utils
}  // namespace Orvik::View::Screen
