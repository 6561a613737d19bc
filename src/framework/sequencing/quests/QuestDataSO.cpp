#include "framework/sequencing/quests/QuestDataSO.h"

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
        for (auto& [id, quests] : *lists) {
            std::erase(quests, nullptr);  // a manipulated save file may contain null
            for (const QuestPtr& quest : quests) {
                // A quest without a reward could never be claimed.
                if (!quest->Reward()) quest->SetReward(std::make_shared<Rewards::EmptyRewardInstance>());
                RegisterQuest(*quest);
            }
        }
}

const QuestList& QuestDataSO::Find(const CategoryLists& lists, Category category) {
    static const QuestList empty;
    const QuestList* found = lists.Find(category.SaveID());
    return found ? *found : empty;
}
void QuestDataSO::Add(CategoryLists& lists, const std::string& categoryID, const QuestPtr& quest) {
    lists[categoryID].push_back(quest);
    RegisterQuest(*quest);
    SetDirtyOnEndOfFrame();
}
void QuestDataSO::AddQuests(const QuestList& quests, Category category) {
    for (const QuestPtr& quest : quests) Add(_currentQuests, category.SaveID(), quest);
}

QuestList QuestDataSO::ArchiveQuests(Category category, const Filter& filter) {
    QuestList moved;
    if (QuestList* current = _currentQuests.Find(category.SaveID()))
        for (std::size_t i = current->size(); i-- > 0;) {
            const QuestPtr quest = (*current)[i];
            if (filter && !filter(*quest)) continue;
            current->erase(current->begin() + static_cast<std::ptrdiff_t>(i));
            Add(_questArchive, category.SaveID(), quest);
            moved.push_back(quest);
        }
    return moved;
}
void QuestDataSO::ArchiveQuest(const QuestPtr& aQuest, Category category) {
    if (QuestList* current = _currentQuests.Find(category.SaveID())) std::erase(*current, aQuest);
    Add(_questArchive, category.SaveID(), aQuest);
}
void QuestDataSO::ArchiveQuest(const QuestPtr& quest) {
    for (auto& [id, quests] : _currentQuests)
        if (std::erase(quests, quest) > 0) Add(_questArchive, id, quest);
}
void QuestDataSO::ClearQuest(const QuestPtr& quest) {
    for (CategoryLists* lists : {&_currentQuests, &_questArchive})
        for (auto& [id, quests] : *lists) std::erase(quests, quest);
    UnRegisterQuest(*quest);
    SetDirtyOnEndOfFrame();
}
void QuestDataSO::Clear(CategoryLists& lists, Category category) {
    for (const QuestPtr& quest : Find(lists, category)) UnRegisterQuest(*quest);
    lists.Remove(category.SaveID());
    SetDirtyOnEndOfFrame();
}

}  // namespace Orvik::QuestSystem::Data
