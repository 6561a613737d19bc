#include "tests/support/TestWorld.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

#include "engine/content/Content.h"
#include "engine/core/Resettable.h"
#include "engine/platform/AnalyticsSdk.h"
#include "engine/scene/Loop.h"
#include "framework/saving/DataStorage.h"
#include "game/RegisterGame.h"

using namespace Engine;

TestWorld::TestWorld(Content content) {
    Kelmar::RegisterGame();
    ResetStaticState();
    if (content == Content::All) Engine::Content::AddFolder("test_content");
    Log::AddListener({this, [this](const LogEntry& entry) { _log.push_back(entry); }});
}

TestWorld::~TestWorld() { ResetStaticState(); }

void TestWorld::RunFrame(double seconds) {
    AnalyticsSdk::Current().Step();  // in the game, the host calls this before each frame
    Loop::Step(seconds);
    Orvik::Saving::AJsonDataStorage::FinishSaving();
}

void TestWorld::RunFor(double seconds) {
    const long frameCount = std::lround(seconds * 60);
    for (long i = 0; i < frameCount; ++i) RunFrame();
}

void TestWorld::SleepMillisecond() { std::this_thread::sleep_for(std::chrono::milliseconds(1)); }

std::vector<std::string> TestWorld::ConsumeWarnings() {
    std::vector<std::string> warnings;
    for (; _consumedCount < _log.size(); ++_consumedCount) {
        const LogEntry& entry = _log[_consumedCount];
        if (entry.Type != LogType::Log) warnings.push_back(entry.Message);
    }
    return warnings;
}

bool TestWorld::HasLogged(std::string_view text) const {
    return std::ranges::any_of(_log, [&](const LogEntry& entry) { return entry.Message.find(text) != std::string::npos; });
}
