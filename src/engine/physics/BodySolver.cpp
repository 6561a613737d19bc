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
constexpr float MatrixTolerance = 1e-3f;  // smaller differences between the elements of two matrices are rounding errors
constexpr float MinHalfExtent = 0.005f;   // smallest half extent of a box in Bullet

btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
btMatrix3x3 ToBullet(const glm::mat3& m) {  // the constructor of btMatrix3x3 takes rows, glm stores columns
    return {m[0].x, m[1].x, m[2].x, m[0].y, m[1].y, m[2].y, m[0].z, m[1].z, m[2].z};
}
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
    const glm::mat3 rotation = RotationOf({box.axes[0], box.axes[1], box.axes[2]});
    return btTransform(ToBullet(rotation), ToBullet(box.center));
}
Vec3 HalfExtentsOf(const ColliderSet::Entry& entry) { return glm::max(entry.box.halfExtents, Vec3(MinHalfExtent)); }
std::unique_ptr<btBoxShape> MakeShape(const ColliderSet::Entry& entry) {
    auto shape = std::make_unique<btBoxShape>(ToBullet(HalfExtentsOf(entry)));
    shape->setUserPointer(entry.collider);
    return shape;
}

bool AreNearlyEqual(const Mat4& a, const Mat4& b) {
    for (int column = 0; column < 4; ++column) {
        const Vec4 difference = glm::abs(a[column] - b[column]);
        if (glm::any(glm::greaterThan(difference, Vec4(MatrixTolerance)))) return false;
    }
    return true;
}

// Removes the scale from the axes of an object, so that only its rotation remains. Returns nullopt if an axis has no length.
std::optional<glm::mat3> RemoveScale(glm::mat3 axes, Vec3 scale) {
    for (int i = 0; i < 3; ++i) {
        const float length = glm::length(axes[i]);
        const bool hasLength = length > 1e-12f;  // false for NaN
        if (!hasLength) return {};
        const bool isMirrored = scale[i] < 0;
        axes[i] /= isMirrored ? -length : length;
    }
    return axes;
}

// Returns the local rotation that a scene object needs to follow its Bullet body. `axesInBody` are the scaled axes of the object in the
// local space of the body. Returns nullopt if the object or one of its ancestors is scaled to 0 along an axis.
std::optional<Quat> FindLocalRotation(const Transform& transform, const glm::mat3& bodyRotation, const glm::mat3& axesInBody) {
    const glm::mat3 parentAxes = transform.Parent() ? glm::mat3(transform.Parent()->LocalToWorld()) : glm::mat3(1);
    const bool isParentSingular = std::abs(glm::determinant(parentAxes)) < 1e-12f;  // the matrix has no inverse
    if (isParentSingular) return {};

    const glm::mat3 axesInParent = glm::inverse(parentAxes) * bodyRotation * axesInBody;
    const std::optional<glm::mat3> localRotation = RemoveScale(axesInParent, transform.LocalScale());
    if (!localRotation) return {};
    return glm::normalize(glm::quat_cast(*localRotation));
}

BoxCollider& ColliderOf(const btCollisionShape& box) { return *static_cast<BoxCollider*>(box.getUserPointer()); }
BoxCollider& ColliderOf(const btCollisionObject& object, int childIndex) {  // childIndex selects a box of a moving body
    const btCollisionShape& shape = *object.getCollisionShape();
    return ColliderOf(shape.isCompound() ? *static_cast<const btCompoundShape&>(shape).getChildShape(childIndex) : shape);
}

// Bullet calls this function to find out whether two boxes may collide.
bool CanBoxesCollide(const btCollisionShape* firstBox, const btCollisionShape* secondBox) {
    const BoxCollider& first = ColliderOf(*firstBox);
    const BoxCollider& second = ColliderOf(*secondBox);
    const bool canLayersCollide = Layers::CanCollide(first.GetSceneObject().Layer(), second.GetSceneObject().Layer());
    return canLayersCollide && !AreCollisionsIgnored(first, second);
}

}  // namespace

// A dynamic RigidBody with its counterpart in Bullet.
struct MovingBody {
    explicit MovingBody(RigidBody& component) : component(component) {}

    RigidBody& component;
    std::vector<int> colliderSlots;  // the body's solid colliders, as slots of the ColliderSet
    bool needsRebuild = true;
    std::vector<std::unique_ptr<btBoxShape>> boxes;
    std::unique_ptr<btCompoundShape> shape;   // all boxes, relative to the center of mass
    std::unique_ptr<btRigidBody> bulletBody;  // null until the first Rebuild()

