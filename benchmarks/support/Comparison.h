#pragma once
#include <benchmark/benchmark.h>

#include <string>

// Compares our code with the obvious alternative. scripts/bench measures both and prints a line with their times and the ratio.
//
//     static void Format(benchmark::State& state) { for (auto _ : state) benchmark::DoNotOptimize(Text::FormatNumber(1.5, "0.0")); }
//     static void Convert(benchmark::State& state) { for (auto _ : state) benchmark::DoNotOptimize(std::to_string(1.5)); }
//     static const Comparison numbers("formatting a number", Format, "std::to_string", Convert, 4);
//
// The ratio is our time divided by that of the alternative. scripts/bench fails if it exceeds `highestRatio`; 0 means that there is no
// limit.
struct Comparison {
    enum class TimeSource {
        WallClock,      // also counts the time in which the code waits or sleeps
        ProcessCpu,     // CPU time of all threads
        MainThreadCpu,  // CPU time of the main thread only
    };
    Comparison(std::string name, void (*ours)(benchmark::State&), std::string alternative, void (*other)(benchmark::State&),
               double highestRatio = 0, TimeSource timeSource = TimeSource::WallClock);
};
