#include "engine/physics/PhysicsScene.h"

#include "engine/core/Math.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RigidBody.h"

namespace Engine {
namespace {

constexpr float MaxLength = 10000;     // an infinite length would become NaN when multiplied by 0
constexpr float OverlapDistance = -1;  // sorts colliders that overlap at the start before all others; Finish() replaces it by 0

const ColliderSet& Colliders() {  // updates them first, as transforms may have changed
    ColliderSet& colliders = PhysicsWorld::Current().Colliders;
    colliders.Refresh();
    return colliders;
}

float LengthAlong(Vec3 direction, float maxDistance) {
    return direction == Vec3(0) || !(maxDistance > 0) ? 0 : std::min(maxDistance, MaxLength);
}

bool IsIncluded(const ColliderSet::Entry& entry, LayerMask mask, Triggers triggers) {
    return mask.Contains(entry.object->Layer()) && (triggers == Triggers::Include || !entry.isTrigger);
}

// Collects the nearest hits in the span of the caller, in their final order.
class NearestHits {
public:
    NearestHits(std::span<RaycastHit> hits, float maxDistance) : _hits(hits), _maxDistance(maxDistance) {}

    float MaxDistance() const { return _maxDistance; }  // decreases when the span is full; farther hits are not needed

    // Returns the entry for a new hit, with distance and collider set, or null if the span is full of nearer hits.
    RaycastHit* Insert(float distance, BoxCollider& collider) {
        const auto isAfter = [&](const RaycastHit& hit) {
            return hit.Distance > distance || (hit.Distance == distance && ColliderSet::IdOf(*hit.Collider) > ColliderSet::IdOf(collider));
        };
        if (_count == _hits.size()) {
            if (!isAfter(_hits[_count - 1])) return nullptr;
            --_count;
        }
        std::size_t index = _count++;
        for (; index > 0 && isAfter(_hits[index - 1]); --index) _hits[index] = _hits[index - 1];
        _hits[index].Distance = distance;
        _hits[index].Collider = &collider;
        if (_count == _hits.size()) _maxDistance = std::max(_hits[_count - 1].Distance, 0.0f);
        return &_hits[index];
    }

    int Finish() {
        for (std::size_t i = 0; i < _count && _hits[i].Distance == OverlapDistance; ++i) _hits[i].Distance = 0;
        return static_cast<int>(_count);
    }

private:
    std::span<RaycastHit> _hits;
    std::size_t _count = 0;
    float _maxDistance;
};

// A hit at (0, 0, 0) would look like one that overlaps at the start, so it is moved by an imperceptible distance.
Vec3 NeverZero(Vec3 point) { return point == Vec3(0) ? Vec3(1e-30f, 0, 0) : point; }

}  // namespace

RigidBody* RaycastHit::Body() const { return Collider ? Collider->AttachedBody() : nullptr; }
Transform* RaycastHit::HitTransform() const { return Collider ? &Collider->HitTransform() : nullptr; }

int PhysicsScene::SweepBox(Vec3 center, Vec3 halfExtents, Vec3 direction, Quat orientation, float maxDistance, LayerMask mask,
                           std::span<RaycastHit> hits, Triggers triggers) {
    if (hits.empty()) return 0;
    direction = Math::Normalize(direction);
    const float length = LengthAlong(direction, maxDistance);
    const Vec3 motion = length > 0 ? direction : Vec3(0);
    const Box box = MakeBox(center, orientation, glm::abs(halfExtents));
    const Bounds start = BoundsOf(box);
    const Vec3 end = motion * length;
    NearestHits nearest(hits, length);
    Colliders().Visit({start.min + glm::min(end, Vec3(0)), start.max + glm::max(end, Vec3(0))}, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        const SweepResult result = SweepBoxes(box, motion, nearest.MaxDistance(), entry.box, distance, normal);
        if (result == SweepResult::Miss) return;
        RaycastHit* hit = nearest.Insert(result == SweepResult::StartsInside ? OverlapDistance : distance, *entry.collider);
        if (!hit) return;
        if (result == SweepResult::StartsInside) {
            hit->Point = Vec3(0);
            hit->Normal = -direction;
        } else {
            Box boxAtHit = box;
            boxAtHit.center += direction * distance;
            hit->Point = NeverZero(ContactPoint(boxAtHit, entry.box, normal));
            hit->Normal = normal;
        }
    });
    return nearest.Finish();
}

int PhysicsScene::CastRay(Vec3 origin, Vec3 direction, float maxDistance, LayerMask mask, std::span<RaycastHit> hits, Triggers triggers) {
    direction = Math::Normalize(direction);
    const float length = LengthAlong(direction, maxDistance);
    if (hits.empty() || length == 0) return 0;
    const Vec3 end = origin + direction * length;
    NearestHits nearest(hits, length);
    Colliders().Visit({glm::min(origin, end), glm::max(origin, end)}, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        if (!Engine::CastRay(origin, direction, nearest.MaxDistance(), entry.box, distance, normal)) return;
        if (RaycastHit* hit = nearest.Insert(distance, *entry.collider)) {
            hit->Point = NeverZero(origin + direction * distance);
            hit->Normal = normal;
        }
    });
    return nearest.Finish();
}

int PhysicsScene::OverlapSphere(Vec3 center, float radius, LayerMask mask, std::span<Ref<BoxCollider>> colliders, Triggers triggers) {
    if (colliders.empty() || !(radius >= 0)) return 0;
    auto& found = PhysicsWorld::Current().FoundInSphere;
    found.clear();
    Colliders().Visit({center - radius, center + radius}, [&](const ColliderSet::Entry& entry) {
        if (!IsIncluded(entry, mask, triggers)) return;
        const Vec3 offset = ClosestPoint(entry.box, center) - center;
        const float squaredDistance = glm::dot(offset, offset);
        if (squaredDistance <= radius * radius) found.push_back({squaredDistance, entry.id, entry.collider});
    });
    std::sort(found.begin(), found.end());
    const std::size_t count = std::min(found.size(), colliders.size());
    for (std::size_t i = 0; i < count; ++i) colliders[i] = std::get<BoxCollider*>(found[i]);
    return static_cast<int>(count);
}

PhysicsScene& PhysicsOf(Ref<Scene>) {
    static PhysicsScene shared;  // has no state
    return shared;
}

}  // namespace Engine
