#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar {

// Where words for a place stand so that the left or right border does not cut them. Margin: half their length, as a part of the view's
// width.
Engine::Vec3 InView(Engine::Vec3 place, float margin);

}  // namespace Kelmar
