#include "engine/physics/BodySolver.h"

#include <btBulletDynamicsCommon.h>

#include <BulletCollision/CollisionDispatch/btCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

#include "engine/core/Math.h"
#include "engine/physics/ColliderSet.h"
#include "engine/physics/Layers.h"
#include "engine/physics/PairMemory.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float MaxStepSeconds = 0.02f;
constexpr float PoseTolerance = 1e-3f;   // smaller differences between two matrices are rounding errors
constexpr float MinHalfExtent = 0.005f;  // Bullet cannot handle boxes without thickness

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btMatrix3x3 ToBullet(const glm::mat3& m) { return {m[0].x, m[1].x, m[2].x, m[0].y, m[1].y, m[2].y, m[0].z, m[1].z, m[2].z}; }
glm::mat3 FromBullet(const btMatrix3x3& m) { return {FromBullet(m.getColumn(0)), FromBullet(m.getColumn(1)), FromBullet(m.getColumn(2))}; }

// Removes scale and mirroring from the axes of a matrix. Returns the identity if an axis has no length.
glm::mat3 RotationOf(glm::mat3 axes) {
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        if (!(length > 1e-12f)) return glm::mat3(1);
        axes[i] /= length;
    }
    if (glm::determinant(axes) < 0) axes[0] = -axes[0];
    return axes;
}
btTransform PoseOf(const Box& box) {  // ignores mirroring, which does not change the shape of a box
    return btTransform(ToBullet(RotationOf({box.axis[0], box.axis[1], box.axis[2]})), ToBullet(box.center));
}
Vec3 HalfExtentsOf(const ColliderSet::Entry& entry) { return glm::max(entry.box.half, Vec3(MinHalfExtent)); }
std::unique_ptr<btBoxShape> MakeShape(const ColliderSet::Entry& entry) {
    auto shape = std::make_unique<btBoxShape>(ToBullet(HalfExtentsOf(entry)));
    shape->setUserPointer(entry.collider);
    return shape;
}

bool IsSamePose(const Mat4& a, const Mat4& b) {
    for (int column = 0; column < 4; ++column)
        if (glm::any(glm::greaterThan(glm::abs(a[column] - b[column]), Vec4(PoseTolerance)))) return false;
    return true;
}

BoxCollider& ColliderOf(const btCollisionShape& shape) { return *static_cast<BoxCollider*>(shape.getUserPointer()); }
BoxCollider& ColliderOf(const btCollisionObject& object, int child) {
    const btCollisionShape& shape = *object.getCollisionShape();
    return ColliderOf(shape.isCompound() ? *static_cast<const btCompoundShape&>(shape).getChildShape(child) : shape);
}
bool MayTouch(const btCollisionShape* a, const btCollisionShape* b) {
    const BoxCollider &first = ColliderOf(*a), &second = ColliderOf(*b);
    return Layers::CanCollide(first.GetSceneObject().Layer(), second.GetSceneObject().Layer()) && !AreCollisionsIgnored(first, second);
}

}  // namespace

// A dynamic RigidBody with its counterpart in Bullet.
struct MovingBody {
    explicit MovingBody(RigidBody& component) : component(component) {}

    RigidBody& component;
    std::vector<int> slots;  // of its solid colliders in the ColliderSet
    bool needsRebuild = true;
    std::vector<std::unique_ptr<btBoxShape>> boxes;
    std::unique_ptr<btCompoundShape> shape;  // all boxes, relative to the center of mass
    std::unique_ptr<btRigidBody> body;

    // Position and axes (with scale) of the scene object, in the space of the Bullet body.
    Vec3 localPosition{0};
    glm::mat3 localAxes{1};
    Mat4 lastMatrix{1};  // world matrix of the scene object when it was last read or written here; if it differs, other code has moved it
};

