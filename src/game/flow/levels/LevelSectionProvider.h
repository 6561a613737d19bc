#pragma once
#include <string_view>
#include <vector>

#include "engine/content/DataAsset.h"
#include "framework/data/Random.h"

namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Definitions::World {

// The templates that levels are put together from, by their roles, and the one generator of all choices that shape a level. Whoever
// generates or builds a level seeds it first, so the same number gives the same level. A settings asset.
class LevelSectionProvider : public Engine::DataAsset {
public:
    using Section = Engine::Ref<Kelmar::Section::SectionController>;
    using Sections = std::vector<Section>;
    static void Describe(Engine::TypeBuilder<LevelSectionProvider>& type);
    static Orvik::Utils::StandaloneEngineRandom& LevelGenerationRNG();

    // Each takes one number from the generator; an empty role is an Error.
    Section GetRandomSection() const { return RandomOf(normalSections, "normalSections"); }
    Section GetRandomBonusSection() const { return RandomOf(bonusSections, "bonusSections"); }
    Section GetRandomIntroSection() const { return RandomOf(introSections, "introSections"); }
    Section GetRandomCheckpointSection() const { return RandomOf(checkpointSections, "checkpointSections"); }
    Section GetRandomFinalSection() const { return RandomOf(finalSections, "finalSections"); }

    const Sections& BossFights() const { return bossFightSections; }
    Section GetSecretLevelVendor() const { return secretLevelVendor; }
    Section GetSectionTemplate(std::string_view sectionName) const;  // of any role; none: there is no such one
    Sections GetAllSections() const;                                 // in the order in which names are looked up
    std::vector<std::string_view> IncompleteRoles() const;           // that levels draw from: empty ones and those with a hole

private:
    Section RandomOf(const Sections& sections, std::string_view role) const;

    Sections normalSections, bossFightSections, bonusSections, introSections, checkpointSections, finalSections, vendorSections;
    Section secretLevelVendor;
};

}  // namespace Kelmar::Definitions::World
