#include "engine/core/TypeCalls.h"

namespace Engine {

std::optional<double> NumberIn(const Value& value) {
    if (const bool* flag = value.As<bool>()) return *flag ? 1 : 0;
    if (const int* whole = value.As<int>()) return *whole;
    if (const std::int64_t* whole = value.As<std::int64_t>()) return static_cast<double>(*whole);
    if (const float* real = value.As<float>()) return static_cast<double>(*real);
    if (const double* real = value.As<double>()) return *real;
    return {};
}

}  // namespace Engine
