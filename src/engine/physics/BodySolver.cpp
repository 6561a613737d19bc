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

constexpr float LongestStep = 0.02f;
constexpr float SamePose = 1e-3f;       // closer poses differ by rounding alone
constexpr float ThinnestHalf = 0.005f;  // the library cannot do without thickness

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btMatrix3x3 ToBullet(const glm::mat3& m) { return {m[0].x, m[1].x, m[2].x, m[0].y, m[1].y, m[2].y, m[0].z, m[1].z, m[2].z}; }
glm::mat3 FromBullet(const btMatrix3x3& m) { return {FromBullet(m.getColumn(0)), FromBullet(m.getColumn(1)), FromBullet(m.getColumn(2))}; }

// The rotation nearest to axes that may be scaled and mirrored.
glm::mat3 RotationOf(glm::mat3 axes) {
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        if (!(length > 1e-12f)) return glm::mat3(1);
        axes[i] /= length;
    }
    if (glm::determinant(axes) < 0) axes[0] = -axes[0];
    return axes;
}
btTransform PoseOf(const Box& box) {  // a box is its own mirror image
    return btTransform(ToBullet(RotationOf({box.axis[0], box.axis[1], box.axis[2]})), ToBullet(box.center));
}
Vec3 HalfOf(const ColliderSet::Entry& entry) { return glm::max(entry.box.half, Vec3(ThinnestHalf)); }
std::unique_ptr<btBoxShape> ShapeOf(const ColliderSet::Entry& entry) {
    auto shape = std::make_unique<btBoxShape>(ToBullet(HalfOf(entry)));
    shape->setUserPointer(entry.collider);
    return shape;
}

bool IsSamePose(const Mat4& a, const Mat4& b) {
    for (int column = 0; column < 4; ++column)
        if (glm::any(glm::greaterThan(glm::abs(a[column] - b[column]), Vec4(SamePose)))) return false;
    return true;
}

BoxCollider& ColliderOf(const btCollisionShape& shape) { return *static_cast<BoxCollider*>(shape.getUserPointer()); }
BoxCollider& ColliderOf(const btCollisionObject& object, int child) {
    const btCollisionShape& shape = *object.getCollisionShape();
    return ColliderOf(shape.isCompound() ? *static_cast<const btCompoundShape&>(shape).getChildShape(child) : shape);
}
bool MayTouch(const btCollisionShape* a, const btCollisionShape* b) {
    const BoxCollider &first = ColliderOf(*a), &second = ColliderOf(*b);
    return Layers::Meet(first.GetSceneObject().Layer(), second.GetSceneObject().Layer()) && !AreIgnored(first, second);
}

}  // namespace

struct MovingBody {
    explicit MovingBody(RigidBody& component) : component(component) {}

    RigidBody& component;
    std::vector<int> slots;  // of its solid boxes
    bool needsShape = true;
    std::vector<std::unique_ptr<btBoxShape>> boxes;
    std::unique_ptr<btCompoundShape> shape;  // around the centre of mass
    std::unique_ptr<btRigidBody> body;

    // The object as the body sees it.
    Vec3 origin{0};
    glm::mat3 axes{1};
    Mat4 written{1};  // its world matrix, as last read or written here
};

struct BodySolver::World {
    explicit World(ColliderSet& colliders) : _colliders(colliders) {
        gCompoundChildShapePairCallback = MayTouch;
        gCompoundCompoundChildShapePairCallback = MayTouch;
        _bullet.setGravity(ToBullet(PhysicsRules::Current().Gravity));
        _bullet.setForceUpdateAllAabbs(false);
        _colliders.KeepChanges(true);
    }
    ~World() {
        for (const auto& moving : _bodies)
            if (moving->body) _bullet.removeRigidBody(moving->body.get());
        for (const Part& part : _parts)
            if (part.still) _bullet.removeCollisionObject(part.still.get());
        _colliders.KeepChanges(false);
    }

    MovingBody& Add(RigidBody& component) { return *_bodies.emplace_back(std::make_unique<MovingBody>(component)); }
    void Remove(MovingBody& moving);
    bool IsEmpty() const { return _bodies.empty(); }

