#pragma once
#include <span>

#include "engine/core/MathTypes.h"

// Progress along shapes. Places are offsets from the shape's start; t = 1 is once round.
namespace Brindle::Framework::Core::Helpers {

struct MathHelper {
    static constexpr float EPSILON = 0.00001f;

    struct Spliting {
        float ProgressDistribution = 1, DelayDistribution = 0;
    };
    static Spliting GetDistribution(float split, float percentDelay);  // of one step; 1 or less is no split
    static float Modulo(float n, float m);                             // into (0, m]: a whole multiple is m; 0 stays 0

    static bool EqualsInTolerance(float value, float compare, float tolerance);
    static bool EqVector(Engine::Vec3 a, Engine::Vec3 b);  // without z
    static bool IsEquel(float value, float compare) { return EqualsInTolerance(value, compare, EPSILON); }

    static Engine::Vec2 GetRectPosition(float width, float height, float t);         // at one speed, clockwise
    static Engine::Vec2 GetRectPositionUniform(float width, float height, float t);  // a quarter of the time for each side
    static Engine::Vec2 GetCirclePosition(float xRange, float yRange, float t);
    // Beyond its end the line goes on straight, or starts again when outTGoToStart. A length of -1 is measured.
    static Engine::Vec2 GetLinePosition(std::span<const Engine::Vec2> path, float t, bool outTGoToStart, float lineLength = -1);
    static float GetLineLength(std::span<const Engine::Vec2> path);

    static float AngleDirectionFromPosition(Engine::Vec3 start, Engine::Vec3 goal);  // degrees
    static Engine::Quat RotationFromVectors(Engine::Vec3 start, Engine::Vec3 goal, float shiftAngle);
};

}  // namespace Brindle::Framework::Core::Helpers
