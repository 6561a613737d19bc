#include "game/items/vendors/VendorDefinition.h"

#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/levels/SectionController.h"

using namespace Engine;
using Kelmar::Data::SaveData;

namespace Kelmar::Vendors {

void VendorDefinition::Describe(TypeBuilder<VendorDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&VendorDefinition::unlockLevel>("unlockLevel")
        .Field<&VendorDefinition::cooldownLevels>("cooldownLevels")
        .Field<&VendorDefinition::addToGlobalCooldown>("addToGlobalCooldown")
        .Field<&VendorDefinition::ignoresGlobalCooldown>("ignoresGlobalCooldown")
        .Field<&VendorDefinition::vendorLevelSection>("vendorLevelSection");
}

bool VendorDefinition::IsReadyByCooldown(int levelNumber) const {
    if (levelNumber < unlockLevel) return false;
    const auto& progress = SaveData::WorldProgress();
    const int lastLevel = progress.GetLastVendorOccurrence(SaveID());
    if (levelNumber == lastLevel) return true;  // the vendor has already been chosen for this level

    const bool hasAppearedBefore = lastLevel > 0;
    if (hasAppearedBefore && levelNumber < lastLevel + cooldownLevels) return false;
    return ignoresGlobalCooldown || levelNumber >= progress.GetGlobalVendorCooldownLevel();
}

void VendorDefinition::RecordOccurrence(int levelNumber) const { SaveData::WorldProgress().RecordVendorOccurrence(*this, levelNumber); }

void VendorDefinitionTranslator::Describe(TypeBuilder<VendorDefinitionTranslator>& type) {
    type.Base<ADefinitionsTranslator<VendorDefinition>>();
}
bool VendorDefinitionTranslator::TrySelectVendor(int levelNumber, VendorDefinition*& vendor) const {
    vendor = nullptr;
    for (const Ref<VendorDefinition>& definition : Definitions()) {
        if (!definition || !definition->IsReady(levelNumber)) continue;
        vendor = definition.Get();
        return true;
    }
    return false;
}

}  // namespace Kelmar::Vendors