    // Position and scaled axes of the scene object in the local space of the Bullet body, whose origin is the center of mass.
    Vec3 positionInBody{0};
    glm::mat3 axesInBody{1};

    Mat4 lastMatrix{1};  // the scene object's world matrix when the solver last read or changed it

    bool HasMatrixChanged() const { return !AreNearlyEqual(component.GetTransform().LocalToWorld(), lastMatrix); }
};

struct BodySolver::World {
    explicit World(ColliderSet& colliders) : _colliders(colliders) {
        gCompoundChildShapePairCallback = CanBoxesCollide;
        gCompoundCompoundChildShapePairCallback = CanBoxesCollide;
        _bullet.setGravity(ToBullet(PhysicsRules::Current().Gravity));
        _bullet.setForceUpdateAllAabbs(false);
        _colliders.RecordChanges(true);
    }
    ~World() {
        for (const auto& body : _bodies)
            if (body->bulletBody) _bullet.removeRigidBody(body->bulletBody.get());
        for (const ColliderProxy& proxy : _proxies)
            if (proxy.staticObject) _bullet.removeCollisionObject(proxy.staticObject.get());
        _colliders.RecordChanges(false);
    }

    MovingBody& Add(RigidBody& component) { return *_bodies.emplace_back(std::make_unique<MovingBody>(component)); }
    void Remove(MovingBody& body);
    bool IsEmpty() const { return _bodies.empty(); }

    void ApplyExternalChanges();  // updates Bullet after other code has changed colliders, bodies or transforms
    void Step(float seconds, std::vector<NewCollision>& collisions);

private:
    // What Bullet knows about a collider. A solid collider either belongs to a moving body, or it is static. A static collider is added to
    // Bullet when an active body comes near.
    struct ColliderProxy {
        std::unique_ptr<btBoxShape> shape;  // the shape of staticObject
        std::unique_ptr<btCollisionObject> staticObject;
        MovingBody* movingBody = nullptr;

        // The id and filterVersion that the collider's entry had at the last update.
        std::uint64_t id = 0;
        unsigned filterVersion = 0;

        bool HasSameIdAndFilter(const ColliderSet::Entry& entry) const { return id == entry.id && filterVersion == entry.filterVersion; }
        void StoreIdAndFilter(const ColliderSet::Entry& entry) {
            id = entry.id;
            filterVersion = entry.filterVersion;
        }
    };
    ColliderProxy& ColliderProxyAt(int slot) { return _proxies[static_cast<std::size_t>(slot)]; }

    void UpdateColliderProxy(int slot);
    bool IsStatic(int slot) { return _colliders[slot].IsSolid() && !ColliderProxyAt(slot).movingBody; }
    void UpdateStaticObject(int slot, bool hasSameIdAndFilter);
    void AddStaticObject(int slot);
    void AddStaticObjectsNear(const MovingBody& body, float seconds);
    void AssignBody(int slot, MovingBody* body);
    Vec3 FindCenterOfMass(const MovingBody& body, Vec3 position) const;
    void Rebuild(MovingBody& body);
    btTransform PlaceAtCenterOfMass(MovingBody& body) const;
    void RebuildShape(MovingBody& body, const btTransform& worldToBody) const;
    void CreateBulletBody(MovingBody& body, const btTransform& bodyToWorld);
    void WakeBodiesIn(const btVector3& min, const btVector3& max);
    void WakeBodiesNear(const btCollisionObject& object) {
        const btBroadphaseProxy& bounds = *object.getBroadphaseHandle();
        WakeBodiesIn(bounds.m_aabbMin, bounds.m_aabbMax);
    }
    void Simulate(float seconds, std::vector<NewCollision>& collisions);
    void FindNewCollisions(std::vector<NewCollision>& collisions);
    void AddCollisionIfNew(BoxCollider* first, BoxCollider* second, Vec3 point, std::vector<NewCollision>& collisions);
    void UpdateTransforms();
    void UpdateTransform(MovingBody& body);

    // Small memory pools make it faster to create a World.
    static btDefaultCollisionConstructionInfo SmallPools() {
        constexpr int PoolSize = 128;
        btDefaultCollisionConstructionInfo info;
        info.m_defaultMaxPersistentManifoldPoolSize = PoolSize;
        info.m_defaultMaxCollisionAlgorithmPoolSize = PoolSize;
        return info;
    }

