#pragma once

namespace Engine {
struct TweenPlan;
struct TweenRecord;

// Reads the start value and stores it in the tween's plan. If the tween is part of a sequence with LoopType::Accumulate, this function is
// called again in each loop, and may also move the end value.
void DetermineStartAndEnd(TweenRecord& tween);
void WriteValue(TweenRecord& tween);  // computes the value at the current position and writes it

}  // namespace Engine
