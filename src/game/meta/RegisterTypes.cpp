#include "engine/core/Type.h"
#include "game/RegisterGame.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/ViewExtensions.h"
#include "game/meta/messages/PopupMessage.h"
#include "game/meta/quests/QuestTypes.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/meta/settings/SettingRows.h"
#include "game/meta/windows/ModularWindow.h"
#include "game/meta/windows/RateWindow.h"

namespace Kelmar {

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
}

}  // namespace Kelmar