struct BodySolver::World {
    explicit World(ColliderSet& colliders) : _colliders(colliders) {
        gCompoundChildShapePairCallback = MayTouch;
        gCompoundCompoundChildShapePairCallback = MayTouch;
        _bullet.setGravity(ToBullet(PhysicsRules::Current().Gravity));
        _bullet.setForceUpdateAllAabbs(false);
        _colliders.RecordChanges(true);
    }
    ~World() {
        for (const auto& moving : _bodies)
            if (moving->body) _bullet.removeRigidBody(moving->body.get());
        for (const Proxy& proxy : _proxies)
            if (proxy.staticObject) _bullet.removeCollisionObject(proxy.staticObject.get());
        _colliders.RecordChanges(false);
    }

    MovingBody& Add(RigidBody& component) { return *_bodies.emplace_back(std::make_unique<MovingBody>(component)); }
    void Remove(MovingBody& moving);
    bool IsEmpty() const { return _bodies.empty(); }

    void Prepare();
    void Step(float seconds, std::vector<NewCollision>& collisions);

private:
    struct Proxy {  // the counterpart of a collider: part of a moving body, a static object, or neither while no body is near
        std::unique_ptr<btBoxShape> shape;
        std::unique_ptr<btCollisionObject> staticObject;
        MovingBody* moving = nullptr;
        std::uint64_t id = 0;  // this and the next: copied from the collider's entry
        unsigned filterVersion = 0;

        bool Matches(const ColliderSet::Entry& entry) const { return id == entry.id && filterVersion == entry.filterVersion; }
    };

    void UpdateProxy(int slot);
    void AddStatic(int slot);
    void AddStaticsAround(const MovingBody& moving, float seconds);
    void AssignBody(int slot, MovingBody* moving);
    void Rebuild(MovingBody& moving);
    void WakeAround(const btVector3& min, const btVector3& max);
    void WakeAround(const btCollisionObject& object) {
        WakeAround(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax);
    }
    void FindNewCollisions(std::vector<NewCollision>& collisions);
    void WriteBack();
    void WriteBack(MovingBody& moving);

    // The default pools take milliseconds to create. When the small ones are full, Bullet allocates more memory.
    static btDefaultCollisionConstructionInfo SmallPools() {
        btDefaultCollisionConstructionInfo info;
        info.m_defaultMaxPersistentManifoldPoolSize = info.m_defaultMaxCollisionAlgorithmPoolSize = 128;
        return info;
    }

    ColliderSet& _colliders;
    btDefaultCollisionConfiguration _configuration{SmallPools()};
    btCollisionDispatcher _dispatcher{&_configuration};
    btDbvtBroadphase _broadphase;
    btSequentialImpulseConstraintSolver _solver;
    btDiscreteDynamicsWorld _bullet{&_dispatcher, &_broadphase, &_solver, &_configuration};

    std::vector<Proxy> _proxies;  // indexed by the slots of the ColliderSet
    std::vector<std::unique_ptr<MovingBody>> _bodies;
    std::vector<std::pair<int, MovingBody*>> _byDepth;  // buffer of WriteBack()
    std::vector<int> _changedSlots;                     // buffer of Prepare()
    PairMemory _touchingPairs;
};

// ---- Changes made by other code

void BodySolver::World::Prepare() {
    _colliders.Refresh();
    _colliders.ConsumeChangedSlots(_changedSlots);
    _proxies.resize(static_cast<std::size_t>(_colliders.SlotCount()));
    for (const int slot : _changedSlots) UpdateProxy(slot);
    for (const auto& moving : _bodies)
        if (moving->needsRebuild || !IsSamePose(moving->component.GetTransform().LocalToWorld(), moving->lastMatrix)) Rebuild(*moving);
}

