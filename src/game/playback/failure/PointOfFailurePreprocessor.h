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

// Calculates the points of failure of all enemies of a section, which must be in a scene. Replays the hero's aim backwards in small steps,
// until it hits the enemy or a prop that would kill him. scripts/points uses this class; the game does not.
class PointOfFailurePreprocessor {
public:
    static constexpr float STEP = 0.0025f;  // seconds

    explicit PointOfFailurePreprocessor(const Section::SectionController& section);
    void Execute();
    void ClearAllPointsOfFailure();
    // For debugging. Returns the objects that the aim hits at a local time of the segment that ends at the waypoint.
    std::vector<Engine::Ref<Engine::SceneObject>> Debug(AimCastState& output, Engine::PhysicsScene& physicsScene, Level::Waypoint& waypoint,
                                                        float localTime);

private:
    Level::LevelSegment BuildSegmentTo(Level::Waypoint& waypoint) const;
    // Returns false if the hero does not aim at this time.
    bool CastAimAt(float localTime, Level::LevelSegment& segment, Engine::PhysicsScene& physicsScene, AimCastState& output);
    void ProcessSegmentTo(Level::Waypoint& waypoint);
    AimBoxParams GetAimBoxParams(const Level::EvaluatedFrame& frame) const;
    void ProcessRaycastHit(const Engine::RaycastHit& hit, Level::Waypoint& waypoint, float localTime);
    static void ProcessEnemyHit(EnemyCharacterController& enemy, Level::Waypoint& waypoint, float localTime);

    std::vector<Engine::Ref<Level::Waypoint>> _reverseWaypoints;
    Aiming::AimRaycasting& _aimRaycasting;
    Characters::Hero::HeroCharacterController& _heroTemplate;
    Engine::Vec3 _laserRotationPivot, _laserStartPointOffset;
    AimCastState _aimCastState{256};
    std::vector<Engine::Ref<EnemyCharacterController>> _targetEnemies;  // buffer for the enemies that a hit prop would kill
};

}  // namespace Kelmar::Aiming
