#pragma once

namespace Engine {
struct TweenSettings;
struct TweenRecord;

// Determines the start value in the tween's settings, for example by reading the current value. If the tween is part of a sequence with
// LoopType::Accumulate, this function is called again in each loop, and may also move the end value.
void DetermineStartAndEnd(TweenRecord& tween);
void WriteValue(TweenRecord& tween);  // computes the value at the current position and writes it

}  // namespace Engine
