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

void Missions::Describe(TypeBuilder<Missions>& type) { type.Base<Component>().Field<&Missions::_Quests>("_Quests"); }
void Missions::OnStart() { StartRoutine(Open()); }
Routine Missions::Open() {
    co_await LoadSaves();
    Content::Load<Kelmar::Entities::FeatureSystem::AFeatureDefinition>("Features/Quests")->SetUnlocked(true);
    co_await _Quests->LoadingRoutine();

    // The first quest is claimed, the third has reached 60 %, and the others are complete.
    int index = 0;
    for (const auto& quest : Content::Load<AQuestCategoryDefinition>("Quests/Daily")->GetCurrentQuests()) {
        const float targetProgress = index == 2 ? 0.6f : 1;
        auto* progress = dynamic_cast<Progress*>(&quest->BaseSaveData());
        for (int step = 0; progress && step < 1000 && quest->CurrentProgress() < targetProgress; ++step) ++progress->CurrentValue;
        if (index == 0) quest->SetClaimed();
        ++index;
    }

    co_await Get<WindowManager>()->LoadingRoutine();
    Get<WindowManager>()->OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Quests"));
}
