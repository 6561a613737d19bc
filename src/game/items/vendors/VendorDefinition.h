#pragma once
#include "framework/saving/SavedDefinition.h"

namespace Kelmar::Vendors {

// A trader whom the hero may meet at the end of a level, and how often. Levels are counted from 1.
class VendorDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<VendorDefinition>& type);

    std::string VendorTypeId() const { return SaveID(); }
    int CooldownLevels() const { return cooldownLevels; }
    int AddToGlobalCooldown() const { return addToGlobalCooldown; }
    bool IgnoresGlobalCooldown() const { return ignoresGlobalCooldown; }

    bool IsReadyByCooldown(int levelNumber) const;
    virtual bool IsAbleToShow() const { return true; }
    bool IsReady(int levelNumber) const { return IsReadyByCooldown(levelNumber) && IsAbleToShow(); }
    void RecordOccurrence(int levelNumber) const;

private:
    int unlockLevel = 4, cooldownLevels = 10;
    int addToGlobalCooldown = 2;  // levels for which the others stay away
    bool ignoresGlobalCooldown = false;
};

}  // namespace Kelmar::Vendors
