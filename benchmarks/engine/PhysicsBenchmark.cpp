// The aim: a thin box is swept along a line, cut at the first wall, turned at the first plate and swept on; beside the physics
// library's own sweeps and rays over the same boxes. Then whole frames with bodies that hop about.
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

enum Kind { Plain = 0, HitBox = 9, Plate = 10, Wall = 11 };  // also the layers
constexpr Vec3 AimHalf(3, 0.05f, 0.05f);

struct Piece {
    Vec3 Center;
    float Turn;  // about the depth, in degrees
    Vec3 Half;
    Kind What;
};

// A level of `count` boxes, and above it two plates that a steep aim bounces between.
std::vector<Piece> Level(int count) {
    std::vector<Piece> pieces{{{0, 19.9f, 0}, 0, {20, 0.1f, 1}, Plate}, {{0, 21.1f, 0}, 0, {20, 0.1f, 1}, Plate}};
    for (int i = 0; i < 20; ++i) pieces.push_back({{i * 10, -0.5f, 0}, 0, {5, 0.5f, 2}, Wall});
    std::mt19937 random(11);
    const auto between = [&](float min, float max) { return std::uniform_real_distribution<float>(min, max)(random); };
    while (static_cast<int>(pieces.size()) < count) {
        const Vec3 center(between(0, 200), between(0.5f, 12), between(-2, 2));
        switch (pieces.size() % 10) {
            case 5:
                pieces.push_back({center, between(-30, 30), {1.5f, 0.15f, 1}, Plate});
                break;
            case 6:
                pieces.push_back({center, 0, {1, 0.2f, 1}, Wall});
                break;
            case 7:
            case 8:
            case 9:
                pieces.push_back({center, 0, Vec3(0.3f), Plain});
                break;
            default:
                pieces.push_back({center, between(-30, 30), {0.35f, 0.5f, 0.35f}, HitBox});
        }
    }
    return pieces;
}

BoxCollider& AddBox(const Piece& piece) {
    SceneObject& object = SceneObject::Make("Box");
    object.SetLayer(piece.What);
    object.GetTransform().SetPosition(piece.Center);
    object.GetTransform().SetRotation(Math::FromEuler({0, 0, piece.Turn}));
    object.GetTransform().SetLocalScale(piece.Half * 2.0f);
    return object.Add<BoxCollider>();
}

struct Hit {
    Vec3 Point, Normal;
    float Distance;
    int What;
};

class Ours {
public:
    explicit Ours(const std::vector<Piece>& level) {
        for (const Piece& piece : level) AddBox(piece);
    }

    int Sweep(Vec3 from, Vec3 direction, Quat orientation, float length, Hit* into) {
        return Take(PhysicsOf({}).SweepBox(from, AimHalf, direction, orientation, length, LayerMask::All(), _hits), into);
    }
    int Ray(Vec3 from, Vec3 direction, float length, Hit* into) {
        return Take(PhysicsOf({}).CastRay(from, direction, length, LayerMask::All(), _hits), into);
    }

private:
    int Take(int count, Hit* into) {
        for (int i = 0; i < count; ++i)
            into[i] = {_hits[i].Point, _hits[i].Normal, _hits[i].Distance, _hits[i].Collider->GetSceneObject().Layer()};
        return count;
    }
    TestWorld _world;
    RaycastHit _hits[256];
};

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btQuaternion ToBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }

class Library {
public:
    explicit Library(const std::vector<Piece>& level) {
        for (const Piece& piece : level) {
            _shapes.push_back(std::make_unique<btBoxShape>(ToBullet(piece.Half)));
            auto& object = *_objects.emplace_back(std::make_unique<btCollisionObject>());
            object.setCollisionShape(_shapes.back().get());
            object.setWorldTransform(btTransform(ToBullet(Math::FromEuler({0, 0, piece.Turn})), ToBullet(piece.Center)));
            object.setUserIndex(piece.What);
            _world.addCollisionObject(&object);
        }
        _broadphase.optimize();
    }
    ~Library() {
        for (const auto& object : _objects) _world.removeCollisionObject(object.get());
    }

