#pragma once

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}

// Plays levels: fires whenever the laser lies on somebody who has to go, but not faster than a thumb.
class Marksman {
public:
    void AfterFrame();  // in the level of the gameplay manager
    void AfterFrame(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int Hits() const { return _hits; }  // shots at somebody

private:
    static bool IsWise(const Kelmar::Characters::Hero::HeroCharacterController& hero);
    int _framesSinceTap = 0, _hits = 0;
};
