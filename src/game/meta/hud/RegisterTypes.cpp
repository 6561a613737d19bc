#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/meta/analytics/KelmarAnalytics.h"
#include "game/meta/hud/AmmoDisplay.h"
#include "game/meta/hud/BossFight.h"
#include "game/meta/hud/ProgressDisplays.h"
#include "game/meta/hud/WorldOpening.h"
#include "game/meta/kit/messages/Messages.h"
#include "game/meta/windows/LevelEndButtons.h"
#include "game/meta/windows/LevelEndWindows.h"
#include "game/meta/windows/LevelNumber.h"
#include "game/meta/windows/NewOutfit.h"

using namespace Engine;

namespace Kelmar {

void RegisterHudTypes() {
    RegisterType<Analytics::KelmarAnalyticsManager>();
    RegisterType<UI::AmmoDisplayController>();
    RegisterType<UI::BossHealthBar>();
    RegisterType<UI::BossFightUIController>();
    RegisterType<UI::CheckpointProgressDisplay>();
    RegisterType<UI::WorldProgressCell>();
    RegisterType<UI::WorldIconDisplay>();
    RegisterType<UI::WorldProgressDisplay>();
    RegisterType<UI::WorldOpening>();
    RegisterType<UI::AlertMessagePreset>();
    RegisterType<UI::AlertMessageDisplay>();
    RegisterType<UI::HintMessageController>();
    RegisterType<UI::HintMessagesManager>();
    RegisterType<UI::LevelNumberLocalizeDisplay>();
    RegisterType<UI::CurrentLevelNumberLocalizeDisplay>();
    RegisterType<Windows::Controllers::LevelSuccessWindowController>();
    RegisterType<Windows::Controllers::LevelFailWindowController>();
    RegisterType<UI::ButtonProceedToNextLevel>();
    RegisterType<UI::ButtonRestartFromCheckpoint>();
    RegisterType<UI::ButtonSkipLevel>();
    RegisterType<Windows::Controllers::NewOutfitViewController>();
    RegisterType<UI::NewOutfitProgressDisplay>();
    RegisterType<View::Windows::Elements::LevelRewardDisplay>();
    RegisterType<View::Windows::Elements::NumEnemiesKilledDisplay>();
    RegisterType<View::Windows::Elements::BeatenBossDisplay>();
    RegisterType<View::Windows::Elements::DefeatReasonDisplay>();
}

}  // namespace Kelmar