    void Prepare();
    void Step(float seconds, std::vector<Begun>& begun);

private:
    struct Part {  // what a collider is here: one of a body's boxes, one that stands still, or nothing while no body comes near
        std::unique_ptr<btBoxShape> shape;
        std::unique_ptr<btCollisionObject> still;
        MovingBody* moving = nullptr;
        std::uint64_t number = 0;  // these two as in the collider's entry
        unsigned contacts = 0;

        bool Is(const ColliderSet::Entry& entry) const { return number == entry.number && contacts == entry.contacts; }
    };

    void Update(int slot);
    void AddStill(int slot);
    void AddStillAround(const MovingBody& moving, float seconds);
    void Assign(int slot, MovingBody* moving);
    void Build(MovingBody& moving);
    void WakeAround(const btVector3& min, const btVector3& max);
    void WakeAround(const btCollisionObject& object) {
        WakeAround(object.getBroadphaseHandle()->m_aabbMin, object.getBroadphaseHandle()->m_aabbMax);
    }
    void FindBegun(std::vector<Begun>& begun);
    void WriteBack();
    void WriteBack(MovingBody& moving);

    static btDefaultCollisionConstructionInfo SmallPools() {  // beyond them memory is asked for; the usual ones take milliseconds to make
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

    std::vector<Part> _parts;  // by the colliders' slots
    std::vector<std::unique_ptr<MovingBody>> _bodies;
    std::vector<std::pair<int, MovingBody*>> _byDepth;
    std::vector<int> _changes;
    PairMemory _touching;
};

// ---- What other code changed

void BodySolver::World::Prepare() {
    _colliders.Refresh();
    _colliders.TakeChanges(_changes);
    _parts.resize(static_cast<std::size_t>(_colliders.SlotCount()));
    for (const int slot : _changes) Update(slot);
    for (const auto& moving : _bodies)
        if (moving->needsShape || !IsSamePose(moving->component.GetTransform().LocalToWorld(), moving->written)) Build(*moving);
}

void BodySolver::World::Update(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Part& part = _parts[static_cast<std::size_t>(slot)];
    const RigidBody* body = entry.IsSolid() ? entry.collider->AttachedBody() : nullptr;
    const bool isKnown = part.Is(entry);  // else it is made anew, as the library keeps contacts that are there
    Assign(slot, body ? body->_moving : nullptr);

    const bool isStill = entry.IsSolid() && !part.moving;
    if (part.still) {
        WakeAround(*part.still);
        if (isStill && isKnown && FromBullet(part.shape->getHalfExtentsWithMargin()) == HalfOf(entry)) {  // only moved
            part.still->setWorldTransform(PoseOf(entry.box));
            _bullet.updateSingleAabb(part.still.get());
        } else {
            _bullet.removeCollisionObject(part.still.get());
            part.still.reset();
            if (isStill) AddStill(slot);
        }
    }
    if (isStill) {
        const Bounds bounds = BoundsOf(entry.box);
        WakeAround(ToBullet(bounds.min), ToBullet(bounds.max));
    }
}

void BodySolver::World::AddStill(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Part& part = _parts[static_cast<std::size_t>(slot)];
    part.number = entry.number;
    part.contacts = entry.contacts;
    part.shape = ShapeOf(entry);
    part.still = std::make_unique<btCollisionObject>();
    part.still->setCollisionShape(part.shape.get());
    part.still->setWorldTransform(PoseOf(entry.box));
    _bullet.addCollisionObject(part.still.get(), btBroadphaseProxy::StaticFilter,
                               btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);
}

// The library learns only of what a body may reach in this frame: a level has thousands of boxes, a corpse meets a few.
void BodySolver::World::AddStillAround(const MovingBody& moving, float seconds) {
    btVector3 min, max;
    moving.body->getAabb(min, max);
    const Vec3 way = glm::abs(FromBullet(moving.body->getLinearVelocity())) * seconds + Vec3(0.3f);
    _colliders.Visit({FromBullet(min) - way, FromBullet(max) + way}, [&](const ColliderSet::Entry& entry) {
        const int slot = _colliders.SlotOf(entry);
        const Part& part = _parts[static_cast<std::size_t>(slot)];
        if (entry.IsSolid() && !part.moving && !part.still) AddStill(slot);
    });
}

void BodySolver::World::Assign(int slot, MovingBody* moving) {
    const ColliderSet::Entry& entry = _colliders[slot];
    Part& part = _parts[static_cast<std::size_t>(slot)];
    if (part.moving == moving && part.Is(entry)) return;
    if (part.moving) {
        std::erase(part.moving->slots, slot);
        part.moving->needsShape = true;
    }
    if (moving) {
        moving->slots.push_back(slot);
        moving->needsShape = true;
    }
    part.moving = moving;
    part.number = entry.number;
    part.contacts = entry.contacts;
}

// Bodies that rest there on something, or in whose way something now stands.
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
    for (const int slot : moving.slots) {  // they stand still from now on, if they stay at all
        _parts[static_cast<std::size_t>(slot)].moving = nullptr;
        _colliders.Report(slot);
    }
    std::erase_if(_bodies, [&](const auto& each) { return each.get() == &moving; });
}

