#include "engine/platform/Host.h"

#include <chrono>
#include <csignal>
#include <thread>
#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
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
    const double remainingSeconds = time - Now();
    if (remainingSeconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(remainingSeconds));
}

// While this object exists, SIGTERM and similar signals do not end the program immediately. They set a flag instead, so that Host::Run()
// can quit the game properly.
class TerminationSignals {
public:
    TerminationSignals() {
        _wasReceived = 0;
        for (std::size_t i = 0; i < std::size(_signals); ++i) {
            _previousHandlers[i] = std::signal(_signals[i], [](int) { _wasReceived = 1; });
            // Signals that were already ignored when the game was started stay ignored; nohup relies on this.
            if (_previousHandlers[i] == SIG_IGN) std::signal(_signals[i], SIG_IGN);
        }
    }
    ~TerminationSignals() {
        for (std::size_t i = 0; i < std::size(_signals); ++i) std::signal(_signals[i], _previousHandlers[i]);
    }
    // Returns true if a signal was received since the last call.
    static bool ConsumeReceived() {
        const bool wasReceived = _wasReceived != 0;
        _wasReceived = 0;
        return wasReceived;
    }

private:
    static constexpr int _signals[] = {SIGTERM, SIGINT, SIGHUP};
    static inline volatile std::sig_atomic_t _wasReceived = 0;
    void (*_previousHandlers[std::size(_signals)])(int);
};

void UpdateServices(double realSeconds) {
    TryOrLog([] { NotificationCenter::Current().Step(DateTime::Now()); });
    TryOrLog([&] { AdMediation::Current().Step(realSeconds); });
    TryOrLog([] { AnalyticsSdk::Current().Step(); });
}

void DispatchToGame(const WindowEvent& event) {
    using Kind = WindowEvent::Kind;
    switch (event.Type) {
        case Kind::Press:
            Pointer::Press(event.Position, event.Button);
            break;
        case Kind::Move:
            Pointer::Move(event.Position);
            break;
        case Kind::Release:
            Pointer::Release(event.Position, event.Button);
            break;
        case Kind::TextInput:
            State().TextInput.Dispatch(event.Text);
            break;
        case Kind::LowMemory:
            State().LowMemory.Dispatch();
            break;
        default:  // PollEvents() has handled the event
            break;
    }
}

}  // namespace

