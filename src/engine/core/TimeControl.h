#pragma once

namespace Engine::Time {

// Advances the clocks at the beginning of a frame.
void Advance(double realSeconds);

}  // namespace Engine::Time
