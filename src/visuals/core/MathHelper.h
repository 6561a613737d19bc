#pragma once
#include <span>

#include "engine/core/MathTypes.h"

// Functions for numbers, angles, and positions on outlines and lines. The parameter `t` of a position is the progress: 0 at the start, 1 at
// the end.
namespace Brindle::Framework::Core::Helpers {

struct MathHelper {
    static constexpr float EPSILON = 0.00001f;

    struct Spliting {
        float ProgressDistribution = 1;  // duration of each step
        float DelayDistribution = 0;     // duration of each delay
    };
    // Divides a duration of 1 into steps with delays between them. The delays together take up delayRatio of the duration.
    static Spliting GetDistribution(float stepCount, float delayRatio);
    // Like std::fmod, but Modulo(6, 3) returns 3 instead of 0, and a divisor of 0 returns 0.
    static float Modulo(float value, float divisor);

    static bool EqualsInTolerance(float value, float compare, float tolerance);
    static bool EqVector(Engine::Vec3 a, Engine::Vec3 b);  // ignores z
    static bool IsEquel(float value, float compare) { return EqualsInTolerance(value, compare, EPSILON); }

    // The outline of a rectangle starts at the upper left corner, which has the position (0, 0), and runs clockwise. GetRectPosition moves
    // at constant speed, GetRectPositionUniform takes the same time for each side.
    static Engine::Vec2 GetRectPosition(float width, float height, float t);
    static Engine::Vec2 GetRectPositionUniform(float width, float height, float t);
    // Returns an offset from the centre of an ellipse with these radii. The outline starts at the top and runs clockwise.
    static Engine::Vec2 GetCirclePosition(float xRadius, float yRadius, float t);
    // With t above 1, a loop starts again, and any other line continues straight on. Passing a known lineLength saves time.
    static Engine::Vec2 GetLinePosition(std::span<const Engine::Vec2> path, float t, bool isLoop, float lineLength = -1);
    static float GetLineLength(std::span<const Engine::Vec2> path);

    // The direction from start to goal in the XY plane. The first function returns the angle in degrees. The second function adds
    // shiftAngle and returns a rotation about the Z axis.
    static float AngleDirectionFromPosition(Engine::Vec3 start, Engine::Vec3 goal);
    static Engine::Quat RotationFromVectors(Engine::Vec3 start, Engine::Vec3 goal, float shiftAngle = 0);
};

}  // namespace Brindle::Framework::Core::Helpers