void BodySolver::World::Build(MovingBody& moving) {
    btVector3 velocity(0, 0, 0), spin(0, 0, 0);
    if (moving.body) {
        velocity = moving.body->getLinearVelocity();
        spin = moving.body->getAngularVelocity();
        WakeAround(*moving.body);
        _bullet.removeRigidBody(moving.body.get());
    }
    moving.needsShape = false;
    moving.written = moving.component.GetTransform().LocalToWorld();

    const Vec3 position(moving.written[3]);
    Vec3 weighted(0);
    float volume = 0;
    for (const int slot : moving.slots) {
        const Box& box = _colliders[slot].box;
        const float share = std::max(box.half.x * box.half.y * box.half.z, 1e-9f);
        weighted += (box.center - position) * share;
        volume += share;
    }
    const Vec3 center = volume > 0 ? position + weighted / volume : position;
    const glm::mat3 rotation = RotationOf(glm::mat3(moving.written));
    moving.origin = glm::transpose(rotation) * (position - center);
    moving.axes = glm::transpose(rotation) * glm::mat3(moving.written);

    const btTransform pose(ToBullet(rotation), ToBullet(center)), toBody = pose.inverse();
    moving.body.reset();
    moving.shape = std::make_unique<btCompoundShape>();
    moving.boxes.clear();
    for (const int slot : moving.slots) {
        moving.boxes.push_back(ShapeOf(_colliders[slot]));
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
    moving.body->setAngularVelocity(spin);
}

// ---- Time

void BodySolver::World::Step(float seconds, std::vector<Begun>& begun) {
    Prepare();
    if (std::none_of(_bodies.begin(), _bodies.end(), [](const auto& moving) { return moving->body->isActive(); })) return;
    for (const auto& moving : _bodies)
        if (moving->body->isActive()) AddStillAround(*moving, seconds);
    const int steps = std::max(1, static_cast<int>(std::ceil(seconds / LongestStep - 1e-4f)));
    for (int i = 0; i < steps; ++i) {
        _bullet.stepSimulation(seconds / static_cast<float>(steps), 0);
        FindBegun(begun);
    }
    WriteBack();
}

void BodySolver::World::FindBegun(std::vector<Begun>& begun) {
    for (int i = 0; i < _dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *_dispatcher.getManifoldByIndexInternal(i);
        for (int point = 0; point < manifold.getNumContacts(); ++point) {
            const btManifoldPoint& contact = manifold.getContactPoint(point);
            BoxCollider* first = &ColliderOf(*manifold.getBody0(), contact.m_index0);
            BoxCollider* second = &ColliderOf(*manifold.getBody1(), contact.m_index1);
            if (_colliders.Find(*first)->number > _colliders.Find(*second)->number) std::swap(first, second);
            if (!_touching.IsNew(_colliders.Find(*first)->number, _colliders.Find(*second)->number)) continue;
            const bool isKnown = std::any_of(begun.begin(), begun.end(),
                                             [&](const Begun& each) { return each.First.Get() == first && each.Second.Get() == second; });
            if (!isKnown) begun.push_back({first, second, FromBullet(contact.getPositionWorldOnB())});
        }
    }
    _touching.EndRound();
}

// Parents first, since they take their children along.
void BodySolver::World::WriteBack() {
    _byDepth.clear();
    for (const auto& moving : _bodies) {
        int depth = 0;
        for (const Transform* above = moving->component.GetTransform().Parent(); above; above = above->Parent()) ++depth;
        _byDepth.emplace_back(depth, moving.get());
    }
    std::sort(_byDepth.begin(), _byDepth.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [depth, moving] : _byDepth)
        if (moving->body->isActive() || !IsSamePose(moving->component.GetTransform().LocalToWorld(), moving->written)) WriteBack(*moving);
}

void BodySolver::World::WriteBack(MovingBody& moving) {
    Transform& transform = moving.component.GetTransform();
    const btTransform& pose = moving.body->getWorldTransform();
    const glm::mat3 rotation = FromBullet(pose.getBasis());
    const glm::mat3 parent = transform.Parent() ? glm::mat3(transform.Parent()->LocalToWorld()) : glm::mat3(1);
    if (std::abs(glm::determinant(parent)) < 1e-12f) return;  // flattened: there is no way back
    glm::mat3 local = glm::inverse(parent) * rotation * moving.axes;
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(local[i]);
        if (!(length > 1e-12f)) return;
        local[i] /= transform.LocalScale()[i] < 0 ? -length : length;
    }
    transform.SetLocalRotation(glm::normalize(glm::quat_cast(local)));
    transform.SetPosition(FromBullet(pose.getOrigin()) + rotation * moving.origin);
    moving.written = transform.LocalToWorld();
}

