#pragma once
#include "engine/core/MathTypes.h"

namespace Kelmar {

// Where words for a place stand so that neither the borders cut them nor the displays above and below hide them. Margin: half their
// length, as a part of the view's width.
Engine::Vec3 InView(Engine::Vec3 place, float margin);

}  // namespace Kelmar
