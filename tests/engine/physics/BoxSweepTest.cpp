#include <gtest/gtest.h>
#include <limits>
#include <random>
#include "engine/core/Math.h"
#include "engine/physics/BoxSweep.h"

using namespace Engine;

namespace {

using DVec3 = glm::dvec3;

// The distance between the projections of the boxes onto the axis, which is a unit vector. Negative if the projections overlap.
double GapAlongAxis(DVec3 axis, const Box& a, const Box& b) {
    double halfExtents = 0;
    for (int i = 0; i < 3; ++i)
        halfExtents +=
            std::abs(glm::dot(axis, DVec3(a.axes[i]))) * a.halfExtents[i] + std::abs(glm::dot(axis, DVec3(b.axes[i]))) * b.halfExtents[i];
    const double centerDistance = std::abs(glm::dot(axis, DVec3(b.center) - DVec3(a.center)));
    return centerDistance - halfExtents;
}

// Returns the axes of both boxes, and the cross product of each pair of them.
std::vector<DVec3> FindSeparatingAxes(const Box& a, const Box& b) {
    std::vector<DVec3> axes;
    for (const Vec3& axis : a.axes) axes.emplace_back(axis);
    for (const Vec3& axis : b.axes) axes.emplace_back(axis);
    for (const Vec3& axisA : a.axes)
        for (const Vec3& axisB : b.axes) {
            const DVec3 perpendicular = glm::cross(DVec3(axisA), DVec3(axisB));
            const bool areParallel = glm::length(perpendicular) <= 1e-3;
            if (!areParallel) axes.push_back(glm::normalize(perpendicular));
        }
    return axes;
}

// Separating axis test in double precision: returns the largest gap along any axis. The result is negative if the boxes overlap.
double Separation(const Box& a, const Box& b) {
    double largestGap = std::numeric_limits<double>::lowest();
    for (const DVec3& axis : FindSeparatingAxes(a, b)) largestGap = std::max(largestGap, GapAlongAxis(axis, a, b));
    return largestGap;
}

class RandomShapes {
public:
    float Number(float min, float max) { return std::uniform_real_distribution<float>(min, max)(_engine); }
    Vec3 Point(float maxCoordinate) {
        return {Number(-maxCoordinate, maxCoordinate), Number(-maxCoordinate, maxCoordinate), Number(-maxCoordinate, maxCoordinate)};
    }
    Quat Rotation() { return glm::normalize(Quat(Number(-1, 1), Number(-1, 1), Number(-1, 1), Number(-1, 1))); }
    Box MakeRandomBox(float maxCoordinate) {
        const Vec3 half{Number(0.05f, 2), Number(0.05f, 2), Number(0.05f, 2)};
        const bool isAxisAligned = Number(0, 1) < 0.3f;
        const Quat rotation = isAxisAligned ? Quat(1, 0, 0, 0) : Rotation();
        return MakeBox(Point(maxCoordinate), rotation, half);
    }

private:
    std::mt19937 _engine{7};
};

bool IsInside(const Box& box, Vec3 point) {
    for (int i = 0; i < 3; ++i)
        if (std::abs(glm::dot(point - box.center, box.axes[i])) >= box.halfExtents[i]) return false;
    return true;
}

Box Translated(Box box, Vec3 offset) {
    box.center += offset;
    return box;
}

}  // namespace

