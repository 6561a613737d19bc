#include "engine/platform/Host.h"

#include <chrono>
#include <csignal>
#include <thread>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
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

ApplicationState& State() { return ApplicationState::Instance(); }

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
void SleepUntil(double time) {
    if (const double remaining = time - Now(); remaining > 0) std::this_thread::sleep_for(std::chrono::duration<double>(remaining));
}

// While this object exists, signals such as SIGTERM do not end the program at once. Host::Run() quits the game instead.
class EndSignals {
public:
    EndSignals() {
        _isRequested = 0;
        for (std::size_t i = 0; i < std::size(_signals); ++i) {
            _previousHandlers[i] = std::signal(_signals[i], [](int) { _isRequested = 1; });
            // A signal that the starting program has made ignored stays ignored, as nohup needs it.
            if (_previousHandlers[i] == SIG_IGN) std::signal(_signals[i], SIG_IGN);
        }
    }
    ~EndSignals() {
        for (std::size_t i = 0; i < std::size(_signals); ++i) std::signal(_signals[i], _previousHandlers[i]);
    }
    static bool TakeRequest() {
        const bool isRequested = _isRequested != 0;
        _isRequested = 0;
        return isRequested;
    }

private:
    static constexpr int _signals[] = {SIGTERM, SIGINT, SIGHUP};
    static inline volatile std::sig_atomic_t _isRequested = 0;
    void (*_previousHandlers[std::size(_signals)])(int);
};

void StepServices(double realSeconds) {
    TryOrLog([] { NotificationCenter::Current().Step(DateTime::Now()); });
    TryOrLog([&] { AdMediation::Current().Step(realSeconds); });
    TryOrLog([] { AnalyticsSdk::Current().Step(); });
}

}  // namespace

Host::Host(HostSetup setup, Callback<void(double)> frame) : _frame(std::move(frame)) {
    State().Setup = std::move(setup);
    if (State().Setup.Display == HostDisplay::Window) LockDataFolder();
    if (!IsNetworkReachable()) Log::Info("There is no network; the game runs without it.");
    if (State().Setup.Display == HostDisplay::None) return;
    _window = std::make_unique<Window>(State().Setup);
    if (!_window->IsVisible() || GraphicsDevice::IsOpen()) return;
    Window::ShowMessage(State().Setup.ProductName, Localization::Translate("Start/NoGraphics"));
    throw InvalidOperationError("The game cannot draw anything.");
}

Host::~Host() = default;

void Host::LockDataFolder() {
    _dataFolderLock = std::make_unique<DataFolderLock>();
    if (_dataFolderLock->IsAccessGranted()) return;
    const std::string& name = State().Setup.ProductName;
    Log::Error(name + " is running already. Two games would overwrite each other's progress.");
    Window::ShowMessage(name, Localization::Translate("Saves/TwoGames"));
    throw InvalidOperationError("Another game uses the data folder.");
}

void Host::ReportSavingProblems() {
    static constexpr double toleratedSeconds = 10;  // a disk may be full for a moment
    _dataFolderLock->Renew();
    if (!_dataFolderLock->IsAccessGranted()) StopSaving(IoError("the data folder has been replaced by another one"));
    const std::string reason = PersistentSavingError(toleratedSeconds);
    std::string_view message;
    if (!reason.empty()) {
        if (!_dataFolderLock->IsAccessGranted())
            message = "Saves/Exchanged";
        else
            message = WhySavingStopped().empty() ? "Saves/Failing" : "Saves/Stopped";
    }
    if (message == _savingMessage) return;
    _savingMessage = message;
    if (message.empty()) return;
    std::string text = Localization::Translate(message);
    if (_dataFolderLock->IsAccessGranted()) text += "\n\n" + reason;
    Window::ShowMessage(State().Setup.ProductName, text);
}

void Host::Run() {
    const EndSignals signals;
    double last = Now() - TargetFrameSeconds();
    _deadline = Now();
    while (!_hasQuit) {
        if (EndSignals::TakeRequest()) Application::Quit();
        if (IsAsleep()) {
            Sleep();
            last = Now() - TargetFrameSeconds();
            _deadline = Now();
            _shouldDrawFrame = true;
            continue;
        }
        const double now = Now();
        const double elapsed = now - last;
        last = now;
        Step(elapsed);
        if (!_hasQuit && !State().IsQuitRequested) WaitForNextFrame();
    }
}

void Host::Step(double realSeconds) {
    if (_hasQuit) return;
    PollEvents();
    if (IsAsleep()) return;

    if (_dataFolderLock) ReportSavingProblems();
    const bool isLast = State().IsQuitRequested;
    SetPaused(_isMinimized || isLast, realSeconds);
    DispatchInput();
    UpdateWindow();
    StepServices(realSeconds);
    const bool isDrawn = _shouldDrawFrame && !_isPaused;
    // A frame that is not shown is drawn only if its picture is read.
    if (_window && _window->IsVisible()) Graphics::SetDrawingMode(isDrawn ? DrawingMode::Always : DrawingMode::OnDemand);
    TryOrLog([&] { _frame(realSeconds); });
    if (_window && isDrawn) GraphicsDevice::Present();
    if (isLast) ShutDown();
}