    ColliderSet& _colliders;
    btDefaultCollisionConfiguration _configuration{SmallPools()};
    btCollisionDispatcher _dispatcher{&_configuration};
    btDbvtBroadphase _broadphase;
    btSequentialImpulseConstraintSolver _solver;
    btDiscreteDynamicsWorld _bullet{&_dispatcher, &_broadphase, &_solver, &_configuration};

    std::vector<ColliderProxy> _proxies;  // indexed by the slots of the ColliderSet
    std::vector<std::unique_ptr<MovingBody>> _bodies;
    std::vector<std::pair<int, MovingBody*>> _bodiesByDepth;  // buffer of UpdateTransforms()
    std::vector<int> _changedSlots;                           // buffer of ApplyExternalChanges()
    PairMemory _touchingPairs;
};

// ---- Changes made by other code

void BodySolver::World::ApplyExternalChanges() {
    _colliders.Refresh();
    _colliders.ConsumeChangedSlots(_changedSlots);
    _proxies.resize(static_cast<std::size_t>(_colliders.SlotCount()));
    for (const int slot : _changedSlots) UpdateColliderProxy(slot);
    for (const auto& body : _bodies)
        if (body->needsRebuild || body->HasMatrixChanged()) Rebuild(*body);
}

// Updates Bullet after a collider was added, removed, moved or changed. `slot` is the index of the collider in the ColliderSet.
void BodySolver::World::UpdateColliderProxy(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    ColliderProxy& proxy = ColliderProxyAt(slot);
    const bool hasSameIdAndFilter = proxy.HasSameIdAndFilter(entry);
    proxy.StoreIdAndFilter(entry);

    // A solid collider either belongs to a moving body, or it is static.
    const RigidBody* rigidBody = entry.IsSolid() ? entry.collider->AttachedBody() : nullptr;
    MovingBody* movingBody = rigidBody ? rigidBody->_movingBody : nullptr;

    // Even if the body is the same, it needs new contacts if the slot contains another collider now or if the collider's filter has
    // changed.
    const bool hasSameBody = movingBody == proxy.movingBody;
    if (!hasSameBody || !hasSameIdAndFilter) AssignBody(slot, movingBody);
    if (proxy.staticObject) UpdateStaticObject(slot, hasSameIdAndFilter);

    // Wake the bodies that the collider may push at its new position.
    if (IsStatic(slot)) {
        const Bounds bounds = BoundsOf(entry.box);
        WakeBodiesIn(ToBullet(bounds.min), ToBullet(bounds.max));
    }
}

// Moves, replaces or removes the existing static object. Bodies that rested on it may start to fall.
void BodySolver::World::UpdateStaticObject(int slot, bool hasSameIdAndFilter) {
    const ColliderSet::Entry& entry = _colliders[slot];
    ColliderProxy& proxy = ColliderProxyAt(slot);
    WakeBodiesNear(*proxy.staticObject);

    const bool hasSameSize = FromBullet(proxy.shape->getHalfExtentsWithMargin()) == HalfExtentsOf(entry);
    const bool hasOnlyMoved = IsStatic(slot) && hasSameIdAndFilter && hasSameSize;
    if (hasOnlyMoved) {
        proxy.staticObject->setWorldTransform(PoseOf(entry.box));
        _bullet.updateSingleAabb(proxy.staticObject.get());
        return;
    }

    // Replace the object, because a changed object would keep its old contacts.
    _bullet.removeCollisionObject(proxy.staticObject.get());
    proxy.staticObject.reset();
    if (IsStatic(slot)) AddStaticObject(slot);
}

void BodySolver::World::AddStaticObject(int slot) {
    const ColliderSet::Entry& entry = _colliders[slot];
    ColliderProxy& proxy = ColliderProxyAt(slot);
    proxy.StoreIdAndFilter(entry);  // lets UpdateColliderProxy() find out what has changed

    proxy.shape = MakeShape(entry);
    proxy.staticObject = std::make_unique<btCollisionObject>();
    proxy.staticObject->setCollisionShape(proxy.shape.get());
    proxy.staticObject->setWorldTransform(PoseOf(entry.box));

    // Static objects cannot collide with each other.
    constexpr int allExceptStatic = btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter;
    _bullet.addCollisionObject(proxy.staticObject.get(), btBroadphaseProxy::StaticFilter, allExceptStatic);
}

