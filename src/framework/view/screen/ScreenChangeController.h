#pragma once
#include "framework/view/screen/ScreenController.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Button;
}

// One screen change, step by step. The base offers the steps, a controller's Run puts them in order.
namespace Orvik::View::Screen {

class AScreenChangeController {
public:
    explicit AScreenChangeController(ScreenManager& manager) : _manager(manager) {}
    virtual ~AScreenChangeController() = default;
    virtual Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) = 0;
    virtual void Clear();
    void Revert();  // a hook of the new screen failed: the old one goes on, if it is still there

    bool WaitForUnloadBeforeLoad = false;        // the old screen is gone before the new one loads
    bool LoadedOk() const { return _loadedOk; }  // of the last change

protected:
    using Record = std::shared_ptr<ScreenDetail>;

    void InitializeController(std::string nextScreenName);
    void NotifyActiveScreenOfClosing();
    Engine::Routine ReloadScreen();
    Engine::Routine UnloadOldScreenWait();
    void UnloadOldScreen() { WhenUnloadOldScreen(); }
    Engine::Promise<ScreenDetail*> WhenUnloadOldScreen();  // resolved with it once it is gone or switched off; none: there was none
    Engine::Routine LoadNewScreen(Engine::Callback<void()> onComplete = {});
    Engine::Promise<> WhenLoadNewScreen();  // loaded or failed
    void InitializeNewScreen(const ScreenParams& parameters);
    void DispatchScreenChangingSignal();
    void ActivateNewScreen();
    bool CheckNewScreenValid();
    void HideOldScreen();

    ScreenManager& _manager;
    Record OldScreen, NewScreen;
    std::string NextScreenName;
    bool _loadedOk = true;
};

class DefaultScreenChangeController : public AScreenChangeController {
public:
    using AScreenChangeController::AScreenChangeController;
    Engine::Routine Run(std::string nextScreenName, ScreenParams parameters) override;
    int LoadDelay = 2;  // frames after the load; counted down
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
