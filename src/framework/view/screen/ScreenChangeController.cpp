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
    OldScreen = nullptr;
    NewScreen = nullptr;
    NextScreenName.clear();
}

void AScreenChangeController::Revert() {
    _loadedOk = false;
    const bool canReturnToOldScreen = OldScreen && OldScreen->ScreenController();
    if (canReturnToOldScreen) {
        if (NewScreen && NewScreen != OldScreen) NewScreen->DisposeScreen(_manager, {});
        _manager.ActiveScreen = OldScreen;
    }
    // Despite its name, ActivateNewScreen() activates _manager.ActiveScreen. This is the old screen again, if the old screen still exists.
    if (_manager.ActiveSceneController()) ActivateNewScreen();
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
    // If the screen stayed active without a scene, the next change to this screen would try to reload the missing scene and fail.
    if (!NewScreen->IsLoaded()) _manager.ActiveScreen = nullptr;
}

void AScreenChangeController::DetachOldScreen() {
    BaseScreenController* controller = OldScreen->ScreenController();
    if (controller) controller->SetFocus(false);
    _manager.DispatchOldScreenHiddenSignal(*OldScreen);
    const Window::WindowManager* windows = _manager.WindowManager();
    if (controller && windows) controller->RemoveChildBehaviour(windows->RootViewEventBehaviour());
    if (_manager.ActiveScreen == OldScreen) _manager.ActiveScreen = nullptr;
}

Routine AScreenChangeController::UnloadOldScreenWait() {
    if (!OldScreen) co_return;
    DetachOldScreen();
    co_await OldScreen->WaitForScreenDispose(_manager);
    OldScreen = nullptr;
}
Promise<ScreenDetail*> AScreenChangeController::WhenUnloadOldScreen() {
    Promise<ScreenDetail*> unloadPromise;
    if (!OldScreen) {
        unloadPromise.Resolve(nullptr);
        return unloadPromise;
    }

    DetachOldScreen();
    OldScreen->DisposeScreen(_manager, [unloadPromise](ScreenDetail& screen) { unloadPromise.Resolve(&screen); });
    OldScreen = nullptr;
    return unloadPromise;
}

Promise<> AScreenChangeController::WhenLoadNewScreen() {
    Promise<> loadPromise;
    _manager.StartRoutine(LoadNewScreen([loadPromise] { loadPromise.Resolve(); }));
    return loadPromise;
}

Routine AScreenChangeController::LoadNewScreen(Callback<void()> onComplete) {
    const ScreenPtr screen = _manager.GetScreenDetail(NextScreenName);
    NewScreen = screen;
    if (screen->IsLoaded()) {
        onComplete();
        co_return;
    }

    // The screen may have its own priority for the loading thread. Restore the default priority afterwards.
    const LoadingPriority defaultPriority = _manager.DefaultLoadThreadPriority();
    Scenes::SetPriority(screen->ChangeLoadPriority ? screen->LoadThreadPriority : defaultPriority);
    screen->LoadScreen(_manager, /*hideLoadedScreen=*/false);
    while (!screen->IsLoaded() && !screen->LoadError()) co_await NextFrame();
    Scenes::SetPriority(defaultPriority);
    onComplete();  // also called after an error
}

static void NotifyPrepareListeners(BaseScreenController& screenController) {
    for (SceneObject* root : screenController.GetSceneObject().GetScene()->Roots())
        if (auto* listener = root->Get<IOnScreenPrepareListener>()) listener->OnScreenPrepare(screenController);
}

void AScreenChangeController::InitializeNewScreen(const ScreenParams& parameters) {
    // Show the new screen. ScreenManager updates the occlusion of the screen after the change.
    BaseScreenController& controller = *NewScreen->ScreenController();
    controller.SetOccluded(false);
    controller.SetActive(true);

    BaseScreenController* oldController = OldScreen ? OldScreen->ScreenController() : nullptr;
    if (oldController) oldController->SetFocus(false);
    _manager.ActiveScreen = NewScreen;

    controller.PrepareScreen(parameters);
    NotifyPrepareListeners(controller);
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

void AScreenChangeController::ReplaceOldScreen() {
    if (!WaitForUnloadBeforeLoad) UnloadOldScreen();  // otherwise, the old screen was closed before the new one was loaded
    ActivateNewScreen();
}

bool AScreenChangeController::CheckNewScreenValid() {
    _loadedOk = NewScreen && NewScreen->IsLoaded();
    return _loadedOk;
}

Routine AScreenChangeController::LoadOrReloadScreen() {
    const bool isSameScreen = _manager.CurrentScreenID() == NextScreenName;
    if (isSameScreen) {
        co_await ReloadScreen();
    } else {
        if (WaitForUnloadBeforeLoad) co_await UnloadOldScreenWait();
        co_await LoadNewScreen();
    }
}

Routine DefaultScreenChangeController::Run(std::string nextScreenName, ScreenParams parameters) {
    InitializeController(std::move(nextScreenName));
    NotifyActiveScreenOfClosing();

    const bool isSameScreen = _manager.CurrentScreenID() == NextScreenName;
    const int framesToWait = isSameScreen ? 0 : LoadDelay;
    co_await LoadOrReloadScreen();
    for (int frame = 0; frame < framesToWait; ++frame) co_await NextFrame();

    const bool isNewScreenLoaded = CheckNewScreenValid();
    if (isNewScreenLoaded) {
        InitializeNewScreen(parameters);
        DispatchScreenChangingSignal();
        ReplaceOldScreen();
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
