#pragma once
#include <memory>
#include <optional>

#include "framework/core/AGame.h"

namespace Orvik::Core::Events {
class EventAggregator;
}
namespace Orvik::Utils {
class ObjectPools;
}
namespace Orvik::View::Screen {
class ScreenManager;
}
namespace Orvik::View::Window {
class WindowManager;
}

namespace Kelmar {

// The game's root object. From its wake on the event bus and the object pools are registered, and the managers of the template
// "LevelServiceManagers" live below it. These four are at hand without a search; the managers are none before they registered.
class KelmarGame : public Orvik::Core::AGame {
public:
    static void Describe(Engine::TypeBuilder<KelmarGame>& type);
    KelmarGame();
    ~KelmarGame() override;

    static KelmarGame* Instance();  // a root of another class: InvalidCastError
    static bool TryGetInstance(KelmarGame*& instance) { return (instance = Instance()) != nullptr; }
    static Orvik::Core::Events::EventAggregator& EventAggregator();  // these two without a root: NullReferenceError
    static Orvik::Utils::ObjectPools& ObjectPools();
    static Orvik::View::Screen::ScreenManager* ScreenMgr();
    static Orvik::View::Window::WindowManager* WindowMgr();

    bool UseKeepAcrossScenes() const override { return true; }
    bool IsFirstOpenInCurrentVersion() const override;  // asked once the saves are loaded
    void CountOpen();                                   // by then; the answer above holds for the whole run

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    void SetScreenManager(Engine::Ref<Orvik::View::Screen::ScreenManager> manager) { _screenManager = manager; }
    void SetWindowManager(Engine::Ref<Orvik::View::Window::WindowManager> manager) { _windowManager = manager; }

    std::shared_ptr<Orvik::Utils::ObjectPools> _objectPools;
    std::shared_ptr<Orvik::Core::Events::EventAggregator> _eventAggregator;
    Engine::Ref<Orvik::View::Screen::ScreenManager> _screenManager;
    Engine::Ref<Orvik::View::Window::WindowManager> _windowManager;
    std::optional<bool> _isFirstOpen;  // none: not counted yet
};

}  // namespace Kelmar
