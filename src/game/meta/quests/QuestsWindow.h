#pragma once
#include "framework/sequencing/quests/QuestDisplay.h"
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Button;
}
namespace Orvik::QuestSystem {
class AQuestCategoryDefinition;
}

namespace Kelmar::Quests {

// Lists the secret mission, then the daily quests.
class QuestsWindowController : public BaseKelmarWindowController {
public:
    static void Describe(Engine::TypeBuilder<QuestsWindowController>& type);
    void PrepareToOpenWindow(const Engine::Value& context) override;

private:
    using Category = Engine::Ref<Orvik::QuestSystem::AQuestCategoryDefinition>;
    void RefreshQuests();
    void InitializeCategory(const Category& category);

    Category _SecretMissionCategory, _DailyQuestsCategory;
    Engine::Ref<Engine::Transform> _QuestsRoot;
};

// Shows one quest, with a button that claims its reward.
class KelmarQuestDisplayController : public Orvik::QuestSystem::View::AQuestDisplayController {
public:
    static void Describe(Engine::TypeBuilder<KelmarQuestDisplayController>& type);
    void Initialize(const Orvik::QuestSystem::QuestPtr& questInstance) override;

private:
    void OnClaimClicked();
    void ClaimReward();

    Engine::Ref<Engine::Button> _ClaimRewardButton;
};

}  // namespace Kelmar::Quests