Host::Host(HostSetup setup, Callback<void(double)> frame) : _runFrame(std::move(frame)) {
    State().Setup = std::move(setup);
    if (State().Setup.Display == HostDisplay::Window) LockDataFolder();  // throws an error if the game is already running with this folder
    if (!IsNetworkReachable()) Log::Info("There is no network; the game runs without it.");
    if (State().Setup.Display == HostDisplay::None) return;

    _window = std::make_unique<Window>(State().Setup);
    const bool isGraphicsMissing = _window->IsVisible() && !GraphicsDevice::IsOpen();  // a hidden game can run without graphics
    if (isGraphicsMissing) {
        Window::ShowMessage(State().Setup.ProductName, Localization::Translate("Start/NoGraphics"));
        throw InvalidOperationError("The game cannot draw anything.");
    }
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

// Returns the key of the message that tells the player about a saving problem. Returns an empty key if `problem` is empty.
static std::string_view SavingMessageKey(const std::string& problem, bool hasFolderAccess) {
    if (problem.empty()) return {};
    if (!hasFolderAccess) return "Saves/Exchanged";
    return WhySavingStopped().empty() ? "Saves/Failing" : "Saves/Stopped";
}

// Stops saving if the data folder has been replaced, and tells the player about problems with saving.
void Host::CheckSaving() {
    // If another folder has taken the place of the data folder, it may contain progress that this game must not overwrite.
    _dataFolderLock->ReacquireIfDeleted();
    const bool hasFolderAccess = _dataFolderLock->IsAccessGranted();
    if (!hasFolderAccess) StopSaving(IoError("the data folder has been replaced by another one"));

    ShowNewSavingProblem(hasFolderAccess);
}

void Host::ShowNewSavingProblem(bool hasFolderAccess) {
    static constexpr double minProblemSeconds = 10;  // shorter problems are not reported to the player
    const std::string problem = PersistentSavingError(minProblemSeconds);

    // Show a message only if it differs from the last one.
    const std::string_view messageKey = SavingMessageKey(problem, hasFolderAccess);
    if (messageKey == _savingMessageKey) return;
    _savingMessageKey = messageKey;
    if (messageKey.empty()) return;  // the problem is over

    std::string text = Localization::Translate(messageKey);
    if (hasFolderAccess) text += "\n\n" + problem;
    Window::ShowMessage(State().Setup.ProductName, text);
}

void Host::Run() {
    const TerminationSignals signals;  // while this object exists, signals such as SIGTERM do not end the program immediately

    // At the start and after sleeping, pretend that the last frame began one frame ago, so that the next frame gets a normal duration.
    double lastFrameTime = 0;
    const auto restartFrameTiming = [&] {
        lastFrameTime = Now() - TargetFrameSeconds();
        _nextPresentTime = Now();
    };

    restartFrameTiming();
    while (!_hasQuit) {
        if (TerminationSignals::ConsumeReceived()) Application::Quit();
        if (IsAsleep()) {
            Sleep();
            restartFrameTiming();
            _isPresentDue = true;
            continue;
        }

        // Run one frame.
        const double now = Now();
        const double elapsedSeconds = now - lastFrameTime;
        lastFrameTime = now;
        Step(elapsedSeconds);
        if (!_hasQuit && !State().IsQuitRequested) WaitForNextFrame();
    }
}

void Host::Step(double realSeconds) {
    if (_hasQuit) return;
    PollEvents();
    if (IsAsleep()) return;

    if (_dataFolderLock) CheckSaving();

    // The game is paused in the background and in its last frame.
    const bool isLastFrame = State().IsQuitRequested;
    const bool isPaused = _isMinimized || isLastFrame;
    const bool isResumed = _isPaused && !isPaused;
    if (isResumed) realSeconds = TargetFrameSeconds();  // the game must not skip ahead by the time that it spent in the background
    SetPaused(isPaused);

    DispatchInput();
    UpdateWindow();
    UpdateServices(realSeconds);
    RunGameFrame(realSeconds);
    if (isLastFrame) ShutDown();
}

// Lets the game calculate and draw one frame, and presents the picture on the display if it is due.
void Host::RunGameFrame(double realSeconds) {
    const bool isPresented = _isPresentDue && !_isPaused;

    // A frame that is not presented is only drawn if the game reads its pixels.
    if (_window && _window->IsVisible()) Graphics::SetDrawingMode(isPresented ? DrawingMode::Always : DrawingMode::OnDemand);
    TryOrLog([&] { _runFrame(realSeconds); });
    if (_window && isPresented) GraphicsDevice::Present();
}

void Host::SetMinimized(bool isMinimized) { _isMinimized = isMinimized; }

void Host::SetBackKeyDown(bool isDown) {
    if (isDown == _isBackKeyDown) return;  // a key that is held down sends repeated events
    _isBackKeyDown = isDown;
    if (isDown)
        _wasBackKeyPressed = true;
    else
        _wasBackKeyReleased = true;
}

// In the background, the program sleeps as soon as the game has been told that it is paused, unless RunsInBackground() is true or the
// program has to quit.
bool Host::IsAsleep() const {
    const bool isPausedInBackground = _isMinimized && _isPaused;
    return isPausedInBackground && !State().RunsInBackground && !State().IsQuitRequested;
}

double Host::TargetFrameSeconds() const {
    const int requestedRate = State().TargetFrameRate;
    const int frameRate = requestedRate >= 1 ? requestedRate : Screen().RefreshRate;
    return 1.0 / frameRate;
}

// Reads the new events of the window. Handles window events and the back key; DispatchInput() passes the other events to the game.
void Host::PollEvents() {
    if (!_window) return;
    const std::size_t firstNewIndex = _events.size();
    _window->PollEvents(_events);

    for (std::size_t i = firstNewIndex; i < _events.size(); ++i) {
        switch (_events[i].Type) {
            case WindowEvent::Kind::Minimized:
                SetMinimized(true);
                break;
            case WindowEvent::Kind::Restored:
                SetMinimized(false);
                break;
            case WindowEvent::Kind::BackKeyDown:
                SetBackKeyDown(true);
                break;
            case WindowEvent::Kind::BackKeyUp:
                SetBackKeyDown(false);
                break;
            case WindowEvent::Kind::Closed:
                Application::Quit();
                break;
            default:
                break;
        }
    }
}

void Host::SetPaused(bool isPaused) {
    if (isPaused == _isPaused) return;
    _isPaused = isPaused;
    TryOrLog([&] { State().Paused.Dispatch(isPaused); });
}

void Host::DispatchInput() {
    State().IsBackKeyPressed = _wasBackKeyPressed;
    State().IsBackKeyReleased = _wasBackKeyReleased;
    _wasBackKeyPressed = false;
    _wasBackKeyReleased = false;
    for (const WindowEvent& event : _events) TryOrLog([&] { DispatchToGame(event); });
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
    static constexpr int maxMilliseconds = 100;  // limits the delay until Run() notices a signal such as SIGTERM
    if (_window)
        _window->WaitForWindowEvent(maxMilliseconds);
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(maxMilliseconds));
    PollEvents();
}