// Compares the results with a slower but simpler test of the separation: the boxes must be apart just before the reported hit, and touch at
// the hit.
TEST(BoxSweep, AgreesWithTheSeparatingAxisTest) {
    RandomShapes random;
    int hitCount = 0, missCount = 0, insideCount = 0;
    for (int i = 0; i < 20000; ++i) {
        const Box a = random.MakeRandomBox(6), b = random.MakeRandomBox(3);
        const Vec3 direction = glm::normalize(random.Point(1) + Vec3(0, 0, 1e-3f));
        const float length = 12;
        float distance = -1;
        Vec3 normal;
        switch (SweepBoxes(a, direction, length, b, distance, normal)) {
            case SweepResult::StartsInside:
                ++insideCount;
                EXPECT_LT(Separation(a, b), 1e-5);
                EXPECT_EQ(distance, 0);
                break;
            case SweepResult::Hit: {
                ++hitCount;
                const Box atHit = Translated(a, direction * distance);
                EXPECT_NEAR(Separation(atHit, b), 0, 3e-5);
                const float approachSpeed = -glm::dot(direction, normal);
                ASSERT_GE(approachSpeed, 0);
                const bool isGrazing = approachSpeed <= 0.01f;
                if (!isGrazing) {
                    const Box justBeforeHit = Translated(atHit, direction * -0.002f);
                    EXPECT_GT(Separation(justBeforeHit, b), 0);
                }
                const Vec3 point = ContactPoint(atHit, b, normal);
                EXPECT_LT(glm::distance(ClosestPoint(b, point), point), 1e-4f);
                EXPECT_LT(glm::distance(ClosestPoint(atHit, point), point), 4e-3f) << i;
                EXPECT_NEAR(glm::length(normal), 1, 1e-4f);
                break;
            }
            case SweepResult::Miss:
                ++missCount;
                for (float offset = 0; offset <= length; offset += 0.25f)
                    EXPECT_GT(Separation(Translated(a, direction * offset), b), -1e-4);
                break;
        }
    }
    EXPECT_GT(hitCount, 1000);
    EXPECT_GT(missCount, 2000);
    EXPECT_GT(insideCount, 500);
}

// To find a reflection, the game sweeps a box and then casts a ray at the z coordinate of the contact point. If this point were at the edge
// of a plate, the ray could miss the plate.
TEST(BoxSweep, ContactPointIsTheCenterOfTheTouchingArea) {
    const Box plate = MakeBox(Vec3(5, 0, 0.5f), Quat(1, 0, 0, 0), {0.1f, 2, 1});
    const Box aim = MakeBox(Vec3(0), Math::LookRotation({1, 0, 0}), {3, 0.05f, 0.05f});
    float distance;
    Vec3 normal;
    ASSERT_EQ(SweepBoxes(aim, {1, 0, 0}, 20, plate, distance, normal), SweepResult::Hit);
    EXPECT_NEAR(distance, 4.85f, 1e-5f);
    const Vec3 point = ContactPoint(Translated(aim, {distance, 0, 0}), plate, normal);
    EXPECT_LT(glm::distance(point, Vec3(4.9f, 0, 0.5f)), 1e-4f);

    // This aim is shifted until its end is level with the edge of the plate. It still touches the plate over its whole depth.
    const Box shifted = Translated(aim, {0, 0, 2.5f});
    ASSERT_EQ(SweepBoxes(shifted, glm::normalize(Vec3(1, 0.2f, 0)), 20, plate, distance, normal), SweepResult::Hit);
    const Vec3 centerOfOverlap = ContactPoint(Translated(shifted, glm::normalize(Vec3(1, 0.2f, 0)) * distance), plate, normal);
    EXPECT_NEAR(centerOfOverlap.z, 0.5f, 1e-4f);
}

TEST(BoxSweep, RaysHitTheSurfaceAndMissOnlyWhatIsNotInTheirWay) {
    RandomShapes random;
    for (int i = 0; i < 5000; ++i) {
        const Box box = random.MakeRandomBox(3);
        const Vec3 origin = random.Point(8), direction = glm::normalize(random.Point(1) + Vec3(1e-3f, 0, 0));
        float distance;
        Vec3 normal;
        const bool startsInside = IsInside(box, origin);
        if (CastRay(origin, direction, 16, box, distance, normal)) {
            EXPECT_FALSE(startsInside);
            const Vec3 point = origin + direction * distance;
            EXPECT_LT(glm::distance(ClosestPoint(box, point), point), 1e-4f);
            EXPECT_GE(-glm::dot(normal, direction), 0);
            EXPECT_GT(glm::distance(ClosestPoint(box, point + normal * 0.01f), point + normal * 0.01f), 0.009f);
        } else if (!startsInside) {
            Box smallerBox = box;  // whether a ray hits a box that it only grazes depends on rounding errors
            smallerBox.halfExtents -= Vec3(1e-3f);
            for (float offset = 0; offset < 16; offset += 0.1f) EXPECT_FALSE(IsInside(smallerBox, origin + direction * offset));
        }
    }
}
