#pragma once

// Implemented by components beside a collider that affect the aim.
namespace Kelmar::Physics {

class IAimInteractible {  // base of everything that stops or deflects the aim
public:
    virtual ~IAimInteractible() = default;
};

class IAimBlocker : public virtual IAimInteractible {};  // stops the aim and all shots

// The aim and shots bounce off this surface. If CanBounceToNegativeX() returns false, nothing bounces off in the direction of negative x,
// nor off a face that points there; likewise for the other three directions.
class IBouncesProjectiles : public virtual IAimInteractible {
public:
    virtual bool enabled() const = 0;  // while false, the aim and shots pass through
    virtual bool CanBounceToNegativeX() const = 0;
    virtual bool CanBounceToPositiveX() const = 0;
    virtual bool CanBounceToNegativeY() const = 0;
    virtual bool CanBounceToPositiveY() const = 0;
    virtual void Hit() = 0;  // called when a projectile bounces off, but not when the aim does
};

}  // namespace Kelmar::Physics
