#pragma once
#include "framework/view/screen/ScreenController.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Button;
}

namespace Orvik::View::Screen {

// Performs a screen change. This base class provides the steps; subclasses call them in Run(), in the order they need.
class AScreenChangeController {
public:
    explicit AScreenChangeController(ScreenManager& manager) : _manager(manager) {}
    virtual ~AScreenChangeController() = default;
    virtual Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) = 0;
    virtual void Clear();
    void Revert();  // after an error in a hook: makes the old screen active again, if it still exists

    bool WaitForUnloadBeforeLoad = false;        // unloads the old screen before the new one is loaded
    bool LoadedOk() const { return _loadedOk; }  // whether the last change has succeeded

protected:
    using ScreenPtr = std::shared_ptr<ScreenDetail>;

    void InitializeController(std::string nextScreenName);
    void NotifyActiveScreenOfClosing();
    Engine::Routine ReloadScreen();
    Engine::Routine UnloadOldScreenWait();
    void UnloadOldScreen() { WhenUnloadOldScreen(); }
    // Resolves with the old screen once it is unloaded or deactivated, or with null if there was no old screen.
    Engine::Promise<ScreenDetail*> WhenUnloadOldScreen();
    Engine::Routine LoadNewScreen(Engine::Callback<void()> onComplete = {});
    Engine::Promise<> WhenLoadNewScreen();  // also resolves if the screen cannot be loaded
    void InitializeNewScreen(const ScreenParams& parameters);
    void DispatchScreenChangingSignal();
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
    int LoadDelay = 2;  // frames to wait after loading; counts down during the change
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
