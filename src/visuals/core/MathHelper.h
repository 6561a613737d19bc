#pragma once
#include <span>

#include "engine/core/MathTypes.h"

// Positions on shapes at the progress t, where 1 is the whole way round, and other small calculations.
namespace Brindle::Framework::Core::Helpers {

struct MathHelper {
    static constexpr float EPSILON = 0.00001f;

    struct Spliting {
        float ProgressDistribution = 1, DelayDistribution = 0;
    };
    static Spliting GetDistribution(float split, float percentDelay);  // durations of a step and a delay when 1 is split into steps
    static float Modulo(float n, float m);  // like std::fmod, but a multiple of m gives m instead of 0; n = 0 gives 0

    static bool EqualsInTolerance(float value, float compare, float tolerance);
    static bool EqVector(Engine::Vec3 a, Engine::Vec3 b);  // ignores z
    static bool IsEquel(float value, float compare) { return EqualsInTolerance(value, compare, EPSILON); }

    static Engine::Vec2 GetRectPosition(float width, float height, float t);  // from the upper left corner, clockwise, at constant speed
    static Engine::Vec2 GetRectPositionUniform(float width, float height, float t);  // a quarter of the time for each side
    static Engine::Vec2 GetCirclePosition(float xRange, float yRange, float t);      // from the centre, clockwise from the top
    // For t above 1 the last segment is extended or, if outTGoToStart is true, the line starts again. A lineLength of -1 is computed here.
    static Engine::Vec2 GetLinePosition(std::span<const Engine::Vec2> path, float t, bool outTGoToStart, float lineLength = -1);
    static float GetLineLength(std::span<const Engine::Vec2> path);

    static float AngleDirectionFromPosition(Engine::Vec3 start, Engine::Vec3 goal);  // degrees
    static Engine::Quat RotationFromVectors(Engine::Vec3 start, Engine::Vec3 goal, float shiftAngle);
};

}  // namespace Brindle::Framework::Core::Helpers
