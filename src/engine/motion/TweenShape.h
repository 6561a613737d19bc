#pragma once

namespace Engine {
struct TweenPlan;
struct TweenRecord;

bool ReadsStart(const TweenPlan& plan);
void WriteValue(TweenRecord& tween);  // what belongs to its present position

}  // namespace Engine
