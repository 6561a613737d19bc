// Benchmarks of the hero's aim and of whole frames with physics. The aim is a thin box that is swept along a line. Metal plates reflect it,
// and walls stop it.
#include <btBulletDynamicsCommon.h>

#include <memory>
#include <random>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Math.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

enum Layer { Default = 0, HitBox = 9, Plate = 10, Wall = 11 };
constexpr Vec3 AimHalfExtents(3, 0.05f, 0.05f);
constexpr int MaxHits = 256;

struct BoxSpec {
    Vec3 Center;
    float Angle;  // rotation about the z axis, in degrees
    Vec3 HalfExtents;
    Layer BoxLayer;
};

// Returns `boxCount` boxes, as in a level: a street of walls with random boxes above it. Two parallel plates are far above the street, so
// that an aim can bounce between them many times.
std::vector<BoxSpec> MakeLevel(int boxCount) {
    std::vector<BoxSpec> boxes{{{0, 19.9f, 0}, 0, {20, 0.1f, 1}, Plate}, {{0, 21.1f, 0}, 0, {20, 0.1f, 1}, Plate}};
    for (int i = 0; i < 20; ++i) boxes.push_back({{i * 10, -0.5f, 0}, 0, {5, 0.5f, 2}, Wall});
    std::mt19937 random(11);
    const auto between = [&](float min, float max) { return std::uniform_real_distribution<float>(min, max)(random); };
    while (static_cast<int>(boxes.size()) < boxCount) {
        const Vec3 center(between(0, 200), between(0.5f, 12), between(-2, 2));
        // Of ten boxes, five are hitboxes, three are in the default layer, one is a plate and one is a wall.
        switch (boxes.size() % 10) {
            case 5:
                boxes.push_back({center, between(-30, 30), {1.5f, 0.15f, 1}, Plate});
                break;
            case 6:
                boxes.push_back({center, 0, {1, 0.2f, 1}, Wall});
                break;
            case 7:
            case 8:
            case 9:
                boxes.push_back({center, 0, Vec3(0.3f), Default});
                break;
            default:
                boxes.push_back({center, between(-30, 30), {0.35f, 0.5f, 0.35f}, HitBox});
        }
    }
    return boxes;
}

BoxCollider& AddBox(const BoxSpec& box) {
    SceneObject& object = SceneObject::Make("Box");
    object.SetLayer(box.BoxLayer);
    object.GetTransform().SetPosition(box.Center);
    object.GetTransform().SetRotation(Math::FromEuler({0, 0, box.Angle}));
    object.GetTransform().SetLocalScale(box.HalfExtents * 2.0f);
    return object.Add<BoxCollider>();
}

struct Hit {
    Vec3 Point;  // zero if the sweep starts inside the box
    Vec3 Normal;
    float Distance;
    int BoxLayer;
};

// Sweep() and Ray() write at most MaxHits hits to `hits`, in any order, and return their number.
class OurPhysics {
public:
    explicit OurPhysics(const std::vector<BoxSpec>& level) {
        for (const BoxSpec& box : level) AddBox(box);
    }

    int Sweep(Vec3 from, Vec3 direction, Quat orientation, float length, Hit* hits) {
        const int count = PhysicsOf({}).SweepBox(from, AimHalfExtents, direction, orientation, length, LayerMask::All(), _raycastHits);
        return CopyHits(count, hits);
    }
    int Ray(Vec3 from, Vec3 direction, float length, Hit* hits) {
        return CopyHits(PhysicsOf({}).CastRay(from, direction, length, LayerMask::All(), _raycastHits), hits);
    }

private:
    int CopyHits(int count, Hit* hits) const {
        for (int i = 0; i < count; ++i) {
            const RaycastHit& hit = _raycastHits[i];
            hits[i] = {hit.Point, hit.Normal, hit.Distance, hit.Collider->GetSceneObject().Layer()};
        }
        return count;
    }
    TestWorld _world;
    RaycastHit _raycastHits[MaxHits];
};

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btQuaternion ToBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }

constexpr btScalar ContinueSearch = 1;  // Bullet reports all further hits if a callback returns this

