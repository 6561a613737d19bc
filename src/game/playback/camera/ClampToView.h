#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar {

// Returns the position, moved so that a text there is neither cut off at the sides of the screen nor hidden behind the displays at the top
// and bottom. `textSize` is in world units. Positions behind the camera are not moved.
Engine::Vec3 ClampToView(Engine::Vec3 position, Engine::Vec2 textSize);

}  // namespace Kelmar
