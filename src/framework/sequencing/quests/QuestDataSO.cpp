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
    for (Lists* lists : {&_currentQuests, &_questArchive})
        for (auto& [id, quests] : *lists) {
            std::erase(quests, nullptr);  // in a foreign file
            for (const QuestPtr& quest : quests) {
                if (!quest->Reward()) quest->SetReward(std::make_shared<Rewards::EmptyRewardInstance>());  // or nobody could ever claim it
                RegisterQuest(*quest);
            }
        }
}

const QuestList& QuestDataSO::Find(const Lists& lists, Category category) {
    static const QuestList none;
    const QuestList* found = lists.Find(category.SaveID());
    return found ? *found : none;
}
void QuestDataSO::Add(Lists& lists, const std::string& categoryID, const QuestPtr& quest) {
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
    for (Lists* lists : {&_currentQuests, &_questArchive})
        for (auto& [id, quests] : *lists) std::erase(quests, quest);
    UnRegisterQuest(*quest);
    SetDirtyOnEndOfFrame();
}
void QuestDataSO::Clear(Lists& lists, Category category) {
    for (const QuestPtr& quest : Find(lists, category)) UnRegisterQuest(*quest);
    lists.Remove(category.SaveID());
    SetDirtyOnEndOfFrame();
}

}  // namespace Orvik::QuestSystem::Data