    int Sweep(Vec3 from, Vec3 direction, Quat orientation, float length, Hit* into) {
        struct All : btCollisionWorld::ConvexResultCallback {
            Hit* Into;
            int Count = 0;
            float Length;
            btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isWorldNormal) override {
                const btVector3 normal = isWorldNormal
                                             ? result.m_hitNormalLocal
                                             : result.m_hitCollisionObject->getWorldTransform().getBasis() * result.m_hitNormalLocal;
                const bool startsInside = result.m_hitFraction == 0;
                if (Count < 256)
                    Into[Count++] = {startsInside ? Vec3(0) : FromBullet(result.m_hitPointLocal), FromBullet(normal),
                                     result.m_hitFraction * Length, result.m_hitCollisionObject->getUserIndex()};
                return 1;
            }
        } all;
        all.Into = into;
        all.Length = length;
        const btTransform start(ToBullet(orientation), ToBullet(from)), end(ToBullet(orientation), ToBullet(from + direction * length));
        _world.convexSweepTest(&_aim, start, end, all);
        return all.Count;
    }
    int Ray(Vec3 from, Vec3 direction, float length, Hit* into) {
        struct All : btCollisionWorld::RayResultCallback {
            Hit* Into;
            int Count = 0;
            float Length;
            Vec3 From, Direction;
            btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool) override {
                const float distance = result.m_hitFraction * Length;
                if (Count < 256)
                    Into[Count++] = {From + Direction * distance, FromBullet(result.m_hitNormalLocal), distance,
                                     result.m_collisionObject->getUserIndex()};
                return 1;
            }
        } all;
        all.Into = into;
        all.Length = length;
        all.From = from;
        all.Direction = direction;
        _world.rayTest(ToBullet(from), ToBullet(from + direction * length), all);
        return all.Count;
    }

private:
    btDefaultCollisionConfiguration _configuration;
    btCollisionDispatcher _dispatcher{&_configuration};
    btDbvtBroadphase _broadphase;
    btCollisionWorld _world{&_dispatcher, &_broadphase, &_configuration};
    btBoxShape _aim{ToBullet(AimHalf)};
    std::vector<std::unique_ptr<btBoxShape>> _shapes;
    std::vector<std::unique_ptr<btCollisionObject>> _objects;
};

void Sort(Hit* hits, int count) {
    for (int i = 1; i < count; ++i) {
        const Hit hit = hits[i];
        int at = i;
        for (; at > 0 && hits[at - 1].Distance > hit.Distance; --at) hits[at] = hits[at - 1];
        hits[at] = hit;
    }
}

// Answers the number of legs.
template <class Backend> int Chain(Backend& backend, Vec3 from, Vec3 direction, float left) {
    static Hit hits[256], precise[256];
    int legs = 0;
    while (left > 0 && legs < 40) {
        ++legs;
        const int count = backend.Sweep(from, direction, Math::LookRotation(direction), left, hits);
        Sort(hits, count);
        const Hit* bounce = nullptr;
        for (int i = 0; i < count && !bounce && hits[i].What != Wall; ++i) {
            if (hits[i].Point == Vec3(0) || hits[i].What != Plate) continue;
            const int found = backend.Ray({from.x, from.y, hits[i].Point.z}, direction, left, precise);
            Sort(precise, found);
            const Hit* plate = std::find_if(precise, precise + found, [](const Hit& hit) { return hit.What == Plate && hit.Distance > 0; });
            if (plate != precise + found) bounce = plate;
        }
        if (!bounce) break;
        from += direction * bounce->Distance;
        left -= bounce->Distance;
        direction = glm::normalize(glm::reflect(direction, glm::normalize(Vec3(Vec2(bounce->Normal), 0))));
    }
    return legs;
}

