#include "tools/gallery/Missions.h"

#include "engine/content/Content.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/FeatureDefinition.h"
#include "game/meta/quests/KelmarQuestManager.h"
#include "tools/gallery/Saves.h"

using namespace Engine;
using namespace Orvik::View::Window;
using Orvik::QuestSystem::AQuestCategoryDefinition;
using Progress = Orvik::QuestSystem::Data::PrimitiveQuestSaveData<int>;

// Increases the progress of the quest to `targetProgress`, from 0 to 1. Does nothing if the quest does not count in whole numbers.
static void AdvanceQuest(Orvik::QuestSystem::AQuestInstance& quest, float targetProgress) {
    constexpr int MaxIncrements = 1000;
    auto* saveData = dynamic_cast<Progress*>(&quest.BaseSaveData());
    if (!saveData) return;
    for (int i = 0; i < MaxIncrements && quest.CurrentProgress() < targetProgress; ++i) ++saveData->CurrentValue;
}

// Claims the first quest, brings the third to at least 60 % and completes the others.
static void PrepareDailyQuests() {
    constexpr int ClaimedIndex = 0, UnfinishedIndex = 2;
    int index = 0;
    for (const auto& quest : Content::Load<AQuestCategoryDefinition>("Quests/Daily")->GetCurrentQuests()) {
        AdvanceQuest(*quest, index == UnfinishedIndex ? 0.6f : 1);
        if (index == ClaimedIndex) quest->SetClaimed();
        ++index;
    }
}

void Missions::Describe(TypeBuilder<Missions>& type) { type.Base<Component>().Field<&Missions::_Quests>("_Quests"); }
void Missions::OnStart() { StartRoutine(Open()); }
Routine Missions::Open() {
    co_await LoadSaves();
    Content::Load<Kelmar::Entities::FeatureSystem::AFeatureDefinition>("Features/Quests")->SetUnlocked(true);
    co_await _Quests->LoadingRoutine();

    PrepareDailyQuests();

    co_await Get<WindowManager>()->LoadingRoutine();
    Get<WindowManager>()->OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Quests"));
}
