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

// Calculates the PointOfFailure of the enemies in a section: the last moment at which the hero's aim hits the enemy, or a prop that would
// kill him. To find this moment, the preprocessor replays the hero's aim backwards in small steps. The section must be in a scene, because
// the aim is cast against the scene's colliders.
class PointOfFailurePreprocessor {
public:
    static constexpr float STEP = 0.0025f;  // seconds between two casts of the aim

    explicit PointOfFailurePreprocessor(const Section::SectionController& section);
    void Execute();
    void ClearAllPointsOfFailure();
    // For debugging. Returns the objects that the aim hits `localTime` seconds after the start of the segment that ends at `waypoint`.
    std::vector<Engine::Ref<Engine::SceneObject>> Debug(AimCastState& output, Engine::PhysicsScene& physicsScene, Level::Waypoint& waypoint,
                                                        float localTime);

private:
    struct LocalAim {  // in the hero's local space
        Engine::Vec3 Origin, Direction;
    };
    Level::LevelSegment BuildSegmentTo(Level::Waypoint& waypoint) const;
    // Returns false if the hero does not aim at this time.
    bool CastAimAt(float localTime, Level::LevelSegment& segment, Engine::PhysicsScene& physicsScene, AimCastState& output);
    void ProcessSegmentTo(Level::Waypoint& waypoint);
    AimBoxParams GetAimBoxParams(const Level::EvaluatedFrame& frame) const;
    LocalAim GetAimRelativeToHero(Engine::Quat aimRotation) const;
    void ProcessRaycastHit(const Engine::RaycastHit& hit, Level::Waypoint& waypoint, float localTime);
    static void ProcessEnemyHit(EnemyCharacterController& enemy, Level::Waypoint& waypoint, float localTime);

    std::vector<Engine::Ref<Level::Waypoint>> _reversedWaypoints;  // from the last waypoint of the section to the first
    Aiming::AimRaycasting& _aimRaycasting;
    Characters::Hero::HeroCharacterController& _heroTemplate;
    Engine::Vec3 _laserPivotPosition;  // in the hero's local space
    Engine::Vec3 _laserStartPosition;  // in the local space of the laser's pivot
    AimCastState _aimCastState{256};
    std::vector<Engine::Ref<EnemyCharacterController>> _targetEnemies;  // buffer for the enemies whom a prop would kill
};

}  // namespace Kelmar::Aiming
