#include "engine/platform/Host.h"

#include <chrono>
#include <csignal>
#include <thread>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Guarded.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/AdMediation.h"
#include "engine/platform/AnalyticsSdk.h"
#include "engine/platform/Application.h"
#include "engine/platform/ApplicationState.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/NotificationCenter.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/UnsavedWarning.h"
#include "engine/platform/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/scene/Loop.h"
#include "engine/text/Localization.h"
#include "engine/ui/Pointer.h"

namespace Engine {
namespace {

ApplicationState& State() { return ApplicationState::Shared(); }

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
void SleepUntil(double time) {
    if (const double left = time - Now(); left > 0) std::this_thread::sleep_for(std::chrono::duration<double>(left));
}

// While the program runs, the system's request to end it is a request to quit.
class EndSignals {
public:
    EndSignals() {
        _asked = 0;
        for (std::size_t i = 0; i < std::size(_signals); ++i) {
            _before[i] = std::signal(_signals[i], [](int) { _asked = 1; });
            // Whoever started the game lets it outlive this signal.
            if (_before[i] == SIG_IGN) std::signal(_signals[i], SIG_IGN);
        }
    }
    ~EndSignals() {
        for (std::size_t i = 0; i < std::size(_signals); ++i) std::signal(_signals[i], _before[i]);
    }
    static bool TakeAsked() {
        const bool isAsked = _asked != 0;
        _asked = 0;
        return isAsked;
    }

private:
    static constexpr int _signals[] = {SIGTERM, SIGINT, SIGHUP};
    static inline volatile std::sig_atomic_t _asked = 0;
    void (*_before[std::size(_signals)])(int);
};

void StepServices(double realSeconds) {
    Guarded([] { NotificationCenter::Current().Step(DateTime::Now()); });
    Guarded([&] { AdMediation::Current().Step(realSeconds); });
    Guarded([] { AnalyticsSdk::Current().Step(); });
}

}  // namespace

Host::Host(HostSetup setup, Callback<void(double)> frame) : _frame(std::move(frame)) {
    State().Setup = std::move(setup);
    if (State().Setup.Display == HostDisplay::Window) ClaimDataFolder();
    if (!IsNetworkReachable()) Log::Info("There is no network; the game runs without it.");
    if (State().Setup.Display == HostDisplay::None) return;
    _window = std::make_unique<Window>(State().Setup);
    if (!_window->IsSeen() || GraphicsDevice::IsOpen()) return;
    Window::ShowMessage(State().Setup.ProductName, Localization::Translate("Start/NoGraphics"));
    throw InvalidOperationError("Nobody could see the game.");
}

Host::~Host() = default;

void Host::ClaimDataFolder() {
    _claim = std::make_unique<DataFolderClaim>();
    if (_claim->IsGranted()) return;
    const std::string& name = State().Setup.ProductName;
    Log::Error(name + " is running already. Two games would overwrite each other's progress.");
    Window::ShowMessage(name, Localization::Translate("Saves/TwoGames"));
    throw InvalidOperationError("The second game ends.");
}

void Host::KeepDataFolder() {
    static constexpr double patience = 10;  // a disk may be full for a moment
    _claim->Renew();
    if (!_claim->IsGranted()) StopSaving(IoError("somebody exchanged the data folder"));
    const std::string reason = WhyNothingIsSaved(patience);
    std::string_view news;
    if (!reason.empty()) news = WhySavingStopped().empty() ? "Saves/Failing" : _claim->IsGranted() ? "Saves/Stopped" : "Saves/Exchanged";
    if (std::exchange(_toldOfSaving, news) == news || news.empty()) return;
    Window::ShowMessage(State().Setup.ProductName, Localization::Translate(news) + (_claim->IsGranted() ? "\n\n" + reason : ""));
}

void Host::Run() {
    const EndSignals signals;
    double last = Now() - FrameSeconds();
    _deadline = Now();
    while (!_hasQuit) {
        if (EndSignals::TakeAsked()) Application::Quit();
        if (IsAsleep()) {
            Sleep();
            last = Now() - FrameSeconds();
            _deadline = Now();
            _isPictureDue = true;
            continue;
        }
        const double now = Now();
        Step(now - std::exchange(last, now));
        if (!_hasQuit && !State().IsQuitAsked) AwaitNextFrame();
    }
}

void Host::Step(double realSeconds) {
    if (_hasQuit) return;
    TakeEvents();
    if (IsAsleep()) return;

    if (_claim) KeepDataFolder();
    const bool isLast = State().IsQuitAsked;
    ChangePause(_isMinimized || isLast, realSeconds);
    HandOnInput();
    HandOnWishes();
    StepServices(realSeconds);
    const bool isDrawn = _isPictureDue && !_isPaused;
    // What nobody sees is drawn only when somebody reads it.
    if (_window && _window->IsSeen()) Graphics::SetDrawing(isDrawn ? DrawingMode::Always : DrawingMode::OnDemand);
    Guarded([&] { _frame(realSeconds); });
    if (_window && isDrawn) GraphicsDevice::Present();
    if (isLast) ShutDown();
}

void Host::SetMinimized(bool minimized) { _isMinimized = minimized; }

void Host::SetBackKey(bool down) {
    if (down == std::exchange(_isBackKeyDown, down)) return;  // a key that is held down repeats
    (down ? _wasBackKeyPressed : _wasBackKeyReleased) = true;
}

// Between two pauses no frame runs, unless the program works in the background.
bool Host::IsAsleep() const { return _isPaused && _isMinimized && !State().RunsInBackground && !State().IsQuitAsked; }

double Host::FrameSeconds() const {
    const int target = State().TargetFrameRate;
    return 1.0 / (target >= 1 ? target : Screen().RefreshRate);
}

void Host::TakeEvents() {
    if (!_window) return;
    using Kind = WindowEvent::Kind;
    const std::size_t known = _events.size();
    _window->TakeEvents(_events);
    for (std::size_t i = known; i < _events.size(); ++i) {
        const WindowEvent& event = _events[i];
        if (event.What == Kind::Minimized || event.What == Kind::Restored) SetMinimized(event.What == Kind::Minimized);
        if (event.What == Kind::BackKeyDown || event.What == Kind::BackKeyUp) SetBackKey(event.What == Kind::BackKeyDown);
        if (event.What == Kind::Closed) Application::Quit();
    }
}

void Host::ChangePause(bool paused, double& realSeconds) {
    if (paused == _isPaused) return;
    _isPaused = paused;
    if (!paused) realSeconds = FrameSeconds();  // not the time of the absence
    Guarded([&] { State().Paused.Dispatch(paused); });
}

void Host::HandOnInput() {
    using Kind = WindowEvent::Kind;
    State().IsBackKeyPressed = std::exchange(_wasBackKeyPressed, false);
    State().IsBackKeyReleased = std::exchange(_wasBackKeyReleased, false);
    for (const WindowEvent& event : _events) {
        Guarded([&] {
            switch (event.What) {
                case Kind::Press:
                    return Pointer::Press(event.Position, event.Button);
                case Kind::Move:
                    return Pointer::Move(event.Position);
                case Kind::Release:
                    return Pointer::Release(event.Position, event.Button);
                case Kind::Typed:
                    return State().Typed.Dispatch(event.Text);
                case Kind::LowMemory:
                    return State().LowMemory.Dispatch();
                default:
                    return;
            }
        });
    }
    _events.clear();
}

void Host::HandOnWishes() {
    if (!_window) return;
    const ApplicationState& state = State();
    const bool isKeptAwake = state.IsKeptAwake && !_isPaused;  // a game that nobody sees lets the screen go dark
    if (isKeptAwake != std::exchange(_isKeptAwake, isKeptAwake)) _window->SetKeptAwake(isKeptAwake);
    if (state.IsTyping != std::exchange(_isTyping, state.IsTyping)) _window->SetTyping(state.IsTyping);
}

void Host::Sleep() {
    static constexpr int milliseconds = 100;  // the system may also ask to end the program, which is no event
    if (_window)
        _window->AwaitEvent(milliseconds);
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    TakeEvents();
}

// The display sets the pace where it can: with a second clock of the same rate both would beat against each other.
void Host::AwaitNextFrame() {
    const bool isDisplayFaster = Screen().RefreshRate * FrameSeconds() > 1.001;
    const bool isPacedByDisplay = !_isPaused && _window && _window->IsPacedByDisplay() && !isDisplayFaster;
    const bool isHurried = std::exchange(State().IsHurried, false);
    // Some drivers only say that they wait for it: no picture comes sooner than half a frame after the last.
    if (isPacedByDisplay && !isHurried) SleepUntil(_deadline - FrameSeconds() / 2);
    const double now = Now();
    if (_isPictureDue) {
        _deadline = (isPacedByDisplay ? now : _deadline) + FrameSeconds();
        if (now > _deadline + FrameSeconds()) _deadline = now;  // more than one frame late: no race to make up for it
    }
    _isPictureDue = !isHurried || now >= _deadline;
    if (!isHurried && !isPacedByDisplay) SleepUntil(_deadline);
}

void Host::ShutDown() {
    Guarded([] { State().Quitting.Dispatch(); });
    Loop::Stop();
    Guarded([] { Preferences::Save(); });
    ResetProcessState();
    _hasQuit = true;
}

}  // namespace Engine