struct SweepCollector : btCollisionWorld::ConvexResultCallback {
    Hit* Hits;
    int Count = 0;
    float Length;
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isWorldNormal) override {
        if (Count == MaxHits) return ContinueSearch;
        const btMatrix3x3& toWorld = result.m_hitCollisionObject->getWorldTransform().getBasis();
        const btVector3 normal = isWorldNormal ? result.m_hitNormalLocal : toWorld * result.m_hitNormalLocal;
        const bool startsInside = result.m_hitFraction == 0;
        const Vec3 point = startsInside ? Vec3(0) : FromBullet(result.m_hitPointLocal);
        const float distance = result.m_hitFraction * Length;
        Hits[Count++] = {point, FromBullet(normal), distance, result.m_hitCollisionObject->getUserIndex()};
        return ContinueSearch;
    }
};

struct RayCollector : btCollisionWorld::RayResultCallback {
    Hit* Hits;
    int Count = 0;
    float Length;
    Vec3 From, Direction;
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool) override {
        if (Count == MaxHits) return ContinueSearch;
        const float distance = result.m_hitFraction * Length;
        const Vec3 point = From + Direction * distance;
        Hits[Count++] = {point, FromBullet(result.m_hitNormalLocal), distance, result.m_collisionObject->getUserIndex()};
        return ContinueSearch;
    }
};

// Has the same functions as OurPhysics, but calls the physics library directly.
class BulletPhysics {
public:
    explicit BulletPhysics(const std::vector<BoxSpec>& level) {
        for (const BoxSpec& box : level) {
            _shapes.push_back(std::make_unique<btBoxShape>(ToBullet(box.HalfExtents)));
            auto& object = *_objects.emplace_back(std::make_unique<btCollisionObject>());
            object.setCollisionShape(_shapes.back().get());
            object.setWorldTransform(btTransform(ToBullet(Math::FromEuler({0, 0, box.Angle})), ToBullet(box.Center)));
            object.setUserIndex(box.BoxLayer);
            _world.addCollisionObject(&object);
        }
        _broadphase.optimize();
    }
    ~BulletPhysics() {
        for (const auto& object : _objects) _world.removeCollisionObject(object.get());
    }

    int Sweep(Vec3 from, Vec3 direction, Quat orientation, float length, Hit* hits) {
        SweepCollector collector;
        collector.Hits = hits;
        collector.Length = length;
        const btTransform start(ToBullet(orientation), ToBullet(from));
        const btTransform end(ToBullet(orientation), ToBullet(from + direction * length));
        _world.convexSweepTest(&_aimShape, start, end, collector);
        return collector.Count;
    }
    int Ray(Vec3 from, Vec3 direction, float length, Hit* hits) {
        RayCollector collector;
        collector.Hits = hits;
        collector.Length = length;
        collector.From = from;
        collector.Direction = direction;
        _world.rayTest(ToBullet(from), ToBullet(from + direction * length), collector);
        return collector.Count;
    }

private:
    btDefaultCollisionConfiguration _configuration;
    btCollisionDispatcher _dispatcher{&_configuration};
    btDbvtBroadphase _broadphase;
    btCollisionWorld _world{&_dispatcher, &_broadphase, &_configuration};
    btBoxShape _aimShape{ToBullet(AimHalfExtents)};
    std::vector<std::unique_ptr<btBoxShape>> _shapes;
    std::vector<std::unique_ptr<btCollisionObject>> _objects;
};

// Insertion sort, which is fast for the few hits of an aim.
void SortByDistance(Hit* hits, int count) {
    for (int i = 1; i < count; ++i) {
        const Hit hit = hits[i];
        int position = i;
        for (; position > 0 && hits[position - 1].Distance > hit.Distance; --position) hits[position] = hits[position - 1];
        hits[position] = hit;
    }
}

