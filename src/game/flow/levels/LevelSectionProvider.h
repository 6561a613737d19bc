#pragma once
#include <string_view>
#include <vector>

#include "engine/content/DataAsset.h"
#include "framework/data/Random.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Definitions::World {

// Settings asset: the section templates that levels are built from, with a list for each role in a level. The level index is the seed of
// LevelGenerationRNG(), so a rebuilt level has the same random choices.
class LevelSectionProvider : public Engine::DataAsset {
public:
    using Section = Engine::Ref<Kelmar::Section::SectionController>;
    using Sections = std::vector<Section>;
    static void Describe(Engine::TypeBuilder<LevelSectionProvider>& type);
    static Orvik::Utils::StandaloneEngineRandom& LevelGenerationRNG();

    // These functions pick a random section. They throw an Error if the list is empty or the picked entry is null.
    Section GetRandomSection() const { return PickRandomSection(normalSections, "normalSections"); }
    Section GetRandomBonusSection() const { return PickRandomSection(bonusSections, "bonusSections"); }
    Section GetRandomIntroSection() const { return PickRandomSection(introSections, "introSections"); }
    Section GetRandomCheckpointSection() const { return PickRandomSection(checkpointSections, "checkpointSections"); }
    Section GetRandomFinalSection() const { return PickRandomSection(finalSections, "finalSections"); }

    const Sections& BossFights() const { return bossFightSections; }
    Section GetSecretLevelVendor() const { return secretLevelVendor; }
    Section GetSectionTemplate(std::string_view sectionName) const;  // searches GetAllSections(); null if no section has this name
    Sections GetAllSections() const;                         // the sections of all fields; may contain null, and a section more than once
    std::vector<std::string_view> IncompleteFields() const;  // names of the required fields that are empty or contain null

private:
    Section PickRandomSection(const Sections& sections, std::string_view listName) const;

    Sections normalSections, bossFightSections, bonusSections, introSections, checkpointSections, finalSections, vendorSections;
    Section secretLevelVendor;
};

}  // namespace Kelmar::Definitions::World
