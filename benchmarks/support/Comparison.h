#pragma once
#include <benchmark/benchmark.h>

#include <string>

// A pair for the table of scripts/bench: our way and the obvious alternative, timed in one run.
//
//     static void Ours(benchmark::State& state) { for (auto _ : state) ...; }
//     static void Loop(benchmark::State& state) { for (auto _ : state) ...; }
//     static const Compare frame("OnFrame of 2,000 components", Ours, "a plain loop of calls", Loop, 4);
//
// The last number is the highest ratio (our time divided by the alternative's) that we accept; 0: none is set.
// Counts::Processor adds up what all threads work, which a busy machine changes little, and Counts::MainThread what this one does alone;
// what waits or sleeps needs the clock.
struct Comparison {
    enum class TimeSource { WallClock, ProcessCpu, MainThreadCpu };
    Comparison(std::string name, void (*ours)(benchmark::State&), std::string alternative, void (*other)(benchmark::State&),
               double highestRatio = 0, TimeSource counts = TimeSource::WallClock);
};