// Returns the first plate that the aim hits, or null if there is none or a wall is in front of it. The next call overwrites the result.
template <class Physics> const Hit* FindPlate(Physics& physics, Vec3 from, Vec3 direction, float length) {
    static Hit sweepHits[MaxHits], rayHits[MaxHits];
    const int sweepHitCount = physics.Sweep(from, direction, Math::LookRotation(direction), length, sweepHits);
    SortByDistance(sweepHits, sweepHitCount);
    for (int i = 0; i < sweepHitCount && sweepHits[i].BoxLayer != Wall; ++i) {
        const bool startsInside = sweepHits[i].Point == Vec3(0);
        if (startsInside || sweepHits[i].BoxLayer != Plate) continue;

        // The box of the aim can touch the plate with its side. A ray at the same depth finds the exact point and normal.
        const Vec3 rayStart(from.x, from.y, sweepHits[i].Point.z);
        const int rayHitCount = physics.Ray(rayStart, direction, length, rayHits);
        SortByDistance(rayHits, rayHitCount);
        const auto isPlateAhead = [](const Hit& hit) { return hit.BoxLayer == Plate && hit.Distance > 0; };
        const Hit* plate = std::find_if(rayHits, rayHits + rayHitCount, isPlateAhead);
        if (plate != rayHits + rayHitCount) return plate;
    }
    return nullptr;
}

// Follows the aim from plate to plate and returns the number of its straight segments.
template <class Physics> int CountAimSegments(Physics& physics, Vec3 from, Vec3 direction, float remainingLength) {
    constexpr int MaxSegments = 40;
    int segmentCount = 0;
    while (remainingLength > 0 && segmentCount < MaxSegments) {
        ++segmentCount;
        const Hit* plate = FindPlate(physics, from, direction, remainingLength);
        if (!plate) break;
        from += direction * plate->Distance;
        remainingLength -= plate->Distance;
        const Vec3 normalInPlane = glm::normalize(Vec3(Vec2(plate->Normal), 0));
        direction = glm::normalize(glm::reflect(direction, normalInPlane));
    }
    return segmentCount;
}

enum class AimStart { OnStreet, BetweenPlates };

template <class Physics, int BoxCount, AimStart Start> void Aim(benchmark::State& state) {
    constexpr float AimLength = 20;
    Physics physics(MakeLevel(BoxCount));
    std::mt19937 random(3);
    const auto between = [&](float min, float max) { return std::uniform_real_distribution<float>(min, max)(random); };
    std::vector<std::pair<Vec3, Vec3>> aims(400);
    for (auto& [from, direction] : aims) {
        constexpr bool IsBetweenPlates = Start == AimStart::BetweenPlates;
        const float angle = IsBetweenPlates ? between(0.7f, 0.8f) : between(-0.1f, 0.8f);
        from = IsBetweenPlates ? Vec3(-10, 20.5f, 0) : Vec3(between(0, 180), 1.3f, 0);
        direction = {std::cos(angle), std::sin(angle), 0};
    }
    std::size_t aimIndex = 0;
    for (auto _ : state) {
        const auto& [from, direction] = aims[aimIndex++ % aims.size()];
        benchmark::DoNotOptimize(CountAimSegments(physics, from, direction, AimLength));
    }
}

const char* const DirectCalls = "direct calls of Bullet";
const Comparison shortAim200("aim with few segments, 200 boxes", Aim<OurPhysics, 200, AimStart::OnStreet>, DirectCalls,
                             Aim<BulletPhysics, 200, AimStart::OnStreet>, 0.2);
const Comparison longAim200("aim with 15 segments, 200 boxes", Aim<OurPhysics, 200, AimStart::BetweenPlates>, DirectCalls,
                            Aim<BulletPhysics, 200, AimStart::BetweenPlates>, 0.2);
const Comparison shortAim2000("aim with few segments, 2,000 boxes", Aim<OurPhysics, 2000, AimStart::OnStreet>, DirectCalls,
                              Aim<BulletPhysics, 2000, AimStart::OnStreet>, 0.33);
const Comparison longAim2000("aim with 15 segments, 2,000 boxes", Aim<OurPhysics, 2000, AimStart::BetweenPlates>, DirectCalls,
                             Aim<BulletPhysics, 2000, AimStart::BetweenPlates>, 0.33);

// ---- Frames

constexpr double FrameSeconds = 1.0 / 60;
constexpr int FramesBetweenHops = 40;
constexpr float HopSpeed = 5;

