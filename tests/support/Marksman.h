#pragma once

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

// Plays levels: fires whenever the laser lies on somebody who has to go, but not faster than a thumb. Whoever is slow fires so many frames
// after the laser came there, at whatever it lies on by then.
class Marksman {
public:
    explicit Marksman(int slowness = 0) : _slowness(slowness) {}
    void AfterFrame();  // in the level of the gameplay manager
    void AfterFrame(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int Hits() const { return _hits; }  // shots at somebody

private:
    static bool IsWise(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int _slowness, _framesSinceTap = 0, _framesToTap = 0, _hits = 0;
};
