#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "game/RegisterGame.h"
#include "game/meta/GameplayScreenController.h"
#include "game/meta/LoadingOverlay.h"
#include "game/meta/comics/ComicCovers.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicPageController.h"
#include "game/meta/comics/ComicRenderingController.h"
#include "game/meta/comics/ComicsScrollView.h"
#include "game/meta/comics/ComicsWindowController.h"
#include "game/meta/kit/ModularWindow.h"
#include "game/meta/kit/ViewExtensions.h"
#include "game/meta/kit/messages/PopupMessage.h"
#include "game/meta/kit/widgets/DragRotator.h"
#include "game/meta/kit/widgets/LayoutElements.h"
#include "game/meta/kit/widgets/PaintedPrize.h"
#include "game/meta/kit/widgets/RadialLayout.h"
#include "game/meta/kit/widgets/ViewWidgets.h"
#include "game/meta/kit/widgets/VisualBehaviours.h"
#include "game/meta/quests/KelmarQuestManager.h"
#include "game/meta/quests/QuestTypes.h"
#include "game/meta/quests/QuestsWindow.h"
#include "game/meta/settings/GraphicsManager.h"
#include "game/meta/settings/SettingRows.h"
#include "game/meta/shop/CurrencyShop.h"
#include "game/meta/tutorials/KelmarTutorials.h"
#include "game/meta/tutorials/ShootingLesson.h"
#include "game/meta/windows/RateWindow.h"

namespace Kelmar {

static void RegisterWidgetTypes() {
    using namespace UI;
    Engine::RegisterType<DragRotator>();
    Engine::RegisterType<EnhancedRadialLayout>();
    Engine::RegisterType<RadialLayoutElement>();
    Engine::RegisterType<RadialLayoutRotator>();
    Engine::RegisterType<KeepUpright>();
    Engine::RegisterType<HeightDrivenLayoutElement>();
    Engine::RegisterType<RichTextLayoutElement>();
    Engine::RegisterType<ScrollerSoftFade>();
    Engine::RegisterType<ToggleStatesBar>();
    Engine::RegisterType<HideUntilLevel>();
    Engine::RegisterType<TapToPlayBand>();
    Engine::RegisterType<PaintedPrize>();
    Engine::RegisterType<OpenLinkOnClick>();
    Engine::RegisterType<ViewLightBehaviour>();
    Engine::RegisterType<DynamicMaterialBehaviour>();
    Engine::RegisterType<ShinyAnimatorBehaviour>();
    Engine::RegisterType<RealTimeShinyAnimator>();
}

static void RegisterSettingTypes() {
    Engine::RegisterType<GraphicsManager>();
    Engine::RegisterType<UI::ToggleSettingButton>();
    Engine::RegisterType<UI::ToggleShadowsButton>();
    Engine::RegisterType<UI::ToggleShadowTrailButton>();
    Engine::RegisterType<UI::ToggleOutlinesButton>();
    Engine::RegisterType<Mobile::ToggleVibrationsButton>();
}

static void RegisterComicTypes() {
    using namespace Comics;
    Engine::RegisterType<ComicDefinition>();
    Engine::RegisterType<ComicDefinitionsTranslator>();
    Engine::RegisterType<ComicUnlockTypeAlwaysUnlocked>();
    Engine::RegisterType<ComicUnlockTypeFeatureUnlocked>();
    Engine::RegisterType<ComicUnlockTypeMainFlowLevelReached>();
    Engine::RegisterType<ComicUnlockTypeMainFlowWorldReached>();
    Engine::RegisterType<ComicUnlockTypeSecretWorldReached>();
    Engine::RegisterType<StoryEventSetTempOutfit>();
    Engine::RegisterType<StoryEventLoseTempOutfit>();
    Engine::RegisterType<ComicPageController>();
    Engine::RegisterType<LinearComicCoverController>();
    Engine::RegisterType<RadialComicCoverController>();
    Engine::RegisterType<ComicRenderingController>();
    Engine::RegisterType<ComicsManager>();
    Engine::RegisterType<ComicPageDisplay>();
    Engine::RegisterType<ComicsScrollView>();
    Engine::RegisterType<ComicPageTickController>();
    Engine::RegisterType<PageSelectButtonController>();
    Engine::RegisterType<ComicsWindowController>();
}

static void RegisterTutorialTypes() {
    using namespace Tutorials;
    Engine::RegisterType<KelmarTutorialStepList>();
    Engine::RegisterType<KelmarTutorialController>();
    Engine::RegisterType<KelmarTutorialsManager>();
    Engine::RegisterType<TutorialsSO>();
    Engine::RegisterType<AimViews>();
    Engine::RegisterType<ShootAction>();
}

void RegisterMetaTypes() {
    Engine::RegisterType<KelmarScreenController>();
    Engine::RegisterType<GameplayScreenController>();
    Engine::RegisterType<LoadingOverlay>();
    Engine::RegisterType<ViewExtensions>();
    Engine::RegisterType<KelmarCurrencyOverlayItem>();
    Engine::RegisterType<KelmarExchangeButton>();
    Engine::RegisterType<KelmarOfferWallButton>();
    RegisterWidgetTypes();
    RegisterSettingTypes();
    RegisterComicTypes();
    RegisterTutorialTypes();
    Engine::RegisterType<UI::PopupMessageController>();
    Engine::RegisterType<BaseKelmarWindowController>();
    Engine::RegisterType<ModularWindowController>();
    Engine::RegisterType<PauseGameWhileWindowOpen>();
    Engine::RegisterType<Windows::Controllers::RateWindowController>();

    using namespace Quests;
    Engine::RegisterType<KelmarQuestManager>();
    Engine::RegisterType<QuestsCompletedCondition>();
    Engine::RegisterType<QuestsWindowController>();
    Engine::RegisterType<KelmarQuestDisplayController>();
    Engine::RegisterType<QuestInstanceFireBullets>();
    Engine::RegisterType<QuestDefinitionFireBullets>();
    Engine::RegisterType<QuestInstanceKillEnemies>();
    Engine::RegisterType<QuestDefinitionKillEnemies>();
    Engine::RegisterType<QuestInstanceExplodeProps>();
    Engine::RegisterType<QuestDefinitionExplodeProps>();
    Engine::Content::AddCheck(&QuestDefinitionExplodeProps::Check);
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
