#pragma once
#include "framework/core/SafeSignals.h"
#include "framework/core/ServiceBases.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/quests/QuestDataSO.h"

namespace Orvik::QuestSystem {
namespace View {
class AQuestDisplayController;
}

// The service for quests, which are small tasks for the player. It contains the categories of quests (QuestCategory.h) and the save file,
// and forwards signals of the quests (QuestInstance.h).
//
//     AGame::Service<QuestManager>()->QuestRewardClaimedSignal.AddListener({this, &Trophy::OnClaimed});
class QuestManager : public Core::ALoadableServiceManager<QuestManager> {
public:
    using Storage = Saving::Dirty::JsonDataStorageDirty<Data::QuestDataSO>;
    static void Describe(Engine::TypeBuilder<QuestManager>& type);

    Engine::Ref<View::AQuestDisplayController> DefaultQuestDisplay() const { return _DefaultQuestDisplay; }
    bool HasAnyClaimableRewards() const;
    bool HasAnyNewQuests() const;
    QuestList GetCurrentQuests() const;
    Storage& QuestsDS();  // loads the save file when it is called for the first time
    Data::QuestDataSO& QuestDataSO() { return QuestsDS().Data(); }
    void ResetAllCategories();
    void ClearCurrentQuests();
    void ClearQuestArchive();

    Core::Utils::SignalWithEOF StateUpdatedSignal;
    Engine::Signal<AQuestInstance&> QuestCompletedSignal, QuestRewardClaimedSignal;

protected:
    Engine::Routine ServiceLoadingRoutine() override;
    virtual void FinalizeLoading() { InitializeCategories(); }
    void InitializeCategories();

private:
    void OnStateUpdated() { StateUpdatedSignal.Dispatch(); }
    void OnQuestCompleted(AQuestInstance& quest) { QuestCompletedSignal.Dispatch(quest); }
    void OnQuestRewardClaimed(AQuestInstance& quest) { QuestRewardClaimedSignal.Dispatch(quest); }

    Engine::Ref<View::AQuestDisplayController> _DefaultQuestDisplay;
    std::vector<Engine::Ref<AQuestCategoryDefinition>> _QuestCategories;
    std::unique_ptr<Storage> _questsDS;
};

}  // namespace Orvik::QuestSystem
