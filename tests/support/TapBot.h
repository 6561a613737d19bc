#pragma once
#include <optional>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "tests/support/ShootingBot.h"

namespace Engine {
class RandomGenerator;
class SceneObject;
}  // namespace Engine

// A player's thumb: taps where a player would and gets through whatever comes up, from level to level.
class TapBot {
public:
    static void TapAt(Engine::Vec2 place);                                                   // in pixels
    static std::optional<Engine::Vec2> ScreenPositionOf(const Engine::SceneObject& target);  // its middle; none: it is not on the screen
    static bool Tap(const Engine::SceneObject& target);                                      // false: it is not on the screen
    static bool Tap(std::string_view name);                         // nor if there is no active object of that name
    static const Engine::SceneObject* Find(std::string_view name);  // an active one, if possible within reach; also "Panel/Button"
    static const Engine::SceneObject* FindInTree(const Engine::SceneObject& top, std::string_view name);  // active ones only
    static void TapCloseButton(const Engine::SceneObject& window);  // buys nothing, and takes what is free only where he has to

    void AfterFrame(double seconds);  // after each frame: shoots well, and taps onwards every one and a half seconds
    static void TapToContinue();      // through what lies on the level, or into the next one
    static void TapRandomly(Engine::RandomGenerator& random);  // up to three buttons and places of the screen at once
    static bool TryDismissPopupMessage();                      // an announcement across the screen, if there is one
    static bool TryDismissTopmost();  // consent, an advert, a lesson, news, the window on top or the collection; false: the level lies open

private:
    ShootingBot _shootingBot;
    double _nextTapTime = 0;
};
