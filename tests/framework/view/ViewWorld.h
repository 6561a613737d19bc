#pragma once
#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowButtons.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

// ViewWorld is a TestWorld with the root object, a WindowManager and a ScreenManager. The test classes below record what happens to windows
// and screens in one log.
namespace Views {

inline std::string Log;
inline std::string TakeLog() { return std::exchange(Log, {}); }

class LoggingWindow : public Orvik::View::Window::BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<LoggingWindow>& type) {
        type.Base<BaseWindowController>().Callable<&LoggingWindow::LogOpening>("Greet").Callable<&LoggingWindow::LogClosing>("SeeOff");
    }
    void LogOpening(std::shared_ptr<Orvik::View::Window::WindowDetail> window) { Log += "hello " + window->WindowDefinition()->ID + " "; }
    void LogClosing(const Orvik::View::Window::WindowReturnData& data) { Log += "bye " + data.WindowDefinition->ID + " "; }
    bool FailsToClose = false, FailsToHide = false;
    std::string Id() const {  // "?" while the window is not open
        const auto window = GetOpenedWindowDetail();
        return window ? window->WindowDefinition()->ID : "?";
    }
    void PrepareToOpenWindow(const Engine::Value& context) override {
        const auto text = context.Get<std::string>();
        if (text == "fail") throw Engine::InvalidOperationError("no");
        if (text == "alone") Orvik::Core::AGame::Service<Orvik::View::Window::WindowManager>()->CloseAllWindowsImmediately();
        Log += "prepare" + text + " ";
    }
    void OnWindowOpened() override { Log += Id() + ".opened "; }
    void OnWindowReady() override { Log += Id() + ".ready "; }
    void OnWindowClosing() override {
        if (FailsToClose) throw Engine::InvalidOperationError("error while closing");
        Log += Id() + ".closing ";
    }
    void OnWindowClosed(bool onPreload) override {
        Log += onPreload ? "preloaded " : "closed ";
        if (FailsToClose) throw Engine::InvalidOperationError("error after closing");
    }
    void HideWindow() override {
        if (FailsToHide) throw Engine::InvalidOperationError("error while hiding");
    }
    void OnHide() override { HideWindow(); }
    void OnWindowFocusChange(bool hasFocus) override { Log += Id() + (hasFocus ? "+f " : "-f "); }
    void OnWindowOccludedChange(bool isOccluded) override { Log += Id() + (isOccluded ? ".covered " : ".free "); }
};

class CloseThing : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CloseThing>& type) { type.Base<AWindowBehaviour>(); }
};

// An animation that runs until the test calls FinishRunningAnimation().
class SlowSegment : public Orvik::View::Window::Animation::AWindowAnimationSegment {
public:
    using State = Orvik::View::Window::Animation::WindowAnimationState;
    static void Describe(Engine::TypeBuilder<SlowSegment>& type) { type.Base<AWindowAnimationSegment>(); }
    void SetToClosedState() override { _windowAnimationState = State::Closed; }
    void SetToOpenedState() override { _windowAnimationState = State::Opened; }
    bool StartCloseAnimation() override {
        _windowAnimationState = State::Closing;
        return true;
    }
    bool StartOpenAnimation() override {
        _windowAnimationState = State::Opening;
        return true;
    }
    void FinishAnimation() override {}
    void FinishRunningAnimation() {
        if (_windowAnimationState == State::Opening)
            OnOpenAnimationFinished();
        else
            OnCloseAnimationFinished();
    }
};

class LoggingScreen : public Orvik::View::Screen::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<LoggingScreen>& type) { type.Base<BaseScreenController>(); }
    static inline bool FailsToStart = false, FailsToLeave = false;
    void LogEvent(const std::string& event) { Log += Name() + "." + event + " "; }
    Engine::Routine InitializeScreen() override {
        co_await Engine::NextFrame();
        if (std::exchange(FailsToStart, false)) throw Engine::InvalidOperationError("error while initializing");
        LogEvent("init");
    }
    void PrepareScreen(const Orvik::View::Screen::ScreenParams& parameters) override {
        const int number = GetParam<int>(parameters);
        LogEvent("prepare" + std::to_string(number));
        if (number < 0) throw Engine::InvalidOperationError("bad screen");
    }
    void OnScreenOpened() override { LogEvent("opened"); }
    void OnScreenReady() override { LogEvent("ready"); }
    void OnScreenClosing() override {
        BaseScreenController::OnScreenClosing();
        LogEvent("closing");
        if (std::exchange(FailsToLeave, false)) throw Engine::InvalidOperationError("error while closing");
    }
    void OnScreenWillDestroy() override { LogEvent("destroy"); }
    void OnScreenFocusChange(bool hasFocus) override { LogEvent(hasFocus ? "+f" : "-f"); }
    void HandleBackKeyPress() override { LogEvent("back"); }
};

struct ViewWorld : TestWorld {
    ViewWorld() {
        Engine::RegisterType<LoggingWindow>();
        Engine::RegisterType<CloseThing>();
        Engine::RegisterType<SlowSegment>();
        Engine::RegisterType<LoggingScreen>();
        Engine::SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
        Engine::SceneObject* managers = Engine::Instantiate(Engine::Content::Load<Engine::SceneObject>("View/Managers"));
        Windows = managers->Get<Orvik::View::Window::WindowManager>();
        Screens = managers->Get<Orvik::View::Screen::ScreenManager>();
        Windows->StartRoutine(Windows->LoadingRoutine());
        Screens->StartRoutine(Screens->LoadingRoutine());
        TakeLog();
    }
    static Engine::Ref<Orvik::View::Window::WindowDefinition> Definition(std::string_view name) {
        return Engine::Content::Load<Orvik::View::Window::WindowDefinition>("View/" + std::string(name));
    }
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) RunFrame();
    }

    TemporaryDataFolder Folder;
    Orvik::View::Window::WindowManager* Windows;
    Orvik::View::Screen::ScreenManager* Screens;
};

}  // namespace Views
