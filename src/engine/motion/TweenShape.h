#pragma once

namespace Engine {
struct TweenPlan;
struct TweenRecord;

void FindStart(TweenRecord& tween);   // as it begins, and again for each round of a sequence that adds up
void WriteValue(TweenRecord& tween);  // what belongs to its present position

}  // namespace Engine
