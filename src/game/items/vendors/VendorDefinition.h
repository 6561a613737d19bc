#pragma once
#include "framework/saving/SavedDefinition.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Vendors {

// A vendor whom the hero can meet at the end of a level. The definition also limits how often the vendor appears. Level numbers start at 1.
class VendorDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<VendorDefinition>& type);

    std::string VendorTypeId() const { return SaveID(); }
    int CooldownLevels() const { return cooldownLevels; }
    int AddToGlobalCooldown() const { return addToGlobalCooldown; }
    bool IgnoresGlobalCooldown() const { return ignoresGlobalCooldown; }
    // Returns the last section of the level, which contains the vendor's stall.
    Engine::Ref<Section::SectionController> GetVendorSection() const { return vendorLevelSection; }

    bool IsReadyByCooldown(int levelNumber) const;
    virtual bool IsAbleToShow() const { return true; }
    bool IsReady(int levelNumber) const { return IsReadyByCooldown(levelNumber) && IsAbleToShow(); }
    void RecordOccurrence(int levelNumber) const;

private:
    int unlockLevel = 4;          // the first level in which this vendor can appear
    int cooldownLevels = 10;      // number of levels after which this vendor can appear again
    int addToGlobalCooldown = 2;  // length of the global cooldown that this vendor starts, in levels
    bool ignoresGlobalCooldown = false;
    Engine::Ref<Section::SectionController> vendorLevelSection;
};

class VendorDefinitionTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<VendorDefinition> {
public:
    static void Describe(Engine::TypeBuilder<VendorDefinitionTranslator>& type);
    bool TrySelectVendor(int levelNumber, VendorDefinition*& vendor) const;  // selects the first vendor in the list who is ready
};

}  // namespace Kelmar::Vendors
