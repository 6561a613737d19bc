#include "framework/core/VectorExtensions.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Math.h"

namespace Orvik::Core::ExtensionMethods {

Vec3 NearestPointOnAxis(Vec3 axisDirection, Vec3 point, bool isNormalized) {
    const Vec3 direction = isNormalized ? axisDirection : Engine::Math::Normalize(axisDirection);
    return direction * glm::dot(direction, point);
}
Vec3 NearestPointOnLine(Vec3 lineDirection, Vec3 point, Vec3 pointOnLine, bool isNormalized) {
    return pointOnLine + NearestPointOnAxis(lineDirection, point - pointOnLine, isNormalized);
}
Vec2 ProjectOn(Vec2 vector, Vec2 onNormal) { return onNormal * (glm::dot(vector, onNormal) / glm::dot(onNormal, onNormal)); }
float MinAbsComponent(Vec3 vec) { return std::min({std::abs(vec.x), std::abs(vec.y), std::abs(vec.z)}); }

bool PointInTriangle2D(Vec2 p, Vec2 t0, Vec2 t1, Vec2 t2) {
    // s and t are the barycentric coordinates of p, multiplied by doubleArea, which is negative if the triangle is clockwise.
    const float s = t0.y * t2.x - t0.x * t2.y + (t2.y - t0.y) * p.x + (t0.x - t2.x) * p.y;
    const float t = t0.x * t1.y - t0.y * t1.x + (t0.y - t1.y) * p.x + (t1.x - t0.x) * p.y;
    if ((s < 0 && t > 0) || (s > 0 && t < 0)) return false;

    const float doubleArea = -t1.y * t2.x + t0.y * (t2.x - t1.x) + t0.x * (t1.y - t2.y) + t1.x * t2.y;
    if (doubleArea < 0) return s <= 0 && t <= 0 && s + t >= doubleArea;
    return s >= 0 && t >= 0 && s + t <= doubleArea;
}

}  // namespace Orvik::Core::ExtensionMethods