// With vertical sync, GraphicsDevice::Present() waits for the display. An additional timer of the same rate would make the frame rate
// uneven.
bool Host::IsPacedByDisplay() const {
    constexpr double roundingTolerance = 0.001;
    const bool isDisplayFaster = Screen().RefreshRate * TargetFrameSeconds() > 1 + roundingTolerance;
    const bool isVSyncActive = !_isPaused && _window && _window->IsVSyncEnabled();
    return isVSyncActive && !isDisplayFaster;
}

// Schedules the next picture if one was due in the last frame.
void Host::UpdateNextPresentTime(double now, bool isPacedByDisplay) {
    if (!_isPresentDue) return;
    const double frameSeconds = TargetFrameSeconds();
    const double lastPresentTime = isPacedByDisplay ? now : _nextPresentTime;
    _nextPresentTime = lastPresentTime + frameSeconds;
    const bool isFarBehind = now > _nextPresentTime + frameSeconds;
    if (isFarBehind) _nextPresentTime = now;  // otherwise, the next frames would follow without a wait to catch up
}

// Waits until the next frame has to start, unless the game has called Application::SkipWaitForNextFrame().
void Host::WaitForNextFrame() {
    const bool isPacedByDisplay = IsPacedByDisplay();
    if (State().IsWaitForNextFrameSkipped) {
        State().IsWaitForNextFrameSkipped = false;
        StartNextFrameEarly(isPacedByDisplay);
        return;
    }

    if (isPacedByDisplay)
        SleepAfterVSync();
    else
        SleepUntilNextPresentTime();
    _isPresentDue = true;
}

// With vertical sync, GraphicsDevice::Present() has usually waited for the display already. But some drivers claim to wait and do not. Then
// sleeping for half a frame limits the game to twice the target frame rate.
void Host::SleepAfterVSync() {
    SleepUntil(_nextPresentTime - TargetFrameSeconds() / 2);
    constexpr bool isPacedByDisplay = true;
    UpdateNextPresentTime(Now(), isPacedByDisplay);
}

// Limits the game to the target frame rate if the display does not, see IsPacedByDisplay().
void Host::SleepUntilNextPresentTime() {
    constexpr bool isPacedByDisplay = false;
    UpdateNextPresentTime(Now(), isPacedByDisplay);
    SleepUntil(_nextPresentTime);
}

// The next frame starts without waiting. It is only presented if the time for the next picture has come.
void Host::StartNextFrameEarly(bool isPacedByDisplay) {
    const double now = Now();
    UpdateNextPresentTime(now, isPacedByDisplay);
    _isPresentDue = now >= _nextPresentTime;
}

void Host::ShutDown() {
    TryOrLog([] { State().Quitting.Dispatch(); });
    Loop::Stop();
    TryOrLog([] { Preferences::Save(); });
    ResetStaticState();
    _hasQuit = true;
}

}  // namespace Engine
