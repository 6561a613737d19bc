#include "engine/core/TypeCalls.h"

namespace Engine {

std::optional<double> NumberIn(const Value& value) {
    if (const auto* boolean = value.As<bool>()) return *boolean ? 1 : 0;
    if (const auto* integer = value.As<int>()) return *integer;
    if (const auto* integer = value.As<std::int64_t>()) return static_cast<double>(*integer);
    if (const auto* number = value.As<float>()) return static_cast<double>(*number);
    if (const auto* number = value.As<double>()) return *number;
    return {};
}

}  // namespace Engine
