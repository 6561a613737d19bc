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

// The root object of this game. When the root object wakes, it registers the event bus and the object pools, and instantiates the template
// "LevelServiceManagers" below itself. The static functions give direct access to some services.
class KelmarGame : public Orvik::Core::AGame {
public:
    static void Describe(Engine::TypeBuilder<KelmarGame>& type);
    KelmarGame();
    ~KelmarGame() override;

    static KelmarGame* Instance();  // throws InvalidCastError if the root object is of another class
    static bool TryGetInstance(KelmarGame*& instance) {
        instance = Instance();
        return instance != nullptr;
    }
    static Orvik::Core::Events::EventAggregator& EventAggregator();  // throws NullReferenceError without a root object
    static Orvik::Utils::ObjectPools& ObjectPools();                 // throws NullReferenceError without a root object
    static Orvik::View::Screen::ScreenManager* ScreenMgr();          // null until the manager is registered
    static Orvik::View::Window::WindowManager* WindowMgr();          // null until the manager is registered

    bool UseKeepAcrossScenes() const override { return true; }
    bool IsFirstOpenInCurrentVersion() const override;  // reads the saves, so they must be loaded first
    // Counts this start of the game and saves the version. IsFirstOpenInCurrentVersion() keeps its result until the game ends.
    void RecordAppOpen();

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
    std::optional<bool> _isFirstOpen;  // result of IsFirstOpenInCurrentVersion() before RecordAppOpen() changed the saves
};

}  // namespace Kelmar