template <class Backend, int Count, bool IsBetweenPlates> void Aim(benchmark::State& state) {
    Backend backend(Level(Count));
    std::mt19937 random(3);
    const auto between = [&](float min, float max) { return std::uniform_real_distribution<float>(min, max)(random); };
    std::vector<std::pair<Vec3, Vec3>> aims(400);
    for (auto& [from, direction] : aims) {
        const float angle = IsBetweenPlates ? between(0.7f, 0.8f) : between(-0.1f, 0.8f);
        from = IsBetweenPlates ? Vec3(-10, 20.5f, 0) : Vec3(between(0, 180), 1.3f, 0);
        direction = {std::cos(angle), std::sin(angle), 0};
    }
    std::size_t next = 0;
    for (auto _ : state) {
        const auto& [from, direction] = aims[next++ % aims.size()];
        benchmark::DoNotOptimize(Chain(backend, from, direction, 20));
    }
}

const Comparison fewShort("Aim chain, 200 boxes, few legs", Aim<Ours, 200, false>, "the library's sweeps and rays",
                          Aim<Library, 200, false>, 0.2);
const Comparison fewLong("Aim chain, 200 boxes, 15 legs", Aim<Ours, 200, true>, "the library's sweeps and rays", Aim<Library, 200, true>,
                         0.2);
const Comparison manyShort("Aim chain, 2,000 boxes, few legs", Aim<Ours, 2000, false>, "the library's sweeps and rays",
                           Aim<Library, 2000, false>, 0.33);
const Comparison manyLong("Aim chain, 2,000 boxes, 15 legs", Aim<Ours, 2000, true>, "the library's sweeps and rays",
                          Aim<Library, 2000, true>, 0.33);

// ---- Frames

constexpr double FrameSeconds = 1.0 / 60;
constexpr int FramesBetweenHops = 40;
constexpr float HopSpeed = 5;

template <bool HasBoxes> void StillFrame(benchmark::State& state) {
    TestWorld world;
    for (const Piece& piece : Level(2000)) {
        BoxCollider& box = AddBox(piece);
        if (!HasBoxes) DestroyNow(&box);
    }
    Loop::Step(FrameSeconds);
    for (auto _ : state) Loop::Step(FrameSeconds);
}
const Comparison still("A frame, 2,000 boxes, nothing falls", StillFrame<true>, "without boxes", StillFrame<false>, 1.3);

template <int Count> void HoppingFrame(benchmark::State& state) {
    TestWorld world;
    AddBox({{0, -0.5f, 0}, 0, {500, 0.5f, 5}, Wall});
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < Count; ++i) bodies.push_back(&AddBox({{i * 2, 1, 0}, 0, Vec3(0.4f), HitBox}).GetSceneObject().Add<RigidBody>());
    int frame = 0;
    for (auto _ : state) {
        if (frame++ % FramesBetweenHops == 0)
            for (RigidBody* body : bodies) body->ChangeVelocity({0, HopSpeed, 0});
        Loop::Step(FrameSeconds);
    }
}
template <int Count> void HoppingInTheLibrary(benchmark::State& state) {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher(&configuration);
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
    world.setGravity({0, -20, 0});
    btBoxShape ground({500, 0.5f, 5}), box({0.4f, 0.4f, 0.4f});
    btRigidBody floor(0, nullptr, &ground);
    floor.setWorldTransform(btTransform(btQuaternion::getIdentity(), {0, -0.5f, 0}));
    world.addRigidBody(&floor);
    btVector3 inertia;
    box.calculateLocalInertia(30, inertia);
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    for (int i = 0; i < Count; ++i) {
        bodies.push_back(std::make_unique<btRigidBody>(30, nullptr, &box, inertia));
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
const Comparison hopping10("A frame with 10 hopping bodies", HoppingFrame<10>, "the bare library", HoppingInTheLibrary<10>, 3);
const Comparison hopping40("A frame with 40 hopping bodies", HoppingFrame<40>, "the bare library", HoppingInTheLibrary<40>, 3);

// The first corpse of a level must not cost a frame.
void LetGo(benchmark::State& state) {
    TestWorld world;
    for (const Piece& piece : Level(2000)) AddBox(piece);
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
void TellTheLibrary(benchmark::State& state) {
    const std::vector<Piece> level = Level(2000);
    for (auto _ : state) benchmark::DoNotOptimize(Library(level));
}
const Comparison letGo("A first body let go, 2,000 boxes", LetGo, "all boxes into the library", TellTheLibrary, 0.1);

}  // namespace