void Host::SetMinimized(bool minimized) { _isMinimized = minimized; }

void Host::SetBackKeyDown(bool down) {
    if (down == _isBackKeyDown) return;  // a key that is held down sends repeated events
    _isBackKeyDown = down;
    if (down)
        _wasBackKeyPressed = true;
    else
        _wasBackKeyReleased = true;
}

// In the background, only one more frame runs, which raises SignalPaused(true), unless the game RunsInBackground().
bool Host::IsAsleep() const { return _isPaused && _isMinimized && !State().RunsInBackground && !State().IsQuitRequested; }

double Host::TargetFrameSeconds() const {
    const int target = State().TargetFrameRate;
    return 1.0 / (target >= 1 ? target : Screen().RefreshRate);
}

void Host::PollEvents() {
    if (!_window) return;
    using Kind = WindowEvent::Kind;
    const std::size_t firstNew = _events.size();
    _window->PollEvents(_events);
    for (std::size_t i = firstNew; i < _events.size(); ++i) {
        const WindowEvent& event = _events[i];
        if (event.What == Kind::Minimized || event.What == Kind::Restored) SetMinimized(event.What == Kind::Minimized);
        if (event.What == Kind::BackKeyDown || event.What == Kind::BackKeyUp) SetBackKeyDown(event.What == Kind::BackKeyDown);
        if (event.What == Kind::Closed) Application::Quit();
    }
}

void Host::SetPaused(bool paused, double& realSeconds) {
    if (paused == _isPaused) return;
    _isPaused = paused;
    if (!paused) realSeconds = TargetFrameSeconds();  // the time in the background does not count
    TryOrLog([&] { State().Paused.Dispatch(paused); });
}

void Host::DispatchInput() {
    using Kind = WindowEvent::Kind;
    State().IsBackKeyPressed = std::exchange(_wasBackKeyPressed, false);
    State().IsBackKeyReleased = std::exchange(_wasBackKeyReleased, false);
    for (const WindowEvent& event : _events) {
        TryOrLog([&] {
            switch (event.What) {
                case Kind::Press:
                    return Pointer::Press(event.Position, event.Button);
                case Kind::Move:
                    return Pointer::Move(event.Position);
                case Kind::Release:
                    return Pointer::Release(event.Position, event.Button);
                case Kind::TextInput:
                    return State().TextInput.Dispatch(event.Text);
                case Kind::LowMemory:
                    return State().LowMemory.Dispatch();
                default:
                    return;
            }
        });
    }
    _events.clear();
}

void Host::UpdateWindow() {
    if (!_window) return;
    const ApplicationState& state = State();
    const bool isKeptAwake = state.IsScreenKeptOn && !_isPaused;  // a paused game lets the system turn off the screen
    if (isKeptAwake != _isScreenKeptOn) _window->SetScreenKeptOn(isKeptAwake);
    if (state.IsTextInputActive != _isTextInputActive) _window->SetTextInputActive(state.IsTextInputActive);
    _isScreenKeptOn = isKeptAwake;
    _isTextInputActive = state.IsTextInputActive;
}

void Host::Sleep() {
    static constexpr int milliseconds = 100;  // wakes up regularly, because signals such as SIGTERM are no window events
    if (_window)
        _window->WaitForWindowEvent(milliseconds);
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    PollEvents();
}

// If showing a picture waits for the display, that alone sets the frame rate: an additional timer of the same rate would make it uneven.
void Host::WaitForNextFrame() {
    const bool isDisplayFaster = Screen().RefreshRate * TargetFrameSeconds() > 1.001;
    const bool isPacedByDisplay = !_isPaused && _window && _window->IsVSyncEnabled() && !isDisplayFaster;
    const bool isHurried = std::exchange(State().IsWaitForNextFrameSkipped, false);
    // Some drivers claim to wait for the display but do not. So each picture comes at least half a frame after the last one.
    if (isPacedByDisplay && !isHurried) SleepUntil(_deadline - TargetFrameSeconds() / 2);
    const double now = Now();
    if (_shouldDrawFrame) {
        _deadline = (isPacedByDisplay ? now : _deadline) + TargetFrameSeconds();
        if (now > _deadline + TargetFrameSeconds()) _deadline = now;  // more than one frame late: does not try to catch up
    }
    _shouldDrawFrame = !isHurried || now >= _deadline;
    if (!isHurried && !isPacedByDisplay) SleepUntil(_deadline);
}

void Host::ShutDown() {
    TryOrLog([] { State().Quitting.Dispatch(); });
    Loop::Stop();
    TryOrLog([] { Preferences::Save(); });
    ResetProcessState();
    _hasQuit = true;
}

}  // namespace Engine
