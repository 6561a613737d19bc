#include "game/flow/FeatureDefinition.h"

#include "engine/render/Sprite.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar::Entities::FeatureSystem {

void FeatureData::Describe(TypeBuilder<FeatureData>& type) {
    type.Json<&FeatureData::_Unlocked>("_Unlocked")
        .Json<&FeatureData::_IsNew>("_IsNew")
        .Json<&FeatureData::_IsNotificationActive>("_IsNotificationActive");
}

void AFeatureDefinition::Describe(TypeBuilder<AFeatureDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&AFeatureDefinition::_IsEnabled>("_IsEnabled")
        .Field<&AFeatureDefinition::_NameLocalized>("_NameLocalized")
        .Field<&AFeatureDefinition::_Icon>("_Icon");
}

bool AFeatureDefinition::ReadFlag(bool FeatureData::*flag) const {
    return SaveData::IsLoaded() && _IsEnabled && SaveData::AppData().GetFeatureData(*this).*flag;
}
bool AFeatureDefinition::ChangeFlag(bool FeatureData::*flag, bool value) {
    FeatureData data = SaveData::AppData().GetFeatureData(*this);
    if (data.*flag == value) return false;
    data.*flag = value;
    SaveData::AppData().SetFeatureData(*this, data);
    return true;
}

void AFeatureDefinition::SetUnlocked(bool unlocked) {
    if (!ChangeFlag(&FeatureData::_Unlocked, unlocked)) return;
    ChangeFlag(&FeatureData::_IsNew, unlocked);
    SignalUnlockedStateChanged.Dispatch(unlocked);
}
void AFeatureDefinition::SetIsNotificationActive(bool active) {
    if (ChangeFlag(&FeatureData::_IsNotificationActive, active)) _signalNotificationStateChanged.Dispatch();
}
void AFeatureDefinition::Initialize() { SetUnlocked(CheckCurrentState()); }

}  // namespace Kelmar::Entities::FeatureSystem
