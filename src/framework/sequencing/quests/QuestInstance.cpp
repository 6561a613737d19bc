#include "framework/sequencing/quests/QuestInstance.h"

#include "engine/core/TryOrLog.h"
#include "framework/rewards/model/Reward.h"
#include "framework/sequencing/quests/QuestDefinition.h"

using namespace Engine;

namespace Orvik::QuestSystem {

void AQuestInstance::Describe(TypeBuilder<AQuestInstance>& type) {
    type.Json<&AQuestInstance::_Definition>("def")
        .Json<&AQuestInstance::_Reward>("rew")
        .Json<&AQuestInstance::_IsNew>("new")
        .Json<&AQuestInstance::_TimeReceived>("tReceive")
        .Json<&AQuestInstance::_TimeCompleted>("tComplete");
}
AQuestInstance::AQuestInstance(Ref<AQuestDefinition> definition, RewardPtr reward) : _Definition(definition), _Reward(std::move(reward)) {}

bool AQuestInstance::IsClaimed() const { return _Reward && _Reward->IsClaimed(); }
void AQuestInstance::SetIsNew(bool isNew) {
    _IsNew = isNew;
    SetDirty();
}
void AQuestInstance::SetTimeReceived(DateTime time) {
    _TimeReceived = time;
    SetDirty();
}
void AQuestInstance::SetTimeCompleted(std::optional<DateTime> time) {
    _TimeCompleted = time;
    SetDirty();
}

LocalizeParams AQuestInstance::GetLocalizeParams() const {
    LocalizeParams params;
    PopulateLocalizeParams(params);
    if (_Definition) _Definition->PopulateLocalizeParams(params);
    return params;
}

void AQuestInstance::InvokeStateUpdated() {
    StateUpdatedSignal.Dispatch();
    if (!IsClaimable()) return;
    CompletedSignal.Dispatch();
    SetIsNew(true);
    UnRegisterListeners();
}
void AQuestInstance::SetClaimed() {
    if (_Reward && !_Reward->IsClaimed()) _Reward->SetIsClaimed(true);
    const auto notifyListeners = [this] {
        RewardClaimedSignal.Dispatch();
        InvokeStateUpdated();
    };
    TryOrLog(notifyListeners, _Definition);  // the claim has to be saved even if a listener throws
    SetIsNew(false);                         // also calls SetDirty(), so that the claim is saved
}

}  // namespace Orvik::QuestSystem
