#pragma once
#include "engine/core/Math.h"

namespace Kelmar::Level {

struct EvaluatedFrame {  // the hero's pose at one moment of the path
    Engine::Vec3 WorldPosition{0};
    float Speed = 0;                             // 1 at the full speed of the segment, 0 while standing
    float RunAnimationSpeed = 1;                 // speed of the running animation, 1 at the hero's normal speed
    float DirectionSign = 0;                     // 1 towards positive x, -1 towards negative x, 0 if the frame is empty
    Engine::Quat YawRotation{1, 0, 0, 0};        // heading
    Engine::Quat PitchRollRotation{1, 0, 0, 0};  // somersaults, and turning round to run backwards
    float Tuck = 0;                              // 1 while rolled up for a somersault, 0 while stretched
    Engine::Quat AimRotation{1, 0, 0, 0};        // pitch of the aim
    float AimIntensity = 0;                      // 0 while not aiming, 1 at full aim
    float AimFullRotationsRemaining = 0;         // full turns until the aim reaches its end angle
};

}  // namespace Kelmar::Level
