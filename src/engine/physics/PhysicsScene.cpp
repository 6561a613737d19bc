#include "engine/physics/PhysicsScene.h"

#include "engine/core/Math.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RigidBody.h"

namespace Engine {
namespace {

constexpr float MaxLength = 10000;  // an infinite length would become NaN when multiplied by 0

// The distance of colliders that overlap the box at the start, which sorts them before all other hits. NearestHits::Finish() changes this
// distance to 0.
constexpr float OverlapDistance = -1;

const ColliderSet& GetUpdatedColliders() {
    ColliderSet& colliders = PhysicsWorld::Current().Colliders;
    colliders.Refresh();
    return colliders;
}

float SweepLength(Vec3 direction, float maxDistance) {
    const bool isMoving = direction != Vec3(0) && maxDistance > 0;
    return isMoving ? std::min(maxDistance, MaxLength) : 0;
}

bool IsIncluded(const ColliderSet::Entry& entry, LayerMask mask, Triggers triggers) {
    const bool isWantedKind = triggers == Triggers::Include || !entry.isTrigger;
    return isWantedKind && mask.Contains(entry.object->Layer());
}

// Collects the nearest hits in a span, sorted by distance.
class NearestHits {
public:
    NearestHits(std::span<RaycastHit> hits, float maxDistance) : _hits(hits), _maxDistance(maxDistance) {}

    // Hits beyond this distance are not needed. The distance decreases once the span is full.
    float MaxDistance() const { return _maxDistance; }

    // Inserts a hit with this distance and collider. The caller sets the other members of the returned hit. Returns null if the span is
    // full and this hit would be the last.
    RaycastHit* Insert(float distance, BoxCollider& collider) {
        const auto isFarther = [&](const RaycastHit& hit) {  // at the same distance, the older collider comes first
            if (hit.Distance != distance) return hit.Distance > distance;
            return ColliderSet::IdOf(*hit.Collider) > ColliderSet::IdOf(collider);
        };
        if (_count == _hits.size()) {
            if (!isFarther(_hits[_count - 1])) return nullptr;
            --_count;
        }

        // Move the farther hits back by one position.
        std::size_t index = _count;
        while (index > 0 && isFarther(_hits[index - 1])) {
            _hits[index] = _hits[index - 1];
            --index;
        }
        ++_count;
        _hits[index].Distance = distance;
        _hits[index].Collider = &collider;
        if (_count == _hits.size()) _maxDistance = std::max(_hits[_count - 1].Distance, 0.0f);
        return &_hits[index];
    }

