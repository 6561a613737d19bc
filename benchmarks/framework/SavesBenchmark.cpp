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

const std::string& LargeProgress() {
    static const std::string text = [] {
        Kelmar::RegisterGame();
        Data::WorldProgressSO progress;
        progress.WriteDefaults();
        FillSampleProgress(progress, 400);
        return JsonDataStorageUtils::Serialize(progress);
    }();
    return text;
}

void FillAndWrite(benchmark::State& state) {
    LargeProgress();
    for (auto _ : state) {
        Data::WorldProgressSO progress;
        progress.WriteDefaults();
        JsonDataStorageUtils::GetJsonSerializer().Fill(progress, LargeProgress());
        benchmark::DoNotOptimize(JsonDataStorageUtils::Serialize(progress));
    }
}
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
const Comparison worldProgress("a large world progress filled and written", FillAndWrite, "bare parsing and writing", ParseAndWrite, 2);

}  // namespace
