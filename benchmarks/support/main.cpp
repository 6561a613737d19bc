#include <alloca.h>
#include <sys/personality.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>
#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Resettable.h"
#include "framework/RegisterFramework.h"
#include "tests/support/TemporaryFolder.h"

namespace {

struct ComparisonEntry {
    std::string Name, Alternative;
    double HighestRatio;
};
std::vector<ComparisonEntry>& Comparisons() {
    static std::vector<ComparisonEntry> comparisons;
    return comparisons;
}

// Names of the benchmarks for which only the CPU time of the main thread counts.
std::set<std::string>& MainThreadBenchmarks() {
    static std::set<std::string> names;
    return names;
}

// Keeps the time of the fastest repetition of each benchmark, because other programs can only make a repetition slower.
class FastestRunReporter : public benchmark::ConsoleReporter {
public:
    FastestRunReporter() : ConsoleReporter(OO_Tabular) {}
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            const bool hasFailed = run.real_accumulated_time == 0;
            if (run.run_type != Run::RT_Iteration || hasFailed) continue;

            const std::string& name = run.run_name.function_name;
            const bool countsCpuTime = run.run_name.time_type.starts_with("process_time") || MainThreadBenchmarks().contains(name);
            const double seconds = countsCpuTime ? run.cpu_accumulated_time : run.real_accumulated_time;
            const double nanoseconds = seconds / static_cast<double>(run.iterations) * 1e9;
            const auto [fastest, isNew] = Nanoseconds.emplace(name, nanoseconds);
            if (!isNew) fastest->second = std::min(fastest->second, nanoseconds);

            std::string& counters = Counters[name];
            counters.clear();
            for (const auto& [counterName, counter] : run.counters)
                counters += (counters.empty() ? "" : ", ") + std::to_string(static_cast<long>(counter.value)) + " " + counterName;
        }
    }
    std::map<std::string, double> Nanoseconds;    // time of one iteration by name of the benchmark
    std::map<std::string, std::string> Counters;  // what a benchmark has counted, for example "120 draws, 5000 triangles"
};

std::string FormatTime(double nanoseconds) {
    double value = nanoseconds;
    const char* unit = "ns";
    for (const char* largerUnit : {"µs", "ms", "s"}) {
        if (value < 1000) break;
        value /= 1000;
        unit = largerUnit;
    }
    char text[32];
    std::snprintf(text, sizeof text, value < 10 ? "%.2f %s" : "%.0f %s", value, unit);
    return text;
}

// Adds spaces until the text is `width` characters long. Characters such as µ consist of several bytes.
std::string PadRight(std::string text, std::size_t width) {
    const auto isFirstByte = [](char byte) { return (byte & 0xC0) != 0x80; };
    const auto length = static_cast<std::size_t>(std::ranges::count_if(text, isFirstByte));
    if (length < width) text.append(width - length, ' ');
    return text;
}

void PrintRow(const std::string& name, const std::string& ours, const std::string& other, const std::string& alternative,
              const std::string& ratio) {
    std::printf("%s%s%s%s%s\n", PadRight(name, 52).c_str(), PadRight(ours, 10).c_str(), PadRight(other, 12).c_str(),
                PadRight(alternative, 40).c_str(), ratio.c_str());
}

// Prints the results of all comparisons whose benchmarks have run. Returns whether all ratios are within their limits.
bool PrintResults(const FastestRunReporter& reporter) {
    bool areRatiosAccepted = true;
    PrintRow("name", "ours", "alternative", "", "ratio");
    for (const ComparisonEntry& comparison : Comparisons()) {
        const auto ours = reporter.Nanoseconds.find(comparison.Name + "|ours");
        const auto other = reporter.Nanoseconds.find(comparison.Name + "|other");
        if (ours == reporter.Nanoseconds.end() || other == reporter.Nanoseconds.end()) continue;

        const double ratio = ours->second / other->second;
        const bool isTooSlow = comparison.HighestRatio > 0 && ratio > comparison.HighestRatio;
        if (isTooSlow) areRatiosAccepted = false;
        char ratioText[32];
        std::snprintf(ratioText, sizeof ratioText, "%.2f%s", ratio, isTooSlow ? "  (too slow)" : "");
        PrintRow(comparison.Name, FormatTime(ours->second), FormatTime(other->second), comparison.Alternative, ratioText);

        const std::string& ourCounters = reporter.Counters.at(ours->first);
        if (!ourCounters.empty()) std::printf("    %s; %s\n", ourCounters.c_str(), reporter.Counters.at(other->first).c_str());
    }
    return areRatiosAccepted;
}

// Restarts the program without randomized addresses, because the addresses affect the times of some benchmarks. Does nothing if the
// addresses are already fixed, or if the system does not allow it.
void RestartWithFixedAddresses(char** arguments) {
    constexpr unsigned long OnlyQuery = 0xffffffff;
    const int persona = personality(OnlyQuery);
    const bool isKnown = persona != -1;
    const bool isRandomized = isKnown && !(persona & ADDR_NO_RANDOMIZE);
    if (isRandomized && personality(persona | ADDR_NO_RANDOMIZE) != -1) execv("/proc/self/exe", arguments);
}

// Runs a benchmark with its local variables in other memory pages than the previous call. If the processor confuses a page of the stack
// with a page of the objects, the benchmark takes up to a third longer. As the pages change, at least one repetition runs without this
// delay.
void RunOnOtherStackPages(void (*run)(benchmark::State&), benchmark::State& state) {
    constexpr std::size_t pageSize = 4096, maxSkippedPages = 64;
    static std::size_t callCount = 0;
    void* skippedPages = alloca(++callCount % maxSkippedPages * pageSize);
    benchmark::DoNotOptimize(skippedPages);
    run(state);
}

}  // namespace

Comparison::Comparison(std::string name, void (*ours)(benchmark::State&), std::string alternative, void (*other)(benchmark::State&),
                       double highestRatio, TimeSource timeSource) {
    for (const auto& [benchmarkName, run] : {std::pair(name + "|ours", ours), std::pair(name + "|other", other)}) {
        const auto runBenchmark = [run = run](benchmark::State& state) { RunOnOtherStackPages(run, state); };
        auto* registered = benchmark::RegisterBenchmark(benchmarkName.c_str(), runBenchmark)->MinTime(0.05)->Repetitions(5);
        if (timeSource == TimeSource::ProcessCpu) registered->MeasureProcessCPUTime();
        if (timeSource == TimeSource::MainThreadCpu) MainThreadBenchmarks().insert(benchmarkName);
    }
    Comparisons().push_back({std::move(name), std::move(alternative), highestRatio});
}

int main(int count, char** arguments) {
    RestartWithFixedAddresses(arguments);
    const TemporaryDataFolder emptySaveFolder;
    Orvik::RegisterFramework();
    benchmark::Initialize(&count, arguments);
    FastestRunReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    Engine::ResetStaticState();
    return PrintResults(reporter) ? 0 : 1;
}
