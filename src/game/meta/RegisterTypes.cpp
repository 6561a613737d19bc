#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/ViewExtensions.h"
#include "game/meta/messages/PopupMessage.h"
#include "game/meta/quests/QuestTypes.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/meta/settings/SettingRows.h"
#include "game/meta/widgets/DragRotator.h"
#include "game/meta/widgets/LayoutElements.h"
#include "game/meta/widgets/RadialLayout.h"
#include "game/meta/widgets/ViewWidgets.h"
#include "game/meta/windows/ModularWindow.h"
#include "game/meta/windows/RateWindow.h"
#include "game/meta/analytics/KelmarAnalytics.h"
#include "game/meta/hud/AmmoDisplay.h"
#include "game/meta/hud/BossFight.h"
#include "game/meta/hud/Messages.h"
#include "game/meta/hud/ProgressDisplays.h"
#include "game/meta/quests/QuestTypes.h"
#include "game/meta/windows/LevelEndWindows.h"
#include "game/meta/windows/LevelNumber.h"
#include "game/meta/windows/ModularWindow.h"
#include "game/meta/windows/NewOutfit.h"

namespace Kelmar {

static void RegisterWidgetTypes() {
    using namespace UI;
    Engine::RegisterType<DragRotator>();
    Engine::RegisterType<EnhancedRadialLayout>();
    Engine::RegisterType<RadialLayoutElement>();
    Engine::RegisterType<RadialLayoutRotator>();
    Engine::RegisterType<HeightDrivenLayoutElement>();
    Engine::RegisterType<RichTextLayoutElement>();
    Engine::RegisterType<ScrollerSoftFade>();
    Engine::RegisterType<ToggleStatesBar>();
    Engine::RegisterType<HideUntilLevel>();
    Engine::RegisterType<OpenLinkOnClick>();
    Engine::RegisterType<ViewLightBehaviour>();
}

static void RegisterSettingTypes() {
    Engine::RegisterType<GraphicsManager>();
    Engine::RegisterType<UI::ToggleShadowsButton>();
    Engine::RegisterType<UI::ToggleShadowTrailButton>();
    Engine::RegisterType<UI::ToggleOutlinesButton>();
    Engine::RegisterType<Mobile::ToggleVibrationsButton>();
}

void RegisterMetaTypes() {
    Engine::RegisterType<KelmarScreenController>();
    Engine::RegisterType<GameplayScreenController>();
    Engine::RegisterType<ViewExtensions>();
    RegisterWidgetTypes();
    RegisterSettingTypes();
    Engine::RegisterType<UI::PopupMessageController>();
    Engine::RegisterType<BaseKelmarWindowController>();
    Engine::RegisterType<ModularWindowController>();
    Engine::RegisterType<PauseGameWhileWindowOpen>();
    Engine::RegisterType<Windows::Controllers::RateWindowController>();

    using namespace Quests;
    Engine::RegisterType<QuestInstanceFireBullets>();
    Engine::RegisterType<QuestDefinitionFireBullets>();
    Engine::RegisterType<QuestInstanceKillEnemies>();
    Engine::RegisterType<QuestDefinitionKillEnemies>();
    Engine::RegisterType<QuestInstanceExplodeProps>();
    Engine::RegisterType<QuestDefinitionExplodeProps>();
    Engine::RegisterType<QuestInstanceScoreHeadshots>();
    Engine::RegisterType<QuestDefinitionScoreHeadshots>();
    Engine::RegisterType<QuestInstanceRescueHostages>();
    Engine::RegisterType<QuestDefinitionRescueHostages>();
    Engine::RegisterType<QuestInstanceCompleteLevels>();
    Engine::RegisterType<QuestDefinitionCompleteLevels>();
    Engine::RegisterType<QuestInstanceClaimLuckyDraw>();
    Engine::RegisterType<QuestDefinitionClaimLuckyDraw>();
    Engine::RegisterType<QuestInstanceEarnCash>();
    Engine::RegisterType<QuestDefinitionEarnCash>();
    Engine::RegisterType<QuestInstanceCompleteQuests>();
    Engine::RegisterType<QuestDefinitionCompleteQuests>();
    Engine::RegisterType<QuestInstanceSecretMission>();
    Engine::RegisterType<QuestDefinitionSecretMission>();
    Engine::RegisterType<Analytics::KelmarAnalyticsManager>();
    Engine::RegisterType<UI::AmmoDisplayController>();
    Engine::RegisterType<UI::BossHealthBar>();
    Engine::RegisterType<UI::BossFightUIController>();
    Engine::RegisterType<UI::CheckpointProgressDisplay>();
    Engine::RegisterType<UI::WorldProgressCell>();
    Engine::RegisterType<UI::WorldIconDisplay>();
    Engine::RegisterType<UI::WorldProgressDisplay>();
    Engine::RegisterType<UI::AlertMessagePreset>();
    Engine::RegisterType<UI::AlertMessageDisplay>();
    Engine::RegisterType<UI::HintMessageController>();
    Engine::RegisterType<UI::HintMessagesManager>();
    Engine::RegisterType<BaseKelmarWindowController>();
    Engine::RegisterType<ModularWindowController>();
    Engine::RegisterType<PauseGameWhileWindowOpen>();
    Engine::RegisterType<UI::LevelNumberLocalizeDisplay>();
    Engine::RegisterType<UI::CurrentLevelNumberLocalizeDisplay>();
    Engine::RegisterType<Windows::Controllers::LevelSuccessWindowController>();
    Engine::RegisterType<Windows::Controllers::LevelFailWindowController>();
    Engine::RegisterType<Windows::Controllers::NewOutfitViewController>();
    Engine::RegisterType<UI::NewOutfitProgressDisplay>();
    Engine::RegisterType<View::Windows::Elements::LevelRewardDisplay>();
    Engine::RegisterType<View::Windows::Elements::NumEnemiesKilledDisplay>();
}

}  // namespace Kelmar
