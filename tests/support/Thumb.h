#pragma once
#include <optional>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "tests/support/Marksman.h"

namespace Engine {
class Generator;
class SceneObject;
}  // namespace Engine

// A player's thumb: taps where a player would and gets through whatever comes up, from level to level.
class Thumb {
public:
    static void TapAt(Engine::Vec2 place);                                          // in pixels
    static std::optional<Engine::Vec2> PlaceOf(const Engine::SceneObject& target);  // its middle; none: it is not on the screen
    static bool Tap(const Engine::SceneObject& target);                             // false: it is not on the screen
    static bool Tap(std::string_view name);                                         // nor if there is no active object of that name
    static const Engine::SceneObject* Find(std::string_view name);  // an active one, if possible within reach; also "Panel/Button"
    static const Engine::SceneObject* FindBelow(const Engine::SceneObject& top, std::string_view name);  // active ones only
    static void Leave(const Engine::SceneObject& window);  // buys nothing, and takes what is free only where he has to

    void PlayOn(double seconds);                       // after each frame: shoots well, and taps onwards every one and a half seconds
    static void TapOnwards();                          // through what lies on the level, or into the next one
    static void TapWildly(Engine::Generator& random);  // up to three buttons and places of the screen at once
    static bool TapNews();                             // an announcement across the screen, if there is one
    static bool TapAway();  // consent, an advert, a lesson, news, the window on top or the collection; false: the level lies open

private:
    Marksman _marksman;
    double _tapsNext = 0;
};
