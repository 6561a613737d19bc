#include "tests/support/TestWorld.h"

#include <chrono>
#include <cmath>
#include <thread>

#include "engine/content/Content.h"
#include "engine/core/ProcessState.h"
#include "engine/platform/AnalyticsSdk.h"
#include "engine/scene/Loop.h"
#include "framework/saving/DataStorage.h"
#include "game/RegisterGame.h"

using namespace Engine;

TestWorld::TestWorld(Content content) {
    Kelmar::RegisterGame();
    ResetProcessState();
    if (content == Content::All) Engine::Content::AddFolder("test_content");
    Log::AddListener({this, [this](const LogEntry& entry) { _log.push_back(entry); }});
}

TestWorld::~TestWorld() { ResetProcessState(); }

void TestWorld::RunFrame(double seconds) {
    AnalyticsSdk::Current().Step();  // as the host does
    Loop::Step(seconds);
    Orvik::Saving::AJsonDataStorage::FinishSaving();
}

void TestWorld::RunFor(double seconds) {
    for (long left = std::lround(seconds * 60); left > 0; --left) RunFrame();
}

void TestWorld::SleepMillisecond() { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }

std::vector<std::string> TestWorld::ConsumeWarnings() {
    std::vector<std::string> faults;
    for (; _consumedCount < _log.size(); ++_consumedCount)
        if (_log[_consumedCount].Type != LogType::Log) faults.push_back(_log[_consumedCount].Message);
    return faults;
}

bool TestWorld::HasLogged(std::string_view part) const {
    for (const LogEntry& entry : _log)
        if (entry.Message.find(part) != std::string::npos) return true;
    return false;
}