// Returns the bounds of the body, extended by the distance that the body moves in this time, and by a margin.
static Bounds ReachableBounds(const btRigidBody& body, float seconds) {
    constexpr float SafetyMargin = 0.3f;
    btVector3 min, max;
    body.getAabb(min, max);
    const Vec3 margin = glm::abs(FromBullet(body.getLinearVelocity())) * seconds + Vec3(SafetyMargin);
    return {FromBullet(min) - margin, FromBullet(max) + margin};
}

// Adds the static colliders that the body may reach in this frame and that Bullet does not know yet.
void BodySolver::World::AddStaticObjectsNear(const MovingBody& body, float seconds) {
    _colliders.Visit(ReachableBounds(*body.bulletBody, seconds), [&](const ColliderSet::Entry& entry) {
        const int slot = _colliders.SlotOf(entry);
        const ColliderProxy& proxy = ColliderProxyAt(slot);
        const bool isInBullet = proxy.movingBody || proxy.staticObject;
        if (entry.IsSolid() && !isInBullet) AddStaticObject(slot);
    });
}

// Moves the collider from its previous body to the given one, which may be the same. Either body can be null. Both bodies get a new shape
// before the next simulation step.
void BodySolver::World::AssignBody(int slot, MovingBody* body) {
    ColliderProxy& proxy = ColliderProxyAt(slot);
    if (proxy.movingBody) {
        std::erase(proxy.movingBody->colliderSlots, slot);
        proxy.movingBody->needsRebuild = true;
    }
    if (body) {
        body->colliderSlots.push_back(slot);
        body->needsRebuild = true;
    }

    proxy.movingBody = body;
}

// Wakes the bodies whose bounds overlap the given bounds, because their support or something that pushes them may have changed.
void BodySolver::World::WakeBodiesIn(const btVector3& min, const btVector3& max) {
    for (const auto& body : _bodies) {
        if (!body->bulletBody) continue;
        const btBroadphaseProxy& bounds = *body->bulletBody->getBroadphaseHandle();
        if (TestAabbAgainstAabb2(min, max, bounds.m_aabbMin, bounds.m_aabbMax)) body->bulletBody->activate(true);
    }
}

// ---- Bodies

void BodySolver::World::Remove(MovingBody& body) {
    if (body.bulletBody) {
        WakeBodiesNear(*body.bulletBody);
        _bullet.removeRigidBody(body.bulletBody.get());
    }

    // Let UpdateColliderProxy() find out where the body's colliders belong now.
    for (const int slot : body.colliderSlots) {
        ColliderProxyAt(slot).movingBody = nullptr;
        _colliders.MarkChanged(slot);
    }

    std::erase_if(_bodies, [&](const auto& candidate) { return candidate.get() == &body; });
}

// Returns the average of the box centers, weighted by volume, or `position` if the body has no boxes.
Vec3 BodySolver::World::FindCenterOfMass(const MovingBody& body, Vec3 position) const {
    Vec3 weightedOffset(0);
    float totalWeight = 0;
    for (const int slot : body.colliderSlots) {
        const Box& box = _colliders[slot].box;
        const float weight =
            std::max(box.halfExtents.x * box.halfExtents.y * box.halfExtents.z, 1e-9f);  // proportional to the volume, but never 0
        weightedOffset += (box.center - position) * weight;
        totalWeight += weight;
    }
    return totalWeight > 0 ? position + weightedOffset / totalWeight : position;
}

// Creates the Bullet body, or replaces it after a change. A replaced body keeps its velocity.
void BodySolver::World::Rebuild(MovingBody& body) {
    btVector3 velocity(0, 0, 0), angularVelocity(0, 0, 0);
    if (body.bulletBody) {
        velocity = body.bulletBody->getLinearVelocity();
        angularVelocity = body.bulletBody->getAngularVelocity();
        WakeBodiesNear(*body.bulletBody);
        _bullet.removeRigidBody(body.bulletBody.get());
    }
    body.needsRebuild = false;
    body.lastMatrix = body.component.GetTransform().LocalToWorld();

    const btTransform bodyToWorld = PlaceAtCenterOfMass(body);
    body.bulletBody.reset();
    RebuildShape(body, bodyToWorld.inverse());
    CreateBulletBody(body, bodyToWorld);
    body.bulletBody->setLinearVelocity(velocity);
    body.bulletBody->setAngularVelocity(angularVelocity);
}

