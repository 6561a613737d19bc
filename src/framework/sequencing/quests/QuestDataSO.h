#pragma once
#include <functional>

#include "framework/saving/SaveObject.h"
#include "framework/sequencing/quests/QuestInstance.h"

namespace Orvik::QuestSystem {
class AQuestCategoryDefinition;
}
namespace Orvik::QuestSystem::Data {

// All quests, current and past, by the save ids of their categories. Each change of a quest in here is saved at the end of the frame.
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
    QuestList ArchiveQuests(Category category, const Filter& filter = {});  // the last one first; no filter: all
    void ArchiveQuest(const QuestPtr& aQuest, Category category);
    void ArchiveQuest(const QuestPtr& quest);  // wherever it is a current one
    void ClearQuest(const QuestPtr& quest);    // from everywhere
    void ClearCurrentQuestsForCategory(Category category) { Clear(_currentQuests, category); }
    void ClearQuestArchiveForCategory(Category category) { Clear(_questArchive, category); }

private:
    using Lists = Engine::OrderedMap<std::string, QuestList>;
    static const QuestList& Find(const Lists& lists, Category category);
    void Add(Lists& lists, const std::string& categoryID, const QuestPtr& quest);
    void Clear(Lists& lists, Category category);
    void RegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.AddListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void UnRegisterQuest(AQuestInstance& quest) { quest.SetDirtySignal.RemoveListener({this, &QuestDataSO::SetDirtyOnEndOfFrame}); }
    void SetDirtyOnEndOfFrame() { SetDirty(Saving::Dirty::DirtyFlag::OnEndOfFrame); }

    Lists _questArchive, _currentQuests;
};

}  // namespace Orvik::QuestSystem::Data
