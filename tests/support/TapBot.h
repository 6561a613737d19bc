#pragma once
#include <optional>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "tests/support/ShootingBot.h"

namespace Engine {
class RandomGenerator;
class SceneObject;
}  // namespace Engine

// Plays the game by tapping like a player.
class TapBot {
public:
    static void TapAt(Engine::Vec2 position);  // in pixels

    // Returns the center of the object in pixels, or nullopt if the object is not on a canvas or its center is not on the screen.
    static std::optional<Engine::Vec2> ScreenPositionOf(const Engine::SceneObject& target);

    // Taps the center of the object. Returns false if there is no such object or its center is not on the screen.
    static bool Tap(const Engine::SceneObject& target);
    static bool Tap(std::string_view name);

    // Finds an active object by its name, or by the names of an ancestor and the object: "Panel/Button". If several objects match,
    // prefers an object that a tap can reach. Returns null if no object matches.
    static const Engine::SceneObject* Find(std::string_view name);
    static const Engine::SceneObject* FindInTree(const Engine::SceneObject& root, std::string_view name);  // finds only active objects

    // Taps a button that closes the window, such as "No thanks". If the window has no such button, taps its first buy button.
    static void TapToLeaveWindow(const Engine::SceneObject& window);

    // Call this after each frame. The bot fires at enemies, and calls TapToContinue() every one and a half seconds.
    void AfterFrame(double seconds);
    static void TapToContinue();                               // calls TryDismissTopmost(), or starts the level if nothing covers the level
    static void TapRandomly(Engine::RandomGenerator& random);  // taps up to three random buttons or points of the screen

    static bool TryDismissPopupMessage();  // returns whether a message was tapped
    // Taps whatever covers the level, such as a window or a message, to dismiss it. Returns false if nothing covers the level.
    static bool TryDismissTopmost();

private:
    ShootingBot _shootingBot;
    double _nextTapTime = 0;
};
