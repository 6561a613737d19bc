#include "tools/record/Recorder.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <thread>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/text/Localization.h"
#include "framework/core/GlobalData.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "services/consent/ConsentController.h"

using namespace Engine;
using namespace Orvik::CurrencySystem;
using Orvik::Core::AGame;
using Orvik::Saving::AJsonDataStorage;
using Orvik::View::Window::WindowDefinition;
using Orvik::View::Window::WindowManager;

static constexpr double Timeout = 60;    // seconds of game time until a wait fails
static constexpr int StripHeight = 640;  // height of a picture in the strip, in pixels

// Returns whether there is an object with this name or an open window with this ID.
static bool Exists(const std::string& name) {
    if (Scenes::FindObject(name)) return true;
    const auto* windows = AGame::Service<WindowManager>();
    if (!windows) return false;
    return std::ranges::any_of(windows->OpenedWindows(), [&](const auto& window) { return window->WindowDefinition()->ID == name; });
}

Recorder::Script Recorder::ReadScript(const std::filesystem::path& file) {
    std::ifstream input(file);
    if (!input) throw Error("there is no script " + file.filename().string());
    constexpr std::string_view SizeCommand = "size ";
    Script script;
    for (std::string line; std::getline(input, line);) {
        const bool isComment = line.starts_with('#');
        if (line.empty() || isComment) continue;
        if (line.starts_with(SizeCommand))
            std::istringstream(line.substr(SizeCommand.size())) >> script.Width >> script.Height;
        else if (line == "questions")
            script.CapturesQuestions = true;
        else
            script.Lines.push_back(line);
    }
    return script;
}

Recorder::Recorder(const std::filesystem::path& script) : Recorder(ReadScript(script)) {}
Recorder::Recorder(Script script)
    : _script(std::move(script)),
      _host(std::in_place, _script.Width, _script.Height),
      _strip(StripHeight * _script.Width / _script.Height, StripHeight) {}

std::string Recorder::Run() {
    std::string currentCommand = "the start";
    try {
        Start();
        for (const std::string& line : _script.Lines) {
            currentCommand = line;
            Execute(line);
        }
        while (_remainingShots > 0) RunFrame();
        return DescribeLoggedErrors();
    } catch (const std::exception& error) {
        _strip.AddScreenshot();
        return currentCommand + ": " + error.what();
    }
}

std::string Recorder::DescribeLoggedErrors() const {
    if (_loggedErrorCount == 0) return "";
    return std::to_string(_loggedErrorCount) + " errors in the log";
}

// Starts the game and waits until a level is shown. The wait is in real time because files are loaded on other threads.
void Recorder::Start() {
    constexpr double FrameSeconds = 0.01;
    Log::AddListener([this](const LogEntry& entry) {
        if (entry.Type == LogType::Error || entry.Type == LogType::Exception) ++_loggedErrorCount;
    });
    Loop::Start("Scenes/Start");
    const auto isFirstLevelShown = [] { return Scenes::FindObject("OpenSettings") != nullptr; };
    for (double waitedSeconds = 0; !isFirstLevelShown(); waitedSeconds += FrameSeconds) {
        if (waitedSeconds > Timeout) throw Error("the first level did not load");
        std::this_thread::sleep_for(std::chrono::duration<double>(FrameSeconds));
        RunFrame(FrameSeconds);
        if (_script.CapturesQuestions) CaptureConsentQuestion();
        TapBot::TryDismissTopmost();
    }
}

void Recorder::CaptureConsentQuestion() {
    constexpr double FadeInSeconds = 0.5;
    if (!Scenes::FindFirst<Orvik::Consent::ConsentController>()) return;
    RunFor(FadeInSeconds);
    _strip.AddScreenshot();
}

void Recorder::QuitAndRestart() {
    _host.emplace(_script.Width, _script.Height);
    Start();
}
void Recorder::KillAndRestart() {
    // The recorder's frames can be faster than the disk, so wait until everything is saved. RunFrame() starts the writes that had to wait
    // for earlier ones.
    AJsonDataStorage::FinishSaving();
    RunFrame();
    AJsonDataStorage::FinishSaving();

    constexpr bool QuitsNormally = false;
    _host->Restart(QuitsNormally);
    Start();
}

void Recorder::RunFrame(double seconds) {
    (*_host)->Step(seconds);
    _gameTime += seconds;
    if (_remainingShots == 0 || _gameTime < _nextShotTime) return;
    _strip.AddScreenshot();
    _nextShotTime = _gameTime + _shotInterval;
    --_remainingShots;
}

