#ifndef ENGINE_CORE_PRECOMPILED_H
#define ENGINE_CORE_PRECOMPILED_H
// The standard library and the core, nothing else: compiled once for each library. Whatever stands in here has an include guard:
// a compiler cache may bring this file precompiled in another folder, and #pragma once does not recognise its headers then.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Promise.h"
#include "engine/core/Signal.h"
#include "engine/core/Type.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#endif  // ENGINE_CORE_PRECOMPILED_H
