#pragma once

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

// Plays levels: fires whenever the laser lies on somebody who has to go, but not faster than a thumb. Whoever is slow fires so many frames
// after the laser came there, at whatever it lies on by then.
class ShootingBot {
public:
    explicit ShootingBot(int slowness = 0) : _reactionFrames(slowness) {}
    void AfterFrame();  // in the level of the gameplay manager
    void AfterFrame(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int ShotCount() const { return _shotCount; }  // shots at somebody

private:
    static bool ShouldFire(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int _reactionFrames, _framesSinceTap = 0, _framesUntilTap = 0, _shotCount = 0;
};