// Places the origin of the body at its center of mass. Returns the matrix from body space to world space.
btTransform BodySolver::World::PlaceAtCenterOfMass(MovingBody& body) const {
    const Vec3 position(body.lastMatrix[3]);
    const Vec3 centerOfMass = FindCenterOfMass(body, position);
    const glm::mat3 rotation = RotationOf(glm::mat3(body.lastMatrix));
    body.positionInBody = glm::transpose(rotation) * (position - centerOfMass);
    body.axesInBody = glm::transpose(rotation) * glm::mat3(body.lastMatrix);
    return btTransform(ToBullet(rotation), ToBullet(centerOfMass));
}

// Combines the boxes of the body's colliders into one shape.
void BodySolver::World::RebuildShape(MovingBody& body, const btTransform& worldToBody) const {
    body.shape = std::make_unique<btCompoundShape>();
    body.boxes.clear();
    for (const int slot : body.colliderSlots) {
        const ColliderSet::Entry& entry = _colliders[slot];
        body.boxes.push_back(MakeShape(entry));
        body.shape->addChildShape(worldToBody * PoseOf(entry.box), body.boxes.back().get());
    }
}

void BodySolver::World::CreateBulletBody(MovingBody& body, const btTransform& bodyToWorld) {
    const float mass = std::max(body.component.Mass(), 1e-3f);
    btVector3 inertia;
    body.shape->calculateLocalInertia(mass, inertia);
    btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, body.shape.get(), inertia);
    info.m_startWorldTransform = bodyToWorld;
    body.bulletBody = std::make_unique<btRigidBody>(info);
    _bullet.addRigidBody(body.bulletBody.get());
    if (!body.component.UseGravity()) body.bulletBody->setGravity(btVector3(0, 0, 0));
}

// ---- Simulation

void BodySolver::World::Step(float seconds, std::vector<NewCollision>& collisions) {
    ApplyExternalChanges();

    // Add the static colliders that active bodies may reach. If all bodies rest, there is nothing to simulate.
    bool isAnyBodyActive = false;
    for (const auto& body : _bodies) {
        if (!body->bulletBody->isActive()) continue;
        isAnyBodyActive = true;
        AddStaticObjectsNear(*body, seconds);
    }
    if (!isAnyBodyActive) return;

    Simulate(seconds, collisions);
    UpdateTransforms();
}

void BodySolver::World::Simulate(float seconds, std::vector<NewCollision>& collisions) {
    // Divide the time into equal steps that are not longer than MaxStepSeconds.
    constexpr float RoundingTolerance = 1e-4f;  // prevents an additional step if `seconds` is a multiple of MaxStepSeconds
    const int stepCount = std::max(1, static_cast<int>(std::ceil(seconds / MaxStepSeconds - RoundingTolerance)));
    constexpr int MaxSubsteps = 0;  // 0: Bullet simulates exactly the given time, without its own fixed steps
    for (int i = 0; i < stepCount; ++i) {
        _bullet.stepSimulation(seconds / static_cast<float>(stepCount), MaxSubsteps);
        FindNewCollisions(collisions);
    }
}

// Appends the pairs of colliders that touch now, but did not touch after the previous simulation step.
void BodySolver::World::FindNewCollisions(std::vector<NewCollision>& collisions) {
    // A manifold contains the contact points between two objects. For a moving body, m_index0 or m_index1 is the index of
    // the box that touches.
    for (int i = 0; i < _dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *_dispatcher.getManifoldByIndexInternal(i);
        for (int contactIndex = 0; contactIndex < manifold.getNumContacts(); ++contactIndex) {
            const btManifoldPoint& contact = manifold.getContactPoint(contactIndex);
            BoxCollider& first = ColliderOf(*manifold.getBody0(), contact.m_index0);
            BoxCollider& second = ColliderOf(*manifold.getBody1(), contact.m_index1);
            AddCollisionIfNew(&first, &second, FromBullet(contact.getPositionWorldOnB()), collisions);
        }
    }
    _touchingPairs.EndRound();
}

void BodySolver::World::AddCollisionIfNew(BoxCollider* first, BoxCollider* second, Vec3 point, std::vector<NewCollision>& collisions) {
    // Put the older collider first, so that the same two colliders are always the same pair.
    if (ColliderSet::IdOf(*first) > ColliderSet::IdOf(*second)) std::swap(first, second);
    const bool isNewPair = _touchingPairs.Add(ColliderSet::IdOf(*first), ColliderSet::IdOf(*second));
    if (!isNewPair) return;

    // Two colliders can touch at several points, but their collision is only listed once.
    const bool isListed = std::any_of(collisions.begin(), collisions.end(), [&](const NewCollision& collision) {
        return collision.First.Get() == first && collision.Second.Get() == second;
    });
    if (!isListed) collisions.push_back({first, second, point});
}