void BodySolver::World::UpdateProxy(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Proxy& proxy = _proxies[static_cast<std::size_t>(slot)];
    const RigidBody* body = entry.IsSolid() ? entry.collider->AttachedBody() : nullptr;
    const bool matches = proxy.Matches(entry);  // if not, a new object is needed, because Bullet would keep the existing contacts
    AssignBody(slot, body ? body->_moving : nullptr);

    const bool isStatic = entry.IsSolid() && !proxy.moving;
    if (proxy.staticObject) {
        WakeAround(*proxy.staticObject);
        if (isStatic && matches && FromBullet(proxy.shape->getHalfExtentsWithMargin()) == HalfExtentsOf(entry)) {  // only moved
            proxy.staticObject->setWorldTransform(PoseOf(entry.box));
            _bullet.updateSingleAabb(proxy.staticObject.get());
        } else {
            _bullet.removeCollisionObject(proxy.staticObject.get());
            proxy.staticObject.reset();
            if (isStatic) AddStatic(slot);
        }
    }
    if (isStatic) {
        const Bounds bounds = BoundsOf(entry.box);
        WakeAround(ToBullet(bounds.min), ToBullet(bounds.max));
    }
}

void BodySolver::World::AddStatic(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Proxy& proxy = _proxies[static_cast<std::size_t>(slot)];
    proxy.id = entry.id;
    proxy.filterVersion = entry.filterVersion;
    proxy.shape = MakeShape(entry);
    proxy.staticObject = std::make_unique<btCollisionObject>();
    proxy.staticObject->setCollisionShape(proxy.shape.get());
    proxy.staticObject->setWorldTransform(PoseOf(entry.box));
    _bullet.addCollisionObject(proxy.staticObject.get(), btBroadphaseProxy::StaticFilter,
                               btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);
}

// Bullet only gets the colliders that a body may reach in this frame: a level has thousands of them, and a body touches a few.
void BodySolver::World::AddStaticsAround(const MovingBody& moving, float seconds) {
    btVector3 min, max;
    moving.body->getAabb(min, max);
    const Vec3 margin = glm::abs(FromBullet(moving.body->getLinearVelocity())) * seconds + Vec3(0.3f);
    _colliders.Visit({FromBullet(min) - margin, FromBullet(max) + margin}, [&](const ColliderSet::Entry& entry) {
        const int slot = _colliders.SlotOf(entry);
        const Proxy& proxy = _proxies[static_cast<std::size_t>(slot)];
        if (entry.IsSolid() && !proxy.moving && !proxy.staticObject) AddStatic(slot);
    });
}

void BodySolver::World::AssignBody(int slot, MovingBody* moving) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Proxy& proxy = _proxies[static_cast<std::size_t>(slot)];
    if (proxy.moving == moving && proxy.Matches(entry)) return;
    if (proxy.moving) {
        std::erase(proxy.moving->slots, slot);
        proxy.moving->needsRebuild = true;
    }
    if (moving) {
        moving->slots.push_back(slot);
        moving->needsRebuild = true;
    }
    proxy.moving = moving;
    proxy.id = entry.id;
    proxy.filterVersion = entry.filterVersion;
}

// Wakes the bodies within the bounds: they may have lost their support, or something may be in their way now.
void BodySolver::World::WakeAround(const btVector3& min, const btVector3& max) {
    for (const auto& moving : _bodies) {
        if (!moving->body) continue;
        const btBroadphaseProxy& other = *moving->body->getBroadphaseHandle();
        if (TestAabbAgainstAabb2(min, max, other.m_aabbMin, other.m_aabbMax)) moving->body->activate(true);
    }
}

// ---- Bodies

void BodySolver::World::Remove(MovingBody& moving) {
    if (moving.body) {
        WakeAround(*moving.body);
        _bullet.removeRigidBody(moving.body.get());
    }
    for (const int slot : moving.slots) {  // from now on these colliders are static, unless they are removed too
        _proxies[static_cast<std::size_t>(slot)].moving = nullptr;
        _colliders.MarkChanged(slot);
    }
    std::erase_if(_bodies, [&](const auto& body) { return body.get() == &moving; });
}

