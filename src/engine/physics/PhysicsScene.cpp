#include "engine/physics/PhysicsScene.h"

#include "engine/core/Math.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RigidBody.h"

namespace Engine {
namespace {

constexpr float LongestWay = 10000;  // an infinite one would make "not a number" of zeros
constexpr float OverlapKey = -1;     // stands as distance while hits are sorted: what overlaps comes first

const ColliderSet& UpToDate() {
    ColliderSet& colliders = PhysicsWorld::Current().Colliders;
    colliders.Refresh();
    return colliders;
}

float WayAlong(Vec3 direction, float maxDistance) {
    return direction == Vec3(0) || !(maxDistance > 0) ? 0 : std::min(maxDistance, LongestWay);
}

bool IsSeen(const ColliderSet::Entry& entry, LayerMask mask, Triggers triggers) {
    return mask.Contains(entry.object->Layer()) && (triggers == Triggers::Include || !entry.isTrigger);
}

// A caller's buffer that keeps the nearest hits in order.
class NearestHits {
public:
    NearestHits(std::span<RaycastHit> hits, float reach) : _hits(hits), _reach(reach) {}

    float Reach() const { return _reach; }  // what lies farther is not wanted any more

    // The place for a hit, with distance and collider filled in; none when nearer ones fill the buffer.
    RaycastHit* Insert(float distance, BoxCollider& collider) {
        const auto isAfter = [&](const RaycastHit& hit) {
            return hit.Distance > distance ||
                   (hit.Distance == distance && ColliderSet::NumberOf(*hit.Collider) > ColliderSet::NumberOf(collider));
        };
        if (_count == _hits.size()) {
            if (!isAfter(_hits[_count - 1])) return nullptr;
            --_count;
        }
        std::size_t at = _count++;
        for (; at > 0 && isAfter(_hits[at - 1]); --at) _hits[at] = _hits[at - 1];
        _hits[at].Distance = distance;
        _hits[at].Collider = &collider;
        if (_count == _hits.size()) _reach = std::max(_hits[_count - 1].Distance, 0.0f);
        return &_hits[at];
    }

    int Finish() {
        for (std::size_t i = 0; i < _count && _hits[i].Distance == OverlapKey; ++i) _hits[i].Distance = 0;
        return static_cast<int>(_count);
    }

private:
    std::span<RaycastHit> _hits;
    std::size_t _count = 0;
    float _reach;
};

// An all-zero point means that the sweep started inside; a real one there is moved by nothing that counts.
Vec3 NeverZero(Vec3 point) { return point == Vec3(0) ? Vec3(1e-30f, 0, 0) : point; }

}  // namespace

RigidBody* RaycastHit::Body() const { return Collider ? Collider->AttachedBody() : nullptr; }
Transform* RaycastHit::HitTransform() const { return Collider ? &Collider->HitTransform() : nullptr; }

int PhysicsScene::SweepBox(Vec3 center, Vec3 halfExtents, Vec3 direction, Quat orientation, float maxDistance, LayerMask mask,
                           std::span<RaycastHit> hits, Triggers triggers) {
    if (hits.empty()) return 0;
    direction = Math::Normalize(direction);
    const float way = WayAlong(direction, maxDistance);
    const Vec3 motion = way > 0 ? direction : Vec3(0);
    const Box box = MakeBox(center, orientation, glm::abs(halfExtents));
    const Bounds start = BoundsOf(box);
    const Vec3 end = motion * way;
    NearestHits nearest(hits, way);
    UpToDate().Visit({start.min + glm::min(end, Vec3(0)), start.max + glm::max(end, Vec3(0))}, [&](const ColliderSet::Entry& entry) {
        if (!IsSeen(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        const Sweep result = SweepBoxes(box, motion, nearest.Reach(), entry.box, distance, normal);
        if (result == Sweep::Miss) return;
        RaycastHit* hit = nearest.Insert(result == Sweep::StartsInside ? OverlapKey : distance, *entry.collider);
        if (!hit) return;
        if (result == Sweep::StartsInside) {
            hit->Point = Vec3(0);
            hit->Normal = -direction;
        } else {
            Box there = box;
            there.center += direction * distance;
            hit->Point = NeverZero(ContactPoint(there, entry.box, normal));
            hit->Normal = normal;
        }
    });
    return nearest.Finish();
}

int PhysicsScene::CastRay(Vec3 origin, Vec3 direction, float maxDistance, LayerMask mask, std::span<RaycastHit> hits, Triggers triggers) {
    direction = Math::Normalize(direction);
    const float way = WayAlong(direction, maxDistance);
    if (hits.empty() || way == 0) return 0;
    const Vec3 end = origin + direction * way;
    NearestHits nearest(hits, way);
    UpToDate().Visit({glm::min(origin, end), glm::max(origin, end)}, [&](const ColliderSet::Entry& entry) {
        if (!IsSeen(entry, mask, triggers)) return;
        float distance;
        Vec3 normal;
        if (!Engine::CastRay(origin, direction, nearest.Reach(), entry.box, distance, normal)) return;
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
    UpToDate().Visit({center - radius, center + radius}, [&](const ColliderSet::Entry& entry) {
        if (!IsSeen(entry, mask, triggers)) return;
        const Vec3 gap = ClosestPoint(entry.box, center) - center;
        const float squared = glm::dot(gap, gap);
        if (squared <= radius * radius) found.push_back({squared, entry.number, entry.collider});
    });
    std::sort(found.begin(), found.end());
    const std::size_t count = std::min(found.size(), colliders.size());
    for (std::size_t i = 0; i < count; ++i) colliders[i] = std::get<BoxCollider*>(found[i]);
    return static_cast<int>(count);
}

PhysicsScene& PhysicsOf(Ref<Scene>) {
    static PhysicsScene everywhere;  // without state
    return everywhere;
}

}  // namespace Engine
