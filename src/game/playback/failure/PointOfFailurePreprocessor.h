#pragma once
#include <vector>

#include "game/playback/aim/AimCastState.h"

namespace Engine {
class SceneObject;
}
namespace Kelmar {
class EnemyCharacterController;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Level {
struct EvaluatedFrame;
class LevelSegment;
class Waypoint;
}  // namespace Kelmar::Level
namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Aiming {
class AimRaycasting;

// Finds each enemy's point of failure: replays the hero's aim through a section that stands in a scene, backwards in small steps, and
// keeps the last moment at which it reaches the enemy, or a prop that would kill him. Done when a section is authored, never in play.
class PointOfFailurePreprocessor {
public:
    static constexpr float STEP = 0.0025f;  // seconds

    explicit PointOfFailurePreprocessor(const Section::SectionController& section);
    void Execute();
    void ClearAllPointsOfFailure();
    // Whom the aim reaches on the way to a waypoint, so many seconds after that begins; for whoever wonders about a point.
    std::vector<Engine::Ref<Engine::SceneObject>> Debug(AimCastState& output, Engine::PhysicsScene& physicsScene, Level::Waypoint& waypoint,
                                                        float localTime);

private:
    Level::LevelSegment SegmentTo(Level::Waypoint& waypoint) const;
    bool CastAt(float localTime, Level::LevelSegment& segment, Engine::PhysicsScene& physicsScene, AimCastState& output);  // false: no aim
    void Process(Level::Waypoint& waypoint);
    AimBoxParams GetAimBoxParams(const Level::EvaluatedFrame& frame) const;
    void ProcessRaycastHit(const Engine::RaycastHit& hit, Level::Waypoint& waypoint, float localTime);
    static void Expose(EnemyCharacterController& enemy, Level::Waypoint& waypoint, float localTime);

    std::vector<Engine::Ref<Level::Waypoint>> _reverseWaypoints;
    Aiming::AimRaycasting& _aimRaycasting;
    Characters::Hero::HeroCharacterController& _heroTemplate;
    Engine::Vec3 _laserRotationPivot, _laserStartPointOffset;
    AimCastState _aimCastState{256};
    std::vector<Engine::Ref<EnemyCharacterController>> _enemies;  // of the prop at hand
};

}  // namespace Kelmar::Aiming
