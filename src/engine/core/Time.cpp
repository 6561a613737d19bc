#include "engine/core/Time.h"

#include <algorithm>
#include <chrono>

#include "engine/core/Resettable.h"
#include "engine/core/TimeControl.h"

namespace Engine::Time {
namespace {
struct Clocks {
    float Delta = 0, UnscaledDelta = 0, Scale = 1;
    double Now = 0, UnscaledNow = 0;
    double FrameStart = 0;  // the value of ReadClock() when the frame began
    long FrameNumber = 0;
};
Clocks& CurrentClocks() {
    static constinit Resettable<Clocks> clocks;
    return *clocks;
}
constexpr double MaxDelta = 0.1;  // limits how far objects move after a very long frame
}  // namespace

float Delta() { return CurrentClocks().Delta; }
float UnscaledDelta() { return CurrentClocks().UnscaledDelta; }
double Now() { return CurrentClocks().Now; }
double UnscaledNow() { return CurrentClocks().UnscaledNow; }
long FrameNumber() { return CurrentClocks().FrameNumber; }
float Scale() { return CurrentClocks().Scale; }
void SetScale(float scale) { CurrentClocks().Scale = std::max(scale, 0.0f); }

double ReadClock() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

double FrameAge() { return ReadClock() - CurrentClocks().FrameStart; }

void Advance(double realSeconds) {
    Clocks& clocks = CurrentClocks();
    ++clocks.FrameNumber;
    clocks.FrameStart = ReadClock();
    clocks.UnscaledNow += realSeconds;
    clocks.UnscaledDelta = static_cast<float>(std::clamp(realSeconds, 0.0, MaxDelta));
    clocks.Delta = clocks.UnscaledDelta * clocks.Scale;
    clocks.Now += static_cast<double>(clocks.Delta);
}

}  // namespace Engine::Time