// ---- The door to it

BodySolver::BodySolver(ColliderSet& colliders) : _colliders(colliders) {}
BodySolver::~BodySolver() = default;

void BodySolver::Add(RigidBody& body) {
    if (body._moving) return;
    if (!_world) _world = std::make_unique<World>(_colliders);
    body._moving = &_world->Add(body);
    std::vector<BoxCollider*> boxes;
    body.GetSceneObject().GetBelow(boxes, true);
    for (const BoxCollider* box : boxes) _colliders.Report(*box);
}

void BodySolver::Remove(RigidBody& body) {
    if (MovingBody* moving = std::exchange(body._moving, nullptr)) _world->Remove(*moving);
    if (_world && _world->IsEmpty()) _world.reset();
}

MovingBody* BodySolver::Ready(RigidBody& body) {
    if (body._moving) _world->Prepare();
    return body._moving;
}

void BodySolver::Reshape(RigidBody& body) {
    if (body._moving) body._moving->needsShape = true;
}

void BodySolver::Push(RigidBody& body, Vec3 impulse) {
    if (const MovingBody* moving = Ready(body)) {
        moving->body->activate(true);
        moving->body->applyCentralImpulse(ToBullet(impulse));
    }
}

void BodySolver::Push(RigidBody& body, Vec3 impulse, Vec3 point) {
    if (const MovingBody* moving = Ready(body)) {
        moving->body->activate(true);
        moving->body->applyImpulse(ToBullet(impulse), ToBullet(point) - moving->body->getWorldTransform().getOrigin());
    }
}

void BodySolver::ChangeVelocity(RigidBody& body, Vec3 change) {
    if (const MovingBody* moving = Ready(body)) {
        moving->body->activate(true);
        moving->body->setLinearVelocity(moving->body->getLinearVelocity() + ToBullet(change));
    }
}

std::optional<Vec3> BodySolver::CenterOfMass(RigidBody& body) {
    const MovingBody* moving = Ready(body);
    return moving ? std::optional(FromBullet(moving->body->getWorldTransform().getOrigin())) : std::nullopt;
}

void BodySolver::Step(float seconds, std::vector<Begun>& begun) {
    if (_world) _world->Step(seconds, begun);
}

}  // namespace Engine
