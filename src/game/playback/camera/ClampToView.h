#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar {

// Returns the position, moved so that a text there is neither cut off at the sides of the screen nor hidden behind the displays at the top
// and bottom. `margin` is half the width of the text, relative to the width of the screen. Positions behind the camera are not moved.
Engine::Vec3 ClampToView(Engine::Vec3 position, float margin);

}  // namespace Kelmar
