#include <sys/personality.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>
#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/ProcessState.h"
#include "framework/RegisterFramework.h"
#include "tests/support/TemporaryFolder.h"

namespace {

struct Pair {
    std::string Name, Alternative;
    double HighestRatio;
};
std::vector<Pair>& Pairs() {
    static std::vector<Pair> pairs;
    return pairs;
}
std::set<std::string>& OfMainThread() {
    static std::set<std::string> labels;
    return labels;
}

// Keeps the fastest repetition of each benchmark, so that a busy machine disturbs least.
class Keeper : public benchmark::ConsoleReporter {
public:
    Keeper() : ConsoleReporter(OO_Tabular) {}
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            if (run.run_type != Run::RT_Iteration || run.real_accumulated_time == 0) continue;  // or one that failed
            const bool isOfProcessor =
                run.run_name.time_type.starts_with("process_time") || OfMainThread().contains(run.run_name.function_name);
            const double time =
                (isOfProcessor ? run.cpu_accumulated_time : run.real_accumulated_time) / static_cast<double>(run.iterations) * 1e9;
            const auto [kept, isNew] = Times.emplace(run.run_name.function_name, time);
            if (!isNew) kept->second = std::min(kept->second, time);
            std::string& counts = Counts[run.run_name.function_name];
            counts.clear();
            for (const auto& [name, count] : run.counters)
                counts += (counts.empty() ? "" : ", ") + std::to_string(static_cast<long>(count.value)) + " " + name;
        }
    }
    std::map<std::string, double> Times;
    std::map<std::string, std::string> Counts;  // what a benchmark counted beside the time
};

std::string Readable(double nanoseconds) {
    char text[32];
    const char* unit = "ns";
    for (const char* larger : {"µs", "ms", "s"}) {
        if (nanoseconds < 1000) break;
        nanoseconds /= 1000;
        unit = larger;
    }
    std::snprintf(text, sizeof text, nanoseconds < 10 ? "%.2f %s" : "%.0f %s", nanoseconds, unit);
    return text;
}

std::string Padded(std::string text, std::size_t width) {
    std::size_t letters = 0;
    for (char each : text) letters += (each & 0xC0) != 0x80;
    return text.append(letters < width ? width - letters : 0, ' ');
}

}  // namespace

Comparison::Comparison(std::string name, void (*ours)(benchmark::State&), std::string alternative, void (*other)(benchmark::State&),
                       double highestRatio, TimeSource counts) {
    for (const auto& [label, run] : {std::pair(name + "|ours", ours), std::pair(name + "|other", other)}) {
        auto* registered = benchmark::RegisterBenchmark(label.c_str(), run)->MinTime(0.05)->Repetitions(5);
        if (counts == TimeSource::ProcessCpu) registered->MeasureProcessCPUTime();
        if (counts == TimeSource::MainThreadCpu) OfMainThread().insert(label);
    }
    Pairs().push_back({std::move(name), std::move(alternative), highestRatio});
}

int main(int count, char** arguments) {
    // In some places of memory a row takes twice as long, so the program always lies in the same one, if that is allowed.
    const int persona = personality(0xffffffff);  // asks only
    if (persona != -1 && !(persona & ADDR_NO_RANDOMIZE) && personality(persona | ADDR_NO_RANDOMIZE) != -1)
        execv("/proc/self/exe", arguments);

    const TemporaryDataFolder data;
    Orvik::RegisterFramework();
    benchmark::Initialize(&count, arguments);
    Keeper keeper;
    benchmark::RunSpecifiedBenchmarks(&keeper);
    Engine::ResetProcessState();

    int tooSlow = 0;
    std::printf("%s%s%s%sratio\n", Padded("name", 52).c_str(), Padded("ours", 10).c_str(), Padded("alternative", 12).c_str(),
                Padded("", 40).c_str());
    for (const Pair& pair : Pairs()) {
        const auto ours = keeper.Times.find(pair.Name + "|ours"), other = keeper.Times.find(pair.Name + "|other");
        if (ours == keeper.Times.end() || other == keeper.Times.end()) continue;
        const double ratio = ours->second / other->second;
        const bool isTooSlow = pair.HighestRatio > 0 && ratio > pair.HighestRatio;
        tooSlow += isTooSlow;
        std::printf("%s%s%s%s%.2f%s\n", Padded(pair.Name, 52).c_str(), Padded(Readable(ours->second), 10).c_str(),
                    Padded(Readable(other->second), 12).c_str(), Padded(pair.Alternative, 40).c_str(), ratio,
                    isTooSlow ? "  (too slow)" : "");
        if (const std::string& counted = keeper.Counts[ours->first]; !counted.empty())
            std::printf("    %s; %s\n", counted.c_str(), keeper.Counts[other->first].c_str());
    }
    return tooSlow ? 1 : 0;
}
