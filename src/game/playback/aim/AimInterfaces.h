#pragma once

// What the aim asks of the scene objects whose colliders it meets. Their components implement it.
namespace Kelmar::Physics {

class IAimInteractible {  // the aim reacts to it
public:
    virtual ~IAimInteractible() = default;
};

class IAimBlocker : public virtual IAimInteractible {};  // the aim and every shot end here

// Aim and shots ricochet off it. Clearing a flag forbids to leave towards that side, and the faces that point there.
class IBouncesProjectiles : public virtual IAimInteractible {
public:
    virtual bool enabled() const = 0;  // false: it is a plain object
    virtual bool CanBounceToNegativeX() const = 0;
    virtual bool CanBounceToPositiveX() const = 0;
    virtual bool CanBounceToNegativeY() const = 0;
    virtual bool CanBounceToPositiveY() const = 0;
    virtual void Hit() = 0;  // a projectile ricochets; the aim never calls it
};

}  // namespace Kelmar::Physics