void BodySolver::World::Rebuild(MovingBody& moving) {
    btVector3 velocity(0, 0, 0), angularVelocity(0, 0, 0);
    if (moving.body) {
        velocity = moving.body->getLinearVelocity();
        angularVelocity = moving.body->getAngularVelocity();
        WakeAround(*moving.body);
        _bullet.removeRigidBody(moving.body.get());
    }
    moving.needsRebuild = false;
    moving.lastMatrix = moving.component.GetTransform().LocalToWorld();

    const Vec3 position(moving.lastMatrix[3]);
    Vec3 weightedOffset(0);
    float totalVolume = 0;
    for (const int slot : moving.slots) {
        const Box& box = _colliders[slot].box;
        const float volume = std::max(box.half.x * box.half.y * box.half.z, 1e-9f);
        weightedOffset += (box.center - position) * volume;
        totalVolume += volume;
    }
    const Vec3 centerOfMass = totalVolume > 0 ? position + weightedOffset / totalVolume : position;
    const glm::mat3 rotation = RotationOf(glm::mat3(moving.lastMatrix));
    moving.localPosition = glm::transpose(rotation) * (position - centerOfMass);
    moving.localAxes = glm::transpose(rotation) * glm::mat3(moving.lastMatrix);

    const btTransform pose(ToBullet(rotation), ToBullet(centerOfMass)), toBody = pose.inverse();
    moving.body.reset();
    moving.shape = std::make_unique<btCompoundShape>();
    moving.boxes.clear();
    for (const int slot : moving.slots) {
        moving.boxes.push_back(MakeShape(_colliders[slot]));
        moving.shape->addChildShape(toBody * PoseOf(_colliders[slot].box), moving.boxes.back().get());
    }

    const float mass = std::max(moving.component.Mass(), 1e-3f);
    btVector3 inertia;
    moving.shape->calculateLocalInertia(mass, inertia);
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, moving.shape.get(), inertia);
    info.m_startWorldTransform = pose;
    moving.body = std::make_unique<btRigidBody>(info);
    _bullet.addRigidBody(moving.body.get());
    if (!moving.component.UseGravity()) moving.body->setGravity(btVector3(0, 0, 0));
    moving.body->setLinearVelocity(velocity);
    moving.body->setAngularVelocity(angularVelocity);
}

// ---- Simulation

void BodySolver::World::Step(float seconds, std::vector<NewCollision>& collisions) {
    Prepare();
    if (std::none_of(_bodies.begin(), _bodies.end(), [](const auto& moving) { return moving->body->isActive(); })) return;
    for (const auto& moving : _bodies)
        if (moving->body->isActive()) AddStaticsAround(*moving, seconds);
    const int steps = std::max(1, static_cast<int>(std::ceil(seconds / MaxStepSeconds - 1e-4f)));
    for (int i = 0; i < steps; ++i) {
        _bullet.stepSimulation(seconds / static_cast<float>(steps), 0);
        FindNewCollisions(collisions);
    }
    WriteBack();
}

void BodySolver::World::FindNewCollisions(std::vector<NewCollision>& collisions) {
    for (int i = 0; i < _dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *_dispatcher.getManifoldByIndexInternal(i);
        for (int point = 0; point < manifold.getNumContacts(); ++point) {
            const btManifoldPoint& contact = manifold.getContactPoint(point);
            BoxCollider* first = &ColliderOf(*manifold.getBody0(), contact.m_index0);
            BoxCollider* second = &ColliderOf(*manifold.getBody1(), contact.m_index1);
            if (_colliders.Find(*first)->id > _colliders.Find(*second)->id) std::swap(first, second);
            if (!_touchingPairs.Add(_colliders.Find(*first)->id, _colliders.Find(*second)->id)) continue;
            const bool isListed = std::any_of(collisions.begin(), collisions.end(), [&](const NewCollision& collision) {
                return collision.First.Get() == first && collision.Second.Get() == second;
            });
            if (!isListed) collisions.push_back({first, second, FromBullet(contact.getPositionWorldOnB())});
        }
    }
    _touchingPairs.EndRound();
}

