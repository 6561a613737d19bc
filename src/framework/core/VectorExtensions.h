#pragma once
#include "engine/core/MathTypes.h"

// Functions that return changed copies of vectors and colours, and simple geometry.
namespace Orvik::Core::ExtensionMethods {
using Engine::Vec2;
using Engine::Vec3;
using Engine::Vec4;

inline Vec2 xy(Vec3 v) { return {v.x, v.y}; }
inline Vec2 xz(Vec3 v) { return {v.x, v.z}; }
inline Vec2 yz(Vec3 v) { return {v.y, v.z}; }
inline Vec2 yx(Vec3 v) { return {v.y, v.x}; }
inline Vec2 zx(Vec3 v) { return {v.z, v.x}; }
inline Vec2 zy(Vec3 v) { return {v.z, v.y}; }

inline Vec3 WithX(Vec3 v, float x) { return {x, v.y, v.z}; }
inline Vec3 WithY(Vec3 v, float y) { return {v.x, y, v.z}; }
inline Vec3 WithZ(Vec3 v, float z) { return {v.x, v.y, z}; }
inline Vec3 WithXY(Vec3 v, float x, float y) { return {x, y, v.z}; }
inline Vec3 WithXZ(Vec3 v, float x, float z) { return {x, v.y, z}; }
inline Vec3 WithYZ(Vec3 v, float y, float z) { return {v.x, y, z}; }
inline Vec2 WithX(Vec2 v, float x) { return {x, v.y}; }
inline Vec2 WithY(Vec2 v, float y) { return {v.x, y}; }
inline Vec3 WithZ(Vec2 v, float z) { return {v.x, v.y, z}; }
inline Vec4 WithX(Vec4 v, float x) { return {x, v.y, v.z, v.w}; }
inline Vec4 WithY(Vec4 v, float y) { return {v.x, y, v.z, v.w}; }
inline Vec4 WithZ(Vec4 v, float z) { return {v.x, v.y, z, v.w}; }
inline Vec4 WithW(Vec4 v, float w) { return {v.x, v.y, v.z, w}; }

inline Vec3 WithAddAll(Vec3 v, float addX, float addY, float addZ) { return v + Vec3(addX, addY, addZ); }
inline Vec3 WithAddAll(Vec3 v, float addedValue) { return v + addedValue; }
inline Vec3 WithAddX(Vec3 v, float addedValue) { return WithAddAll(v, addedValue, 0, 0); }
inline Vec3 WithAddY(Vec3 v, float addedValue) { return WithAddAll(v, 0, addedValue, 0); }
inline Vec3 WithAddZ(Vec3 v, float addedValue) { return WithAddAll(v, 0, 0, addedValue); }
inline Vec3 WithAddXY(Vec3 v, float addX, float addY) { return WithAddAll(v, addX, addY, 0); }
inline Vec3 WithAddXZ(Vec3 v, float addX, float addZ) { return WithAddAll(v, addX, 0, addZ); }
inline Vec3 WithAddYZ(Vec3 v, float addY, float addZ) { return WithAddAll(v, 0, addY, addZ); }
inline Vec2 WithAddAll(Vec2 v, float addX, float addY) { return v + Vec2(addX, addY); }
inline Vec2 WithAddAll(Vec2 v, float addedValue) { return v + addedValue; }
inline Vec2 WithAddX(Vec2 v, float addedValue) { return WithAddAll(v, addedValue, 0); }
inline Vec2 WithAddY(Vec2 v, float addedValue) { return WithAddAll(v, 0, addedValue); }

inline Vec3 WithMultAll(Vec3 v, float multX, float multY, float multZ) { return v * Vec3(multX, multY, multZ); }
inline Vec3 WithMultX(Vec3 v, float multiplyBy) { return WithX(v, v.x * multiplyBy); }
inline Vec3 WithMultY(Vec3 v, float multiplyBy) { return WithY(v, v.y * multiplyBy); }
inline Vec3 WithMultZ(Vec3 v, float multiplyBy) { return WithZ(v, v.z * multiplyBy); }
inline Vec3 WithMultXY(Vec3 v, float multX, float multY) { return WithXY(v, v.x * multX, v.y * multY); }
inline Vec3 WithMultXZ(Vec3 v, float multX, float multZ) { return WithXZ(v, v.x * multX, v.z * multZ); }
inline Vec3 WithMultYZ(Vec3 v, float multY, float multZ) { return WithYZ(v, v.y * multY, v.z * multZ); }
inline Vec2 WithMultAll(Vec2 v, float multX, float multY) { return v * Vec2(multX, multY); }
inline Vec2 WithMultX(Vec2 v, float multiplyBy) { return WithX(v, v.x * multiplyBy); }
inline Vec2 WithMultY(Vec2 v, float multiplyBy) { return WithY(v, v.y * multiplyBy); }

// minMax.x is the minimum, minMax.y the maximum. Unlike std::clamp(), this function allows a minimum above the maximum.
inline float ClampTo(float value, Vec2 minMax) {
    if (value < minMax.x) return minMax.x;
    return value > minMax.y ? minMax.y : value;
}
inline Vec3 ClampAll(Vec3 v, Vec2 minMaxX, Vec2 minMaxY, Vec2 minMaxZ) {
    return {ClampTo(v.x, minMaxX), ClampTo(v.y, minMaxY), ClampTo(v.z, minMaxZ)};
}
inline Vec3 ClampAll(Vec3 v, Vec2 minMax) { return ClampAll(v, minMax, minMax, minMax); }
inline Vec3 ClampAll(Vec3 v, float minX, float maxX, float minY, float maxY, float minZ, float maxZ) {
    return ClampAll(v, Vec2(minX, maxX), Vec2(minY, maxY), Vec2(minZ, maxZ));
}
inline Vec3 ClampX(Vec3 v, Vec2 minMax) { return WithX(v, ClampTo(v.x, minMax)); }
inline Vec3 ClampY(Vec3 v, Vec2 minMax) { return WithY(v, ClampTo(v.y, minMax)); }
inline Vec3 ClampZ(Vec3 v, Vec2 minMax) { return WithZ(v, ClampTo(v.z, minMax)); }
inline Vec3 ClampX(Vec3 v, float minX, float maxX) { return ClampX(v, Vec2(minX, maxX)); }
inline Vec3 ClampY(Vec3 v, float minY, float maxY) { return ClampY(v, Vec2(minY, maxY)); }
inline Vec3 ClampZ(Vec3 v, float minZ, float maxZ) { return ClampZ(v, Vec2(minZ, maxZ)); }
inline Vec3 ClampXY(Vec3 v, Vec2 minMaxX, Vec2 minMaxY) { return ClampY(ClampX(v, minMaxX), minMaxY); }
inline Vec3 ClampXZ(Vec3 v, Vec2 minMaxX, Vec2 minMaxZ) { return ClampZ(ClampX(v, minMaxX), minMaxZ); }
inline Vec3 ClampYZ(Vec3 v, Vec2 minMaxY, Vec2 minMaxZ) { return ClampZ(ClampY(v, minMaxY), minMaxZ); }
inline Vec3 ClampXY(Vec3 v, float minX, float maxX, float minY, float maxY) { return ClampXY(v, Vec2(minX, maxX), Vec2(minY, maxY)); }
inline Vec3 ClampXZ(Vec3 v, float minX, float maxX, float minZ, float maxZ) { return ClampXZ(v, Vec2(minX, maxX), Vec2(minZ, maxZ)); }
inline Vec3 ClampYZ(Vec3 v, float minY, float maxY, float minZ, float maxZ) { return ClampYZ(v, Vec2(minY, maxY), Vec2(minZ, maxZ)); }

inline Vec3 MultiplyElementWise(Vec3 v, Vec3 u) { return v * u; }
inline Vec3 DivideElementWise(Vec3 v, Vec3 u) { return v / u; }
inline Vec3 MultiplyElementWise(Vec2 v, Vec2 u) { return WithZ(v * u, 0); }
inline Vec3 DivideElementWise(Vec2 v, Vec2 u) { return WithZ(v / u, 0); }
// Linear interpolation; a normalizedDistance outside 0..1 extrapolates.
inline Vec3 Towards(Vec3 v, Vec3 v2, float normalizedDistance) { return v + (v2 - v) * normalizedDistance; }
inline Vec3 InBetween(Vec3 v, Vec3 v2) { return Towards(v, v2, 0.5f); }

// Returns the point nearest to `point` on the line through the origin in the given direction. Pass isNormalized = true if the direction has
// length 1.
Vec3 NearestPointOnAxis(Vec3 axisDirection, Vec3 point, bool isNormalized = false);
// Returns the point nearest to `point` on the line through pointOnLine in the given direction.
Vec3 NearestPointOnLine(Vec3 lineDirection, Vec3 point, Vec3 pointOnLine, bool isNormalized = false);
Vec2 ProjectOn(Vec2 vector, Vec2 onNormal);
float MinAbsComponent(Vec3 vec);
// Returns true if p is inside the triangle, on an edge or on a corner. The triangle may have either winding order.
bool PointInTriangle2D(Vec2 p, Vec2 t0, Vec2 t1, Vec2 t2);

using Engine::Color;
inline Color WithR(Color c, float r) { return {r, c.g, c.b, c.a}; }
inline Color WithG(Color c, float g) { return {c.r, g, c.b, c.a}; }
inline Color WithB(Color c, float b) { return {c.r, c.g, b, c.a}; }
inline Color WithA(Color c, float a) { return c.WithAlpha(a); }
inline Color WithRGB(Color c, float r, float g, float b) { return {r, g, b, c.a}; }
inline Color MultiplyComponents(Color c, float r, float g, float b, float a = 1) { return {c.r * r, c.g * g, c.b * b, c.a * a}; }
inline Color MultiplyRGB(Color c, float scale) { return MultiplyComponents(c, scale, scale, scale); }
inline Color MultiplyRGBA(Color c, float scale) { return MultiplyComponents(c, scale, scale, scale, scale); }
inline Color Clamp(Color c) { return {ClampTo(c.r, {0, 1}), ClampTo(c.g, {0, 1}), ClampTo(c.b, {0, 1}), ClampTo(c.a, {0, 1})}; }

}  // namespace Orvik::Core::ExtensionMethods