    int Finish() {  // returns the number of hits
        for (std::size_t i = 0; i < _count && _hits[i].Distance == OverlapDistance; ++i) _hits[i].Distance = 0;
        return static_cast<int>(_count);
    }

private:
    std::span<RaycastHit> _hits;
    std::size_t _count = 0;
    float _maxDistance;
};

// The hit point of a collider that overlaps the box at the start.
const Vec3 OverlapPoint(0);
// Replaces a real hit point that equals OverlapPoint with a point next to it.
Vec3 AvoidOverlapPoint(Vec3 hitPoint) { return hitPoint == OverlapPoint ? Vec3(1e-30f, 0, 0) : hitPoint; }

// Stores the nearest colliders and returns their number. At the same distance, the older collider comes first.
int StoreNearest(std::vector<std::tuple<float, std::uint64_t, BoxCollider*>>& found, std::span<Ref<BoxCollider>> results) {
    std::sort(found.begin(), found.end());
    const std::size_t count = std::min(found.size(), results.size());
    for (std::size_t i = 0; i < count; ++i) {
        const auto& [squaredDistance, id, collider] = found[i];
        results[i] = collider;
    }
    return static_cast<int>(count);
}

}  // namespace

RigidBody* RaycastHit::Body() const { return Collider ? Collider->AttachedBody() : nullptr; }
Transform* RaycastHit::HitTransform() const { return Collider ? &Collider->HitTransform() : nullptr; }

int PhysicsScene::SweepBox(Vec3 center, Vec3 halfExtents, Vec3 direction, Quat orientation, float maxDistance, LayerMask mask,
                           std::span<RaycastHit> hits, Triggers triggers) {
    if (hits.empty()) return 0;
    direction = Math::Normalize(direction);
    const float length = SweepLength(direction, maxDistance);
    const Vec3 sweepDirection = length > 0 ? direction : Vec3(0);
    const Vec3 movement = sweepDirection * length;
    const Box box = MakeBox(center, orientation, glm::abs(halfExtents));
    const Bounds startBounds = BoundsOf(box);
    const Bounds sweptBounds{startBounds.min + glm::min(movement, Vec3(0)), startBounds.max + glm::max(movement, Vec3(0))};

    NearestHits nearestHits(hits, length);
    GetUpdatedColliders().Visit(sweptBounds, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        const SweepResult result = SweepBoxes(box, sweepDirection, nearestHits.MaxDistance(), entry.box, distance, normal);
        if (result == SweepResult::Miss) return;

        const bool overlapsAtStart = result == SweepResult::StartsInside;
        RaycastHit* hit = nearestHits.Insert(overlapsAtStart ? OverlapDistance : distance, *entry.collider);
        if (!hit) return;
        if (overlapsAtStart) {
            hit->Point = OverlapPoint;
            hit->Normal = -direction;
        } else {
            Box boxAtHit = box;
            boxAtHit.center += direction * distance;
            hit->Point = AvoidOverlapPoint(ContactPoint(boxAtHit, entry.box, normal));
            hit->Normal = normal;
        }
    });
    return nearestHits.Finish();
}

int PhysicsScene::CastRay(Vec3 origin, Vec3 direction, float maxDistance, LayerMask mask, std::span<RaycastHit> hits, Triggers triggers) {
    direction = Math::Normalize(direction);
    const float length = SweepLength(direction, maxDistance);
    if (hits.empty() || length == 0) return 0;

    const Vec3 end = origin + direction * length;
    const Bounds rayBounds{glm::min(origin, end), glm::max(origin, end)};

    // Test all colliders near the ray, and keep the nearest hits.
    NearestHits nearestHits(hits, length);
    GetUpdatedColliders().Visit(rayBounds, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        const bool isHit = Engine::CastRay(origin, direction, nearestHits.MaxDistance(), entry.box, distance, normal);
        if (!isHit) return;

        RaycastHit* hit = nearestHits.Insert(distance, *entry.collider);
        if (!hit) return;  // there are enough nearer hits
        hit->Point = AvoidOverlapPoint(origin + direction * distance);
        hit->Normal = normal;
    });
    return nearestHits.Finish();
}

int PhysicsScene::OverlapSphere(Vec3 center, float radius, LayerMask mask, std::span<Ref<BoxCollider>> results, Triggers triggers) {
    const bool isValidRadius = radius >= 0;  // false for NaN
    if (results.empty() || !isValidRadius) return 0;

    // Find all colliders whose closest point is inside the sphere.
    const Bounds sphereBounds{center - radius, center + radius};
    auto& collidersInSphere = PhysicsWorld::Current().FoundInSphere;  // a shared buffer, so that its memory is reused
    collidersInSphere.clear();
    GetUpdatedColliders().Visit(sphereBounds, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        const Vec3 offset = ClosestPoint(entry.box, center) - center;
        const float squaredDistance = glm::dot(offset, offset);
        if (squaredDistance <= radius * radius) collidersInSphere.push_back({squaredDistance, entry.id, entry.collider});
    });

    return StoreNearest(collidersInSphere, results);
}

PhysicsScene& PhysicsOf(Ref<Scene>) {
    static PhysicsScene shared;
    return shared;
}

}  // namespace Engine
