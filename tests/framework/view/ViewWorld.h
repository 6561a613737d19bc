#pragma once
#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Canvas.h"
#include "framework/core/AGame.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowButtons.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

// A game's root with a window manager and a screen manager; everything that happens to windows and screens is in one log.
namespace Views {

inline std::string Log;
inline std::string TakeLog() { return std::exchange(Log, {}); }

class LoggingWindow : public Orvik::View::Window::BaseWindowController {
public:
    static void Describe(Engine::TypeBuilder<LoggingWindow>& type) {
        type.Base<BaseWindowController>().Callable<&LoggingWindow::Greet>("Greet").Callable<&LoggingWindow::SeeOff>("SeeOff");
    }
    void Greet(std::shared_ptr<Orvik::View::Window::WindowDetail> window) { Log += "hello " + window->WindowDefinition()->ID + " "; }
    void SeeOff(const Orvik::View::Window::WindowReturnData& data) { Log += "bye " + data.WindowDefinition->ID + " "; }
    bool FailsToClose = false, FailsToHide = false;
    std::string Id() const { return GetOpenedWindowDetail() ? GetOpenedWindowDetail()->WindowDefinition()->ID : "?"; }
    void PrepareToOpenWindow(const Engine::Value& context) override {
        if (context.Get<std::string>() == "fail") throw Engine::InvalidOperationError("no");
        if (context.Get<std::string>() == "alone")
            Orvik::Core::AGame::Service<Orvik::View::Window::WindowManager>()->CloseAllWindowsImmediately();
        Log += "prepare" + context.Get<std::string>() + " ";
    }
    void OnWindowOpened() override { Log += Id() + ".opened "; }
    void OnWindowReady() override { Log += Id() + ".ready "; }
    void OnWindowClosing() override {
        if (FailsToClose) throw Engine::InvalidOperationError("no farewell");
        Log += Id() + ".closing ";
    }
    void OnWindowClosed(bool onPreload) override {
        Log += onPreload ? "preloaded " : "closed ";
        if (FailsToClose) throw Engine::InvalidOperationError("not gone");
    }
    void HideWindow() override {
        if (FailsToHide) throw Engine::InvalidOperationError("not hidden");
    }
    void OnHide() override { HideWindow(); }
    void OnWindowFocusChange(bool hasFocus) override { Log += Id() + (hasFocus ? "+f " : "-f "); }
    void OnWindowOccludedChange(bool isOccluded) override { Log += Id() + (isOccluded ? ".covered " : ".free "); }
};

class CloseThing : public Orvik::View::Window::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CloseThing>& type) { type.Base<AWindowBehaviour>(); }
};

class SlowSegment : public Orvik::View::Window::Animation::AWindowAnimationSegment {  // ends when it is told so
public:
    using State = Orvik::View::Window::Animation::WindowAnimationState;
    static void Describe(Engine::TypeBuilder<SlowSegment>& type) { type.Base<AWindowAnimationSegment>(); }
    void SetToClosedState() override { _windowAnimationState = State::Closed; }
    void SetToOpenedState() override { _windowAnimationState = State::Opened; }
    bool StartCloseAnimation() override { return _windowAnimationState = State::Closing, true; }
    bool StartOpenAnimation() override { return _windowAnimationState = State::Opening, true; }
    void FinishAnimation() override {}
    void End() { _windowAnimationState == State::Opening ? OnOpenAnimationFinished() : OnCloseAnimationFinished(); }
};

class LoggingScreen : public Orvik::View::Screen::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<LoggingScreen>& type) { type.Base<BaseScreenController>(); }
    static inline bool FailsToStart = false, FailsToLeave = false;
    void Say(const std::string& what) { Log += Name() + "." + what + " "; }
    Engine::Routine InitializeScreen() override {
        co_await Engine::NextFrame();
        if (std::exchange(FailsToStart, false)) throw Engine::InvalidOperationError("no start");
        Say("init");
    }
    void PrepareScreen(const Orvik::View::Screen::ScreenParams& list) override {
        Say("prepare" + std::to_string(GetParam<int>(list)));
        if (GetParam<int>(list) < 0) throw Engine::InvalidOperationError("bad screen");
    }
    void OnScreenOpened() override { Say("opened"); }
    void OnScreenReady() override { Say("ready"); }
    void OnScreenClosing() override {
        BaseScreenController::OnScreenClosing();
        Say("closing");
        if (std::exchange(FailsToLeave, false)) throw Engine::InvalidOperationError("no farewell");
    }
    void OnScreenWillDestroy() override { Say("destroy"); }
    void OnScreenFocusChange(bool hasFocus) override { Say(hasFocus ? "+f" : "-f"); }
    void HandleBackKeyPress() override { Say("back"); }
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
    void Frames(int count) {
        while (count-- > 0) RunFrame();
    }

    TemporaryDataFolder Folder;
    Orvik::View::Window::WindowManager* Windows;
    Orvik::View::Screen::ScreenManager* Screens;
};

}  // namespace Views
