#pragma once
#include <string_view>

#include "engine/core/Callback.h"
#include "game/meta/KelmarScreenController.h"

namespace Kelmar {

namespace ScreenID {
inline constexpr std::string_view Level = "Level";
}

// The screen on which levels are played.
class GameplayScreenController : public KelmarScreenController {
public:
    static void Describe(Engine::TypeBuilder<GameplayScreenController>& type);
    // Calls the callback when the screen becomes active for the first time, or immediately if it has been active before.
    static void DoWhenScreenActive(Engine::Callback<void()> callback);
    Engine::Routine InitializeScreen() override;
    void OnScreenActiveChange(bool active) override;
};

}  // namespace Kelmar
