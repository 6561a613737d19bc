#include "game/items/vendors/VendorDefinition.h"

#include <algorithm>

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
    if (levelNumber == lastLevel) return true;  // a level that is built again keeps its vendor
    const int readyFrom = lastLevel > 0 ? lastLevel + cooldownLevels : 0;
    return levelNumber >= (ignoresGlobalCooldown ? readyFrom : std::max(readyFrom, progress.GetGlobalVendorCooldownLevel()));
}

void VendorDefinition::RecordOccurrence(int levelNumber) const { SaveData::WorldProgress().RecordVendorOccurrence(*this, levelNumber); }

void VendorDefinitionTranslator::Describe(TypeBuilder<VendorDefinitionTranslator>& type) {
    type.Base<ADefinitionsTranslator<VendorDefinition>>();
}
bool VendorDefinitionTranslator::TrySelectVendor(int levelNumber, VendorDefinition*& vendor) const {
    const auto found = std::find_if(Definitions().begin(), Definitions().end(), [levelNumber](const Ref<VendorDefinition>& definition) {
        return definition && definition->IsReady(levelNumber);
    });
    vendor = found == Definitions().end() ? nullptr : found->Get();
    return vendor != nullptr;
}

}  // namespace Kelmar::Vendors
