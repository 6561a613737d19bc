#pragma once
#include "engine/core/Math.h"

namespace Kelmar::Level {

struct EvaluatedFrame {  // the hero at one moment of his path
    Engine::Vec3 WorldPosition{0};
    float Speed = 0;                             // 1: his full one on this stretch
    float Pace = 1;                              // of his steps; 1: as fast as he runs at all
    float DirectionSign = 0;                     // along the world's x: 1 or -1; 0: he rests, or the path does not reach that far
    Engine::Quat YawRotation{1, 0, 0, 0};        // heading
    Engine::Quat PitchRollRotation{1, 0, 0, 0};  // somersaults and flips
    float Tuck = 0;                              // 1: rolled up for his somersaults; 0: stretched, as he leaves and lands
    Engine::Quat AimRotation{1, 0, 0, 0};        // pitch of the aim
    float AimIntensity = 0;                      // 0 to 1
    float AimFullRotationsRemaining = 0;         // of the sweep
};

}  // namespace Kelmar::Level
