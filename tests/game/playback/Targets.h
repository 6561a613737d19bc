#pragma once
#include <string>

#include "engine/core/MathTypes.h"

namespace Engine {
class BoxCollider;
struct RaycastHit;
}  // namespace Engine
namespace Kelmar::Aiming {
class AimCastState;
}

// A box 6 units deep for the aim to meet, alone on its scene object.
Engine::BoxCollider& AddTarget(std::string name, Engine::Vec2 center, Engine::Vec2 size, const char* layer);
Engine::BoxCollider& AddWall(std::string name, Engine::Vec2 center, Engine::Vec2 size);   // stops aim and shots
Engine::BoxCollider& AddPlate(std::string name, Engine::Vec2 center, Engine::Vec2 size);  // bounces them

std::string NamesOf(const Kelmar::Aiming::AimCastState& cast);  // of what was hit, in order: "Plate Enemy"
