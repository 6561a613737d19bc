#include "engine/core/Time.h"

#include <algorithm>
#include <chrono>

#include "engine/core/ProcessState.h"
#include "engine/core/TimeControl.h"

namespace Engine::Time {
namespace {
struct Clocks {
    float Delta = 0, UnscaledDelta = 0, Scale = 1;
    double Now = 0, UnscaledNow = 0, FrameBegan = 0;
    long Frame = 0;
};
Clocks& TheClocks() {
    static constinit ProcessState<Clocks> clocks;
    return *clocks;
}
constexpr double LongestDelta = 0.1;  // motion never jumps, however long a frame took
}  // namespace

float Delta() { return TheClocks().Delta; }
float UnscaledDelta() { return TheClocks().UnscaledDelta; }
double Now() { return TheClocks().Now; }
double UnscaledNow() { return TheClocks().UnscaledNow; }
long FrameNumber() { return TheClocks().Frame; }
float Scale() { return TheClocks().Scale; }
void SetScale(float scale) { TheClocks().Scale = std::max(scale, 0.0f); }

double ReadClock() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double FrameAge() { return ReadClock() - TheClocks().FrameBegan; }

void Advance(double realSeconds) {
    Clocks& clocks = TheClocks();
    ++clocks.Frame;
    clocks.FrameBegan = ReadClock();
    clocks.UnscaledNow += realSeconds;
    clocks.UnscaledDelta = static_cast<float>(std::clamp(realSeconds, 0.0, LongestDelta));
    clocks.Delta = clocks.UnscaledDelta * clocks.Scale;
    clocks.Now += static_cast<double>(clocks.Delta);
}

}  // namespace Engine::Time
