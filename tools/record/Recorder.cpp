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
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/manager/GameplayManager.h"
#include "services/consent/ConsentController.h"

using namespace Engine;
using namespace Orvik::CurrencySystem;
using Orvik::Core::AGame;
using Orvik::View::Window::WindowDefinition;
using Orvik::View::Window::WindowManager;

static constexpr double LongestWait = 60;
static constexpr int StripHeight = 640;

static bool Exists(const std::string& name) {
    if (Scenes::FindObject(name)) return true;
    const auto* windows = AGame::Service<WindowManager>();
    return windows &&
           std::ranges::any_of(windows->OpenedWindows(), [&](const auto& window) { return window->WindowDefinition()->ID == name; });
}

Recorder::Script Recorder::ReadScript(const std::filesystem::path& file) {
    std::ifstream lines(file);
    if (!lines) throw Error("there is no " + file.filename().string());
    Script script;
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("size "))
            std::istringstream(line.substr(5)) >> script.Width >> script.Height;
        else if (line == "questions")
            script.ShowsQuestions = true;
        else if (!line.empty() && !line.starts_with('#'))
            script.Lines.push_back(line);
    return script;
}

Recorder::Recorder(const std::filesystem::path& script) : Recorder(ReadScript(script)) {}
Recorder::Recorder(Script script)
    : _script(std::move(script)),
      _host(std::in_place, _script.Width, _script.Height),
      _strip(StripHeight * _script.Width / _script.Height, StripHeight) {}

std::string Recorder::Run() {
    std::string line = "the start";
    try {
        Start();
        for (const std::string& next : _script.Lines) {
            line = next;
            Execute(line);
        }
        while (_remainingShots > 0) Step();
        return _loggedErrors == 0 ? "" : std::to_string(_loggedErrors) + " errors in the log";
    } catch (const std::exception& error) {
        _strip.AddScreenshot();
        return line + ": " + error.what();
    }
}

// The game starts in real time, because files are loaded on other threads. After that it runs as fast as the machine allows.
void Recorder::Start() {
    constexpr std::chrono::milliseconds Frame(10);
    Log::AddListener([this](const LogEntry& entry) { _loggedErrors += entry.Type == LogType::Error || entry.Type == LogType::Exception; });
    Loop::Start("Scenes/Start");
    for (double waited = 0; !Scenes::FindObject("OpenSettings"); waited += 0.01) {
        if (waited > LongestWait) throw Error("the first level did not load");
        std::this_thread::sleep_for(Frame);
        Step(0.01);
        if (_script.ShowsQuestions && Scenes::FindFirst<Orvik::Consent::ConsentController>()) {
            RunFor(0.5);
            _strip.AddScreenshot();
        }
        TapBot::TryDismissTopmost();
    }
}

void Recorder::Restart(bool quits) {
    if (quits)
        _host.emplace(_script.Width, _script.Height);
    else
        _host->Restart(false);
    Start();
}

void Recorder::Step(double seconds) {
    (*_host)->Step(seconds);
    _seconds += seconds;
    if (_remainingShots == 0 || _seconds < _nextShot) return;
    _strip.AddScreenshot();
    _nextShot = _seconds + _shotInterval;
    --_remainingShots;
}

void Recorder::RunFor(double seconds) {
    for (const double end = _seconds + seconds; _seconds < end;) Step();
}
void Recorder::WaitFor(const std::string& name) {
    for (const double end = _seconds + LongestWait; !Exists(name); Step())
        if (_seconds > end) throw Error("'" + name + "' did not appear");
}
void Recorder::WaitForLevel() {
    constexpr double Calm = 1.5;
    for (double calmSince = _seconds, end = _seconds + LongestWait; _seconds < calmSince + Calm;) {
        if (_seconds > end) throw Error("no level waited for the first tap");
        RunFor(1);
        if (TapBot::TryDismissTopmost() || !Scenes::FindObject("TapToPlay")) calmSince = _seconds;
    }
}
void Recorder::PressBack() {
    (*_host)->SetBackKeyDown(true);
    (*_host)->SetBackKeyDown(false);
}
void Recorder::TapRandomly(double seconds, int seed) {
    RandomGenerator random;
    random.Seed(seed);
    for (const double end = _seconds + seconds; _seconds < end; Step()) {
        if ((*_host)->HasQuit()) Restart(true);  // one of the taps hit the quit button
        if (random.Range(0, 6) == 0) TapBot::TapRandomly(random);
        if (random.Range(0, 60) == 0) PressBack();
    }
}
void Recorder::Play(double seconds, const std::string& until, bool fires) {
    for (double next = 0, end = _seconds + seconds; _seconds < end && (until.empty() || !Exists(until));) {
        Step();
        if (fires) {
            _tapBot.AfterFrame(_seconds);
        } else if (_seconds > next) {
            TapBot::TapToContinue();
            next = _seconds + 1.5;
        }
    }
}

void Recorder::PrintStatus() const {
    std::printf("%7.1f s  level %d", _seconds, Kelmar::Data::SaveData::WorldProgress().MainFlowProgress().CurrentLevelIndex() + 1);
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
        Play(number, name, command == "play");
    } else if (command == "wild" && arguments >> number) {
        int seed = 0;
        arguments >> seed;
        TapRandomly(number, seed);
    } else if (command == "skip" && arguments >> number) {
        for (; number > 0; --number) {
            AGame::RequiredService<Kelmar::Gameplay::GameplayManager>().SkipLevel();
            Step();
        }
    } else if (command == "give" && arguments >> name >> number) {
        const auto currency = Content::Load<Definitions::ABaseCurrencyDefinition>("Currencies/" + name);
        AGame::RequiredService<Global::ICurrencyManager>().AddCurrency(CurrencyAmountInt(currency, static_cast<int>(number)));
    } else if (command == "open" && arguments >> name) {
        auto& windows = AGame::RequiredService<WindowManager>();
        windows.OpenWindowOnRoot(Ref<WindowDefinition>(windows.GetWindowDefinitionFromID(name)));
    } else if (command == "speak" && arguments >> name) {
        Localization::SetLanguage(name);
    } else if (command == "network" && arguments >> name) {
        SetNetworkReachable(name == "on");
    } else if (command == "away") {
        (*_host)->SetMinimized(true);
        Step();
        (*_host)->SetMinimized(false);
    } else if (command == "restart" || command == "kill") {
        Restart(command == "restart");
    } else if (command == "tell") {
        PrintStatus();
    } else if (command == "shot") {
        _strip.AddScreenshot();
    } else if (command == "shots" && arguments >> _remainingShots >> _shotInterval) {
        _nextShot = _seconds;
    } else {
        throw Error("unknown command or missing argument");
    }
}
