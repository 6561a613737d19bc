#pragma once
#include <string_view>
#include <vector>

#include "engine/content/DataAsset.h"
#include "framework/data/Random.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Definitions::World {

// Settings asset: the section templates that levels are built from, grouped by role. Also holds the random generator for everything that
// shapes a level. It must be seeded before a level is generated or built, so that the same seed always results in the same level.
class LevelSectionProvider : public Engine::DataAsset {
public:
    using Section = Engine::Ref<Kelmar::Section::SectionController>;
    using Sections = std::vector<Section>;
    static void Describe(Engine::TypeBuilder<LevelSectionProvider>& type);
    static Orvik::Utils::StandaloneEngineRandom& LevelGenerationRNG();

    // These draw one random number each, and throw an Error if the role has no section.
    Section GetRandomSection() const { return PickRandomSection(normalSections, "normalSections"); }
    Section GetRandomBonusSection() const { return PickRandomSection(bonusSections, "bonusSections"); }
    Section GetRandomIntroSection() const { return PickRandomSection(introSections, "introSections"); }
    Section GetRandomCheckpointSection() const { return PickRandomSection(checkpointSections, "checkpointSections"); }
    Section GetRandomFinalSection() const { return PickRandomSection(finalSections, "finalSections"); }

    const Sections& BossFights() const { return bossFightSections; }
    Section GetSecretLevelVendor() const { return secretLevelVendor; }
    Section GetSectionTemplate(std::string_view sectionName) const;  // of any role; null if no section has this name
    Sections GetAllSections() const;                                 // in the order in which names are looked up
    std::vector<std::string_view> IncompleteRoles() const;           // required roles that are empty or contain a null entry

private:
    Section PickRandomSection(const Sections& sections, std::string_view role) const;

    Sections normalSections, bossFightSections, bonusSections, introSections, checkpointSections, finalSections, vendorSections;
    Section secretLevelVendor;
};

}  // namespace Kelmar::Definitions::World
