#pragma once

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

// Fires at enemies, drones, and props that would kill an enemy. The bot does not tap, but calls the hero's weapon directly. The shot comes
// `reactionFrames` frames after the bot has decided to fire, even if the laser sight has moved on by then.
class ShootingBot {
public:
    explicit ShootingBot(int reactionFrames = 0) : _reactionFrames(reactionFrames) {}
    void AfterFrame();  // finds the hero of the current level; does nothing if there is none or the game is paused
    void AfterFrame(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int ShotCount() const { return _shotCount; }

private:
    static bool ShouldFire(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int _reactionFrames;
    int _framesSinceShot = 0;
    int _framesUntilShot = 0;  // 0 while no shot is planned
    int _shotCount = 0;
};