template <bool HasColliders> void RunFramesAtRest(benchmark::State& state) {
    TestWorld world;
    for (const BoxSpec& box : MakeLevel(2000)) {
        BoxCollider& collider = AddBox(box);
        if (!HasColliders) DestroyNow(&collider);
    }
    Loop::Step(FrameSeconds);
    for (auto _ : state) Loop::Step(FrameSeconds);
}
const Comparison rest("one frame with 2,000 boxes at rest", RunFramesAtRest<true>, "the same objects without colliders",
                      RunFramesAtRest<false>, 1.3);

template <int BodyCount> void RunHoppingBodies(benchmark::State& state) {
    TestWorld world;
    AddBox({{0, -0.5f, 0}, 0, {500, 0.5f, 5}, Wall});
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < BodyCount; ++i) {
        BoxCollider& box = AddBox({{i * 2, 1, 0}, 0, Vec3(0.4f), HitBox});
        bodies.push_back(&box.GetSceneObject().Add<RigidBody>());
    }
    int frame = 0;
    for (auto _ : state) {
        if (frame++ % FramesBetweenHops == 0)
            for (RigidBody* body : bodies) body->ChangeVelocity({0, HopSpeed, 0});
        Loop::Step(FrameSeconds);
    }
}
template <int BodyCount> void RunHoppingBodiesInBullet(benchmark::State& state) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    world.setGravity({0, -20, 0});
    constexpr btScalar Mass = 30;
    btBoxShape floorShape({500, 0.5f, 5}), boxShape({0.4f, 0.4f, 0.4f});
    btRigidBody floor(0, nullptr, &floorShape);
    floor.setWorldTransform(btTransform(btQuaternion::getIdentity(), {0, -0.5f, 0}));
    world.addRigidBody(&floor);
    btVector3 inertia;
    boxShape.calculateLocalInertia(Mass, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    for (int i = 0; i < BodyCount; ++i) {
        bodies.push_back(std::make_unique<btRigidBody>(Mass, nullptr, &boxShape, inertia));
        bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {static_cast<float>(i * 2), 1, 0}));
        world.addRigidBody(bodies.back().get());
    }
    int frame = 0;
    for (auto _ : state) {
        if (frame++ % FramesBetweenHops == 0)
            for (const auto& body : bodies) {
                body->activate(true);
                body->setLinearVelocity(body->getLinearVelocity() + btVector3(0, HopSpeed, 0));
            }
        world.stepSimulation(FrameSeconds, 0);
    }
    for (const auto& body : bodies) world.removeRigidBody(body.get());
    world.removeRigidBody(&floor);
}
const Comparison hopping10("one frame with 10 hopping bodies", RunHoppingBodies<10>, "the same bodies in Bullet",
                           RunHoppingBodiesInBullet<10>, 3);
const Comparison hopping40("one frame with 40 hopping bodies", RunHoppingBodies<40>, "the same bodies in Bullet",
                           RunHoppingBodiesInBullet<40>, 3);

// The simulation starts when the first body begins to fall. This benchmark measures that frame.
void ReleaseFirstBody(benchmark::State& state) {
    TestWorld world;
    for (const BoxSpec& box : MakeLevel(2000)) AddBox(box);
    RigidBody& body = AddBox({{50, 3, 0}, 0, Vec3(0.4f), HitBox}).GetSceneObject().Add<RigidBody>();
    body.SetKinematic(true);
    Loop::Step(FrameSeconds);
    for (auto _ : state) {
        body.SetKinematic(false);
        body.ChangeVelocity({1, 0, 0});
        Loop::Step(FrameSeconds);
        body.SetKinematic(true);
    }
}
void AddAllBoxesToBullet(benchmark::State& state) {
    const std::vector<BoxSpec> level = MakeLevel(2000);
    for (auto _ : state) benchmark::DoNotOptimize(BulletPhysics(level));
}
const Comparison firstBody("first falling body among 2,000 boxes", ReleaseFirstBody, "adding all boxes to Bullet", AddAllBoxesToBullet,
                           0.1);

}  // namespace
