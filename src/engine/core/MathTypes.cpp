#include "engine/core/MathTypes.h"

#include <glm/common.hpp>

namespace Engine {

namespace {
std::uint8_t ToByte(float value) {
    if (!(value > 0)) return 0;  // unlike value <= 0, this condition is also true for NaN
    return value < 1 ? static_cast<std::uint8_t>(value * 255 + 0.5f) : 255;
}
}  // namespace

Rgba8::Rgba8(Color color) : r(ToByte(color.r)), g(ToByte(color.g)), b(ToByte(color.b)), a(ToByte(color.a)) {}

Rgba8::operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }

bool Rect::Contains(Vec2 point) const { return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height; }

void Bounds::Enclose(const Bounds& other) {
    min = glm::min(min, other.min);
    max = glm::max(max, other.max);
}

}  // namespace Engine
