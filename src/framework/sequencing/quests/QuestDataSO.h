#pragma once
#include <functional>

#include "framework/saving/SaveObject.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::QuestSystem {
class AQuestCategoryDefinition;
}
namespace Orvik::QuestSystem::Data {

// The save file of all quests, current and archived.
class QuestDataSO : public Saving::Dirty::AJsonSaveObjectDirty {
public:
    using Category = const AQuestCategoryDefinition&;
    using Filter = std::function<bool(const AQuestInstance&)>;
    static void Describe(Engine::TypeBuilder<QuestDataSO>& type);
    void WriteDefaults() override;
    void OnLoaded() override;

    const QuestList& GetCurrentQuestsForCategory(Category category) const { return FindQuests(_currentQuests, category); }
    const QuestList& GetQuestArchiveForCategory(Category category) const { return FindQuests(_questArchive, category); }
    void AddQuest(QuestPtr quest, Category category) { AddQuests({std::move(quest)}, category); }
    void AddQuests(const QuestList& quests, Category category);
    // Archives and returns the current quests for which the filter returns true. If the filter is empty, archives all current quests.
    QuestList ArchiveQuests(Category category, const Filter& filter = {});
    void ArchiveQuest(const QuestPtr& quest, Category category);
    void ArchiveQuest(const QuestPtr& quest);  // archives the quest in each category whose current quests contain it
    void ClearQuest(const QuestPtr& quest);    // removes the quest from the current quests and from the archive
    void ClearCurrentQuestsForCategory(Category category) { ClearCategory(_currentQuests, category); }
    void ClearQuestArchiveForCategory(Category category) { ClearCategory(_questArchive, category); }

private:
    using CategoryLists = Engine::OrderedMap<std::string, QuestList>;  // the keys are the SaveIDs of the categories
    static const QuestList& FindQuests(const CategoryLists& lists, Category category);
    void InitializeLoadedQuests(QuestList& quests);
    void AddQuestTo(CategoryLists& lists, const std::string& categoryID, const QuestPtr& quest);
    void ClearCategory(CategoryLists& lists, Category category);
    void RegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.AddListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void UnRegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.RemoveListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void SetDirtyOnEndOfFrame() { SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

    CategoryLists _questArchive, _currentQuests;
};

}  // namespace Orvik::QuestSystem::Data
