#include "game/flow/levels/LevelSectionProvider.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "framework/data/RandomHelper.h"
#include "game/flow/levels/SectionController.h"

using namespace Engine;

namespace Kelmar::Definitions::World {

void LevelSectionProvider::Describe(TypeBuilder<LevelSectionProvider>& type) {
    type.Base<DataAsset>()
        .Field<&LevelSectionProvider::normalSections>("normalSections")
        .Field<&LevelSectionProvider::bossFightSections>("bossFightSections")
        .Field<&LevelSectionProvider::bonusSections>("bonusSections")
        .Field<&LevelSectionProvider::introSections>("introSections")
        .Field<&LevelSectionProvider::checkpointSections>("checkpointSections")
        .Field<&LevelSectionProvider::finalSections>("finalSections")
        .Field<&LevelSectionProvider::vendorSections>("vendorSections")
        .Field<&LevelSectionProvider::secretLevelVendor>("secretLevelVendor");
}
Orvik::Utils::StandaloneEngineRandom& LevelSectionProvider::LevelGenerationRNG() {
    static constinit ProcessState<Orvik::Utils::StandaloneEngineRandom> generator;
    return *generator;
}

LevelSectionProvider::Section LevelSectionProvider::PickRandomSection(const Sections& sections, std::string_view role) const {
    const Section section = Orvik::Utils::RandomHelper::RandomItem(sections, &LevelGenerationRNG());
    if (!section) throw Error("[LevelSectionProvider] '" + Name() + "' has no section in " + std::string(role));
    return section;
}

LevelSectionProvider::Sections LevelSectionProvider::GetAllSections() const {
    Sections all;
    for (const Sections* role :
         {&normalSections, &introSections, &checkpointSections, &finalSections, &vendorSections, &bossFightSections, &bonusSections})
        all.insert(all.end(), role->begin(), role->end());
    if (secretLevelVendor) all.push_back(secretLevelVendor);
    return all;
}
LevelSectionProvider::Section LevelSectionProvider::GetSectionTemplate(std::string_view sectionName) const {
    const Sections all = GetAllSections();
    const auto found =
        std::find_if(all.begin(), all.end(), [&](const Section& section) { return section && section->Name() == sectionName; });
    return found == all.end() ? Section() : *found;
}
std::vector<std::string_view> LevelSectionProvider::IncompleteRoles() const {
    std::vector<std::string_view> roles;
    const auto check = [&](std::string_view role, const Sections& sections) {
        if (sections.empty() || !std::ranges::all_of(sections, &Section::operator bool)) roles.push_back(role);
    };
    check("normalSections", normalSections);
    check("bossFightSections", bossFightSections);
    check("bonusSections", bonusSections);
    check("introSections", introSections);
    check("checkpointSections", checkpointSections);
    check("finalSections", finalSections);
    check("secretLevelVendor", {secretLevelVendor});
    return roles;
}

}  // namespace Kelmar::Definitions::World
