#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar {

// Moves the position of a text so that the text is not cut off at the sides of the screen or covered by the displays at its top and
// bottom. `margin` is half the width of the text, relative to the width of the screen.
Engine::Vec3 ClampToView(Engine::Vec3 position, float margin);

}  // namespace Kelmar
