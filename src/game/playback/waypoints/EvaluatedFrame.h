#pragma once
#include "engine/core/Math.h"

namespace Kelmar::Level {

struct EvaluatedFrame {  // the hero's pose at one moment of the path
    Engine::Vec3 WorldPosition{0};
    float Speed = 0;                             // 0 while standing, 1 at full speed
    float RunAnimationSpeed = 1;                 // speed of the running animation, relative to its normal speed
    float DirectionSign = 0;                     // -1 if the hero runs towards negative x, otherwise 1; 0 if no pose could be predicted
    Engine::Quat YawRotation{1, 0, 0, 0};        // heading
    Engine::Quat PitchRollRotation{1, 0, 0, 0};  // rotation of the body during somersaults and while running backwards
    float Tuck = 0;                              // 1 while the hero is rolled up for a somersault, 0 while his body is stretched
    Engine::Quat AimRotation{1, 0, 0, 0};        // pitch of the aim
    float AimIntensity = 0;                      // 0 while not aiming, 1 at full aim
    float AimFullRotationsRemaining = 0;         // number of turns by 360° until the aim reaches its end angle
};

}  // namespace Kelmar::Level
