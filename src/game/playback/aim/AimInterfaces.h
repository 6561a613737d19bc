#pragma once

// Interfaces of components that affect the aim. The component must be on the same object as the collider.
namespace Kelmar::Physics {

class IAimInteractible {  // base class of everything that stops or deflects the aim
public:
    virtual ~IAimInteractible() = default;
};

class IAimBlocker : public virtual IAimInteractible {};  // stops the aim

// The aim and projectiles bounce off this surface. If CanBounceToNegativeX() returns false, nothing bounces towards negative x or off a
// face that points towards negative x. The other three functions do the same for their directions.
class IBouncesProjectiles : public virtual IAimInteractible {
public:
    virtual bool enabled() const = 0;  // if false, nothing bounces off the surface
    virtual bool CanBounceToNegativeX() const = 0;
    virtual bool CanBounceToPositiveX() const = 0;
    virtual bool CanBounceToNegativeY() const = 0;
    virtual bool CanBounceToPositiveY() const = 0;
    virtual void Hit() = 0;  // called when a projectile bounces off
};

}  // namespace Kelmar::Physics
