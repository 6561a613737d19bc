#pragma once
#include "framework/saving/SavedDefinition.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Vendors {

// A trader whom the hero may meet at the end of a level, and how often. Levels are counted from 1.
class VendorDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<VendorDefinition>& type);

    std::string VendorTypeId() const { return SaveID(); }
    int CooldownLevels() const { return cooldownLevels; }
    int AddToGlobalCooldown() const { return addToGlobalCooldown; }
    bool IgnoresGlobalCooldown() const { return ignoresGlobalCooldown; }
    Engine::Ref<Section::SectionController> GetVendorSection() const { return vendorLevelSection; }  // the end of a level, with his stall

    bool IsReadyByCooldown(int levelNumber) const;
    virtual bool IsAbleToShow() const { return true; }
    bool IsReady(int levelNumber) const { return IsReadyByCooldown(levelNumber) && IsAbleToShow(); }
    void RecordOccurrence(int levelNumber) const;

private:
    int unlockLevel = 4, cooldownLevels = 10;
    int addToGlobalCooldown = 2;  // number of levels without another vendor after this one
    bool ignoresGlobalCooldown = false;
    Engine::Ref<Section::SectionController> vendorLevelSection;
};

class VendorDefinitionTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<VendorDefinition> {
public:
    static void Describe(Engine::TypeBuilder<VendorDefinitionTranslator>& type);
    bool TrySelectVendor(int levelNumber, VendorDefinition*& vendor) const;  // the first in the list who is ready
};

}  // namespace Kelmar::Vendors