void Recorder::RunFor(double seconds) {
    const double end = _gameTime + seconds;
    while (_gameTime < end) RunFrame();
}
void Recorder::WaitFor(const std::string& name) {
    const double deadline = _gameTime + Timeout;
    while (!Exists(name)) {
        if (_gameTime > deadline) throw Error("'" + name + "' did not appear");
        RunFrame();
    }
}
void Recorder::WaitForLevel() {
    // Windows and messages can appear one after the other, so the level has to stay uncovered for a while.
    constexpr double MinUncoveredSeconds = 1.5;
    const double deadline = _gameTime + Timeout;
    double uncoveredSince = _gameTime;
    while (_gameTime < uncoveredSince + MinUncoveredSeconds) {
        if (_gameTime > deadline) throw Error("no level waited for the first tap");
        RunFor(1);
        const bool wasCovered = TapBot::TryDismissTopmost();
        if (wasCovered || !Scenes::FindObject("TapToPlay")) uncoveredSince = _gameTime;
    }
}
void Recorder::PressBack() {
    (*_host)->SetBackKeyDown(true);
    (*_host)->SetBackKeyDown(false);
}
void Recorder::TapRandomly(double seconds, int seed) {
    constexpr int FramesPerTap = 6, FramesPerBackKey = 60;  // on average
    RandomGenerator random;
    random.Seed(seed);
    const double end = _gameTime + seconds;
    while (_gameTime < end) {
        if ((*_host)->HasQuit()) QuitAndRestart();  // random input can quit the game
        if (random.Range(0, FramesPerTap) == 0) TapBot::TapRandomly(random);
        if (random.Range(0, FramesPerBackKey) == 0) PressBack();
        RunFrame();
    }
}
void Recorder::Play(double maxSeconds, const std::string& awaitedName, bool firesAtEnemies) {
    constexpr double TapInterval = 1.5;
    const double end = _gameTime + maxSeconds;
    double nextTapTime = 0;
    while (_gameTime < end) {
        if (!awaitedName.empty() && Exists(awaitedName)) return;
        RunFrame();
        if (firesAtEnemies) {
            _tapBot.AfterFrame(_gameTime);
        } else if (_gameTime > nextTapTime) {
            TapBot::TapToContinue();
            nextTapTime = _gameTime + TapInterval;
        }
    }
}

void Recorder::PrintStatus() const {
    const int levelNumber = Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex() + 1;
    std::printf("%7.1f s  level %d", _gameTime, levelNumber);
    for (const auto& currency : Orvik::Data::GlobalData::Get<Definitions::CurrencyDefinitions>()->Definitions())
        std::printf("  %d %s", AGame::RequiredService<Global::ICurrencyManager>().GetCurrencyPocket<int>(currency)->Value(),
                    currency->Name().c_str());
    for (const auto& window : AGame::RequiredService<WindowManager>().OpenedWindows())
        std::printf(" %s", window->WindowDefinition()->ID.c_str());
    std::printf("\n");
}

void Recorder::Execute(const std::string& line) {
    std::istringstream arguments(line);
    std::string command, name;
    double number = 0;
    Vec2 position;
    arguments >> command;
    if (command == "ready") {
        WaitForLevel();
    } else if (command == "wait" && arguments >> name) {
        WaitFor(name);
    } else if (command == "tap" && arguments >> name) {
        if (!TapBot::Tap(name)) throw Error("there is no such object to tap");
    } else if (command == "at" && arguments >> position.x >> position.y) {
        TapBot::TapAt(position);
    } else if (command == "back") {
        PressBack();
    } else if (command == "sleep" && arguments >> number) {
        RunFor(number);
    } else if ((command == "play" || command == "idle") && arguments >> number) {
        arguments >> name;
        const bool firesAtEnemies = command == "play";
        Play(number, name, firesAtEnemies);
    } else if (command == "wild" && arguments >> number) {
        int seed = 0;
        arguments >> seed;
        TapRandomly(number, seed);
    } else if (command == "skip" && arguments >> number) {
        for (; number > 0; --number) {
            AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
            RunFrame();
        }
    } else if (command == "give" && arguments >> name >> number) {
        const auto currency = Content::Load<Definitions::ABaseCurrencyDefinition>("Currencies/" + name);
        const CurrencyAmountInt amount(currency, static_cast<int>(number));
        AGame::RequiredService<Global::ICurrencyManager>().AddCurrency(amount, Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
    } else if (command == "open" && arguments >> name) {
        auto& windows = AGame::RequiredService<WindowManager>();
        windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(name)));
    } else if (command == "speak" && arguments >> name) {
        Localization::SetLanguage(name);
    } else if (command == "network" && arguments >> name) {
        SetNetworkReachable(name == "on");
    } else if (command == "away") {
        (*_host)->SetMinimized(true);
        RunFrame();
        (*_host)->SetMinimized(false);
    } else if (command == "restart") {
        QuitAndRestart();
    } else if (command == "kill") {
        KillAndRestart();
    } else if (command == "tell") {
        PrintStatus();
    } else if (command == "shot") {
        _strip.AddScreenshot();
    } else if (command == "shots" && arguments >> _remainingShots >> _shotInterval) {
        _nextShotTime = _gameTime;
    } else {
        throw Error("unknown command or missing argument");
    }
}
