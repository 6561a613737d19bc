#include <gtest/gtest.h>
#include <random>
#include "engine/core/Math.h"
#include "engine/physics/BoxSweep.h"

using namespace Engine;

namespace {

using Exact = glm::dvec3;

// How far two boxes are apart along the direction that separates them best, in double precision; below 0: they overlap.
double Separation(const Box& a, const Box& b) {
    Exact axes[15];
    int count = 0;
    for (int i = 0; i < 3; ++i) axes[count++] = Exact(a.axis[i]);
    for (int i = 0; i < 3; ++i) axes[count++] = Exact(b.axis[i]);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const Exact axis = glm::cross(Exact(a.axis[i]), Exact(b.axis[j]));
            if (glm::length(axis) > 1e-3) axes[count++] = glm::normalize(axis);
        }
    double separation = -1e300;
    for (int k = 0; k < count; ++k) {
        double reach = 0;
        for (int i = 0; i < 3; ++i)
            reach += std::abs(glm::dot(axes[k], Exact(a.axis[i]))) * a.half[i] + std::abs(glm::dot(axes[k], Exact(b.axis[i]))) * b.half[i];
        separation = std::max(separation, std::abs(glm::dot(axes[k], Exact(b.center) - Exact(a.center))) - reach);
    }
    return separation;
}

class Random {
public:
    float Between(float min, float max) { return std::uniform_real_distribution<float>(min, max)(_engine); }
    Vec3 Inside(float reach) { return {Between(-reach, reach), Between(-reach, reach), Between(-reach, reach)}; }
    Quat Rotation() { return glm::normalize(Quat(Between(-1, 1), Between(-1, 1), Between(-1, 1), Between(-1, 1))); }
    Box AnyBox(float reach) {
        const Vec3 half{Between(0.05f, 2), Between(0.05f, 2), Between(0.05f, 2)};
        return MakeBox(Inside(reach), Between(0, 1) < 0.3f ? Quat(1, 0, 0, 0) : Rotation(), half);
    }

private:
    std::mt19937 _engine{7};
};

bool IsInside(const Box& box, Vec3 point) {
    for (int i = 0; i < 3; ++i)
        if (std::abs(glm::dot(point - box.center, box.axis[i])) >= box.half[i]) return false;
    return true;
}

Box Moved(Box box, Vec3 way) {
    box.center += way;
    return box;
}

}  // namespace

// Against the plain truth: just before the reported place the boxes are apart, just behind it they overlap.
TEST(BoxSweep, AgreesWithExactSeparationOnRandomBoxes) {
    Random random;
    int hits = 0, misses = 0, insides = 0;
    for (int i = 0; i < 20000; ++i) {
        const Box a = random.AnyBox(6), b = random.AnyBox(3);
        const Vec3 direction = glm::normalize(random.Inside(1) + Vec3(0, 0, 1e-3f));
        const float length = 12;
        float distance = -1;
        Vec3 normal;
        switch (SweepBoxes(a, direction, length, b, distance, normal)) {
            case SweepResult::StartsInside:
                ++insides;
                EXPECT_LT(Separation(a, b), 1e-5);
                EXPECT_EQ(distance, 0);
                break;
            case SweepResult::Hit: {
                ++hits;
                const Box there = Moved(a, direction * distance);
                EXPECT_NEAR(Separation(there, b), 0, 3e-5);
                const float speed = -glm::dot(direction, normal);
                ASSERT_GE(speed, 0);
                if (speed > 0.01f) {
                    EXPECT_GT(Separation(Moved(there, direction * -0.002f), b), 0);
                }
                const Vec3 point = ContactPoint(there, b, normal);
                EXPECT_LT(glm::distance(ClosestPoint(b, point), point), 1e-4f);
                EXPECT_LT(glm::distance(ClosestPoint(there, point), point), 4e-3f) << i;
                EXPECT_NEAR(glm::length(normal), 1, 1e-4f);
                break;
            }
            case SweepResult::Miss:
                ++misses;
                for (float way = 0; way <= length; way += 0.25f) EXPECT_GT(Separation(Moved(a, direction * way), b), -1e-4);
                break;
        }
    }
    EXPECT_GT(hits, 1000);
    EXPECT_GT(misses, 2000);
    EXPECT_GT(insides, 500);
}

// A precision ray runs at the depth of the contact point: on the rim of a plate it would miss.
TEST(BoxSweep, ContactIsTheMiddleOfWhatTouches) {
    const Box plate = MakeBox(Vec3(5, 0, 0.5f), Quat(1, 0, 0, 0), {0.1f, 2, 1});
    const Box aim = MakeBox(Vec3(0), Math::LookRotation({1, 0, 0}), {3, 0.05f, 0.05f});
    float distance;
    Vec3 normal;
    ASSERT_EQ(SweepBoxes(aim, {1, 0, 0}, 20, plate, distance, normal), SweepResult::Hit);
    EXPECT_NEAR(distance, 4.85f, 1e-5f);
    const Vec3 point = ContactPoint(Moved(aim, {distance, 0, 0}), plate, normal);
    EXPECT_LT(glm::distance(point, Vec3(4.9f, 0, 0.5f)), 1e-4f);

    // An edge that reaches over the plate on one side only: the middle of the common part.
    const Box shifted = Moved(aim, {0, 0, 2.5f});
    ASSERT_EQ(SweepBoxes(shifted, glm::normalize(Vec3(1, 0.2f, 0)), 20, plate, distance, normal), SweepResult::Hit);
    const Vec3 common = ContactPoint(Moved(shifted, glm::normalize(Vec3(1, 0.2f, 0)) * distance), plate, normal);
    EXPECT_NEAR(common.z, 0.5f, 1e-4f);
}

TEST(BoxSweep, RayAgreesWithAThinSweep) {
    Random random;
    for (int i = 0; i < 5000; ++i) {
        const Box box = random.AnyBox(3);
        const Vec3 origin = random.Inside(8), direction = glm::normalize(random.Inside(1) + Vec3(1e-3f, 0, 0));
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
            Box inner = box;  // grazing is a matter of rounding
            inner.half -= Vec3(1e-3f);
            for (float way = 0; way < 16; way += 0.1f) EXPECT_FALSE(IsInside(inner, origin + direction * way));
        }
    }
}
