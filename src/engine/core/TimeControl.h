#pragma once

namespace Engine::Time {

void Advance(double realSeconds);  // the frame's second step; nobody else moves the clocks

}  // namespace Engine::Time
