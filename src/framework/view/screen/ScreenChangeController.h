#pragma once
#include "framework/view/screen/ScreenController.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Button;
}

namespace Orvik::View::Screen {

// Changes from one screen to another. This base class provides the steps of a change; subclasses call them in Run(), in their own order.
class AScreenChangeController {
public:
    explicit AScreenChangeController(ScreenManager& manager) : _manager(manager) {}
    virtual ~AScreenChangeController() = default;
    virtual Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) = 0;
    virtual void Clear();
    void Revert();  // called after an exception; makes the old screen active again, unless the old screen has been destroyed

    bool WaitForUnloadBeforeLoad = false;        // if true, the old screen is closed before the new one is loaded
    bool LoadedOk() const { return _loadedOk; }  // false if the last change has failed

protected:
    using ScreenPtr = std::shared_ptr<ScreenDetail>;

    void InitializeController(std::string nextScreenName);
    void NotifyActiveScreenOfClosing();
    Engine::Routine ReloadScreen();
    Engine::Routine LoadOrReloadScreen();  // reloads the new screen if the new screen is already active
    Engine::Routine UnloadOldScreenWait();
    void UnloadOldScreen() { WhenUnloadOldScreen(); }
    // Starts to unload or deactivate the old screen. At the end, the promise is resolved with the old screen, or with null if there was no
    // old screen.
    Engine::Promise<ScreenDetail*> WhenUnloadOldScreen();
    Engine::Routine LoadNewScreen(Engine::Callback<void()> onComplete = {});
    Engine::Promise<> WhenLoadNewScreen();  // the promise is also resolved if the screen cannot be loaded
    void InitializeNewScreen(const ScreenParams& parameters);
    void DispatchScreenChangingSignal();
    void ReplaceOldScreen();  // closes the old screen unless it is already closed, then activates the new screen
    void ActivateNewScreen();
    bool CheckNewScreenValid();
    void DetachOldScreen();

    ScreenManager& _manager;
    ScreenPtr OldScreen, NewScreen;
    std::string NextScreenName;
    bool _loadedOk = true;
};

class DefaultScreenChangeController : public AScreenChangeController {
public:
    using AScreenChangeController::AScreenChangeController;
    Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) override;
    int LoadDelay = 2;  // frames to wait after loading; not used when the active screen is reloaded
};

namespace Utils {

class ChangeScreenButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ChangeScreenButton>& type);

protected:
    void OnWake() override;

private:
    void OnClick();
    std::string ScreenID;
    Engine::Ref<Engine::Button> _button;
};

}  // namespace Utils
}  // namespace Orvik::View::Screen