// Copies the results to the transforms. Parents come first, because their children move with them.
void BodySolver::World::WriteBack() {
    _byDepth.clear();
    for (const auto& moving : _bodies) {
        int depth = 0;
        for (const Transform* ancestor = moving->component.GetTransform().Parent(); ancestor; ancestor = ancestor->Parent()) ++depth;
        _byDepth.emplace_back(depth, moving.get());
    }
    std::sort(_byDepth.begin(), _byDepth.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [depth, moving] : _byDepth)
        if (moving->body->isActive() || !IsSamePose(moving->component.GetTransform().LocalToWorld(), moving->lastMatrix))
            WriteBack(*moving);
}

void BodySolver::World::WriteBack(MovingBody& moving) {
    Transform& transform = moving.component.GetTransform();
    const btTransform& pose = moving.body->getWorldTransform();
    const glm::mat3 rotation = FromBullet(pose.getBasis());
    const glm::mat3 parentAxes = transform.Parent() ? glm::mat3(transform.Parent()->LocalToWorld()) : glm::mat3(1);
    if (std::abs(glm::determinant(parentAxes)) < 1e-12f) return;  // the parent is scaled to 0 along an axis, so there is no inverse
    glm::mat3 local = glm::inverse(parentAxes) * rotation * moving.localAxes;
    for (int i = 0; i < 3; ++i) {  // remove scale and mirroring, so that a rotation remains
        const float length = glm::length(local[i]);
        if (!(length > 1e-12f)) return;
        local[i] /= transform.LocalScale()[i] < 0 ? -length : length;
    }
    transform.SetLocalRotation(glm::normalize(glm::quat_cast(local)));
    transform.SetPosition(FromBullet(pose.getOrigin()) + rotation * moving.localPosition);
    moving.lastMatrix = transform.LocalToWorld();
}

// ---- BodySolver

BodySolver::BodySolver(ColliderSet& colliders) : _colliders(colliders) {}
BodySolver::~BodySolver() = default;

void BodySolver::Add(RigidBody& body) {
    if (body._moving) return;
    if (!_world) _world = std::make_unique<World>(_colliders);
    body._moving = &_world->Add(body);
    std::vector<BoxCollider*> boxes;
    body.GetSceneObject().GetAllInTree(boxes, true);
    for (const BoxCollider* box : boxes) _colliders.MarkChanged(*box);
}

void BodySolver::Remove(RigidBody& body) {
    if (MovingBody* moving = std::exchange(body._moving, nullptr)) _world->Remove(*moving);
    if (_world && _world->IsEmpty()) _world.reset();
}

MovingBody* BodySolver::Prepare(RigidBody& body) {
    if (body._moving) _world->Prepare();
    return body._moving;
}

void BodySolver::MarkChanged(RigidBody& body) {
    if (body._moving) body._moving->needsRebuild = true;
}

void BodySolver::ApplyImpulse(RigidBody& body, Vec3 impulse) {
    if (const MovingBody* moving = Prepare(body)) {
        moving->body->activate(true);
        moving->body->applyCentralImpulse(ToBullet(impulse));
    }
}

void BodySolver::ApplyImpulse(RigidBody& body, Vec3 impulse, Vec3 worldPoint) {
    if (const MovingBody* moving = Prepare(body)) {
        moving->body->activate(true);
        moving->body->applyImpulse(ToBullet(impulse), ToBullet(worldPoint) - moving->body->getWorldTransform().getOrigin());
    }
}

void BodySolver::ChangeVelocity(RigidBody& body, Vec3 change) {
    if (const MovingBody* moving = Prepare(body)) {
        moving->body->activate(true);
        moving->body->setLinearVelocity(moving->body->getLinearVelocity() + ToBullet(change));
    }
}

std::optional<Vec3> BodySolver::CenterOfMass(RigidBody& body) {
    const MovingBody* moving = Prepare(body);
    return moving ? std::optional(FromBullet(moving->body->getWorldTransform().getOrigin())) : std::nullopt;
}

void BodySolver::Step(float seconds, std::vector<NewCollision>& collisions) {
    if (_world) _world->Step(seconds, collisions);
}

}  // namespace Engine
