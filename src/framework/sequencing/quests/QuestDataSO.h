#pragma once
#include <functional>

#include "framework/saving/SaveObject.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::QuestSystem {
class AQuestCategoryDefinition;
}
namespace Orvik::QuestSystem::Data {

// The save file of all quests, current and archived. It is saved at the end of each frame in which a quest has changed.
class QuestDataSO : public Saving::Dirty::AJsonSaveObjectDirty {
public:
    using Category = const AQuestCategoryDefinition&;
    using Filter = std::function<bool(const AQuestInstance&)>;
    static void Describe(Engine::TypeBuilder<QuestDataSO>& type);
    void WriteDefaults() override;
    void OnLoaded() override;

    const QuestList& GetCurrentQuestsForCategory(Category category) const { return Find(_currentQuests, category); }
    const QuestList& GetQuestArchiveForCategory(Category category) const { return Find(_questArchive, category); }
    void AddQuest(QuestPtr aQuest, Category category) { AddQuests({std::move(aQuest)}, category); }
    void AddQuests(const QuestList& quests, Category category);
    // Archives the current quests that pass the filter, or all without a filter, and returns them.
    QuestList ArchiveQuests(Category category, const Filter& filter = {});
    void ArchiveQuest(const QuestPtr& aQuest, Category category);
    void ArchiveQuest(const QuestPtr& quest);  // in every category that has it as a current quest
    void ClearQuest(const QuestPtr& quest);    // removes the quest from the current and the archived ones
    void ClearCurrentQuestsForCategory(Category category) { Clear(_currentQuests, category); }
    void ClearQuestArchiveForCategory(Category category) { Clear(_questArchive, category); }

private:
    using CategoryLists = Engine::OrderedMap<std::string, QuestList>;  // by the SaveID() of the category
    static const QuestList& Find(const CategoryLists& lists, Category category);
    void Add(CategoryLists& lists, const std::string& categoryID, const QuestPtr& quest);
    void Clear(CategoryLists& lists, Category category);
    void RegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.AddListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void UnRegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.RemoveListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void SetDirtyOnEndOfFrame() { SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

    CategoryLists _questArchive, _currentQuests;
};

}  // namespace Orvik::QuestSystem::Data
