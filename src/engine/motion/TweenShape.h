#pragma once

namespace Engine {
struct TweenPlan;
struct TweenRecord;

void DetermineStartAndEnd(TweenRecord& tween);  // reads the start value; called again in each loop of a sequence with LoopType::AddUp
void WriteValue(TweenRecord& tween);            // writes the value for the current position

}  // namespace Engine
