#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "benchmarks/support/Comparison.h"
#include "framework/saving/SaveFormat.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/RegisterGame.h"
#include "tests/support/SampleProgress.h"

using namespace Orvik::Saving;

namespace {

// Returns the save file of a player who has come far.
const std::string& LargeProgress() {
    static const std::string text = [] {
        Kelmar::RegisterGame();
        Data::WorldProgressSO progress;
        progress.WriteDefaults();
        constexpr int LevelCount = 400;
        FillSampleProgress(progress, LevelCount);
        return JsonDataStorageUtils::Serialize(progress);
    }();
    return text;
}

void ReadAndWrite(benchmark::State& state) {
    LargeProgress();  // creates the text before the measurement begins
    for (auto _ : state) {
        Data::WorldProgressSO progress;
        progress.WriteDefaults();
        JsonDataStorageUtils::GetJsonSerializer().Fill(progress, LargeProgress());
        benchmark::DoNotOptimize(JsonDataStorageUtils::Serialize(progress));
    }
}
// RapidJSON only: parses the text into a tree of values and writes the tree, but does not create objects.
void ParseAndWrite(benchmark::State& state) {
    for (auto _ : state) {
        rapidjson::Document tree;
        tree.Parse(LargeProgress().data(), LargeProgress().size());
        rapidjson::StringBuffer text;
        rapidjson::Writer<rapidjson::StringBuffer> writer(text);
        tree.Accept(writer);
        benchmark::DoNotOptimize(text.GetString());
    }
}
const Comparison worldProgress("reading and writing a large WorldProgressSO", ReadAndWrite, "parsing and writing with RapidJSON",
                               ParseAndWrite, 2, Comparison::TimeSource::MainThreadCpu);

}  // namespace
