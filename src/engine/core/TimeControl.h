#pragma once

namespace Engine::Time {

void Advance(double realSeconds);  // begins the time of a new frame; only called by Loop

}  // namespace Engine::Time