// Moves the scene objects to their simulated positions.
void BodySolver::World::UpdateTransforms() {
    // Sort the bodies by their depth in the scene. Parents have to move before their children, because the children move with them.
    _bodiesByDepth.clear();
    for (const auto& body : _bodies) {
        int depth = 0;
        for (const Transform* ancestor = body->component.GetTransform().Parent(); ancestor; ancestor = ancestor->Parent()) ++depth;
        _bodiesByDepth.emplace_back(depth, body.get());
    }
    std::sort(_bodiesByDepth.begin(), _bodiesByDepth.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    for (const auto& [depth, body] : _bodiesByDepth) {
        const bool mustUpdate = body->bulletBody->isActive() || body->HasMatrixChanged();  // a parent may have moved a resting body
        if (mustUpdate) UpdateTransform(*body);
    }
}

void BodySolver::World::UpdateTransform(MovingBody& body) {
    Transform& transform = body.component.GetTransform();
    const btTransform& bodyToWorld = body.bulletBody->getWorldTransform();
    const glm::mat3 bodyRotation = FromBullet(bodyToWorld.getBasis());
    const std::optional<Quat> localRotation = FindLocalRotation(transform, bodyRotation, body.axesInBody);
    if (!localRotation) return;

    // The origin of the Bullet body is its center of mass, so the position of the object has an offset.
    transform.SetLocalRotation(*localRotation);
    transform.SetPosition(FromBullet(bodyToWorld.getOrigin()) + bodyRotation * body.positionInBody);
    body.lastMatrix = transform.LocalToWorld();  // lets HasMatrixChanged() report later changes
}
// ---- BodySolver

BodySolver::BodySolver(ColliderSet& colliders) : _colliders(colliders) {}
BodySolver::~BodySolver() = default;

void BodySolver::Add(RigidBody& body) {
    if (body._movingBody) return;
    if (!_world) _world = std::make_unique<World>(_colliders);
    body._movingBody = &_world->Add(body);

    // The colliders on the object and below it may belong to the new body now.
    std::vector<BoxCollider*> colliders;
    constexpr bool IncludesInactive = true;
    body.GetSceneObject().GetAllInTree(colliders, IncludesInactive);
    for (const BoxCollider* collider : colliders) _colliders.MarkChanged(*collider);
}

void BodySolver::Remove(RigidBody& body) {
    MovingBody* movingBody = body._movingBody;
    if (!movingBody) return;
    body._movingBody = nullptr;
    _world->Remove(*movingBody);
    if (_world->IsEmpty()) _world.reset();
}

MovingBody* BodySolver::GetUpToDate(RigidBody& body) {
    if (body._movingBody) _world->ApplyExternalChanges();
    return body._movingBody;
}

void BodySolver::MarkChanged(RigidBody& body) {
    if (body._movingBody) body._movingBody->needsRebuild = true;
}

void BodySolver::ApplyImpulse(RigidBody& body, Vec3 impulse) {
    if (const MovingBody* movingBody = GetUpToDate(body)) {
        movingBody->bulletBody->activate(true);
        movingBody->bulletBody->applyCentralImpulse(ToBullet(impulse));
    }
}

void BodySolver::ApplyImpulse(RigidBody& body, Vec3 impulse, Vec3 worldPoint) {
    if (const MovingBody* movingBody = GetUpToDate(body)) {
        const btVector3 centerOfMass = movingBody->bulletBody->getWorldTransform().getOrigin();
        movingBody->bulletBody->activate(true);
        movingBody->bulletBody->applyImpulse(ToBullet(impulse), ToBullet(worldPoint) - centerOfMass);
    }
}

void BodySolver::ChangeVelocity(RigidBody& body, Vec3 change) {
    if (const MovingBody* movingBody = GetUpToDate(body)) {
        movingBody->bulletBody->activate(true);
        movingBody->bulletBody->setLinearVelocity(movingBody->bulletBody->getLinearVelocity() + ToBullet(change));
    }
}

std::optional<Vec3> BodySolver::CenterOfMass(RigidBody& body) {
    const MovingBody* movingBody = GetUpToDate(body);
    if (!movingBody) return {};
    return FromBullet(movingBody->bulletBody->getWorldTransform().getOrigin());
}

void BodySolver::Step(float seconds, std::vector<NewCollision>& collisions) {
    if (_world) _world->Step(seconds, collisions);
}

}  // namespace Engine
