#include "framework/sequencing/quests/QuestDataSO.h"

#include <algorithm>
#include <iterator>

#include "framework/rewards/model/Reward.h"
#include "framework/sequencing/quests/QuestCategory.h"

using namespace Engine;

namespace Orvik::QuestSystem::Data {

void QuestDataSO::Describe(TypeBuilder<QuestDataSO>& type) {
    type.Base<AJsonSaveObjectDirty>().Json<&QuestDataSO::_questArchive>("archive").Json<&QuestDataSO::_currentQuests>("currQuests");
}
void QuestDataSO::WriteDefaults() {
    _questArchive.Clear();
    _currentQuests.Clear();
}
void QuestDataSO::OnLoaded() {
    AJsonSaveObjectDirty::OnLoaded();
    for (CategoryLists* lists : {&_currentQuests, &_questArchive})
        for (auto& [categoryID, quests] : *lists) InitializeLoadedQuests(quests);
}
void QuestDataSO::InitializeLoadedQuests(QuestList& quests) {
    std::erase(quests, nullptr);  // the save file may contain null
    for (const QuestPtr& quest : quests) {
        // A quest without a reward could never be marked as claimed.
        if (!quest->Reward()) quest->SetReward(std::make_shared<Rewards::EmptyRewardInstance>());
        RegisterQuest(*quest);
    }
}

const QuestList& QuestDataSO::FindQuests(const CategoryLists& lists, Category category) {
    static const QuestList empty;
    const QuestList* quests = lists.Find(category.SaveID());
    return quests ? *quests : empty;
}
void QuestDataSO::AddQuestTo(CategoryLists& lists, const std::string& categoryID, const QuestPtr& quest) {
    lists[categoryID].push_back(quest);
    RegisterQuest(*quest);
    SetDirtyOnEndOfFrame();
}
void QuestDataSO::AddQuests(const QuestList& quests, Category category) {
    for (const QuestPtr& quest : quests) AddQuestTo(_currentQuests, category.SaveID(), quest);
}

QuestList QuestDataSO::ArchiveQuests(Category category, const Filter& filter) {
    QuestList questsToArchive;
    const QuestList& quests = GetCurrentQuestsForCategory(category);
    std::copy_if(quests.rbegin(), quests.rend(), std::back_inserter(questsToArchive),
                 [&](const QuestPtr& quest) { return !filter || filter(*quest); });

    for (const QuestPtr& quest : questsToArchive) ArchiveQuest(quest, category);
    return questsToArchive;
}
void QuestDataSO::ArchiveQuest(const QuestPtr& quest, Category category) {
    QuestList* currentQuests = _currentQuests.Find(category.SaveID());
    if (currentQuests) std::erase(*currentQuests, quest);
    AddQuestTo(_questArchive, category.SaveID(), quest);
}
void QuestDataSO::ArchiveQuest(const QuestPtr& quest) {
    for (auto& [categoryID, quests] : _currentQuests) {
        const bool isRemoved = std::erase(quests, quest) > 0;
        if (isRemoved) AddQuestTo(_questArchive, categoryID, quest);
    }
}
void QuestDataSO::ClearQuest(const QuestPtr& quest) {
    for (CategoryLists* lists : {&_currentQuests, &_questArchive})
        for (auto& [categoryID, quests] : *lists) std::erase(quests, quest);
    UnRegisterQuest(*quest);
    SetDirtyOnEndOfFrame();
}
void QuestDataSO::ClearCategory(CategoryLists& lists, Category category) {
    for (const QuestPtr& quest : FindQuests(lists, category)) UnRegisterQuest(*quest);
    lists.Remove(category.SaveID());
    SetDirtyOnEndOfFrame();
}

}  // namespace Orvik::QuestSystem::Data
