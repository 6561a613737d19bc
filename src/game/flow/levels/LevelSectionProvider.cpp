#include "game/flow/levels/LevelSectionProvider.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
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
    static constinit Resettable<Orvik::Utils::StandaloneEngineRandom> generator;
    return *generator;
}

LevelSectionProvider::Section LevelSectionProvider::PickRandomSection(const Sections& sections, std::string_view listName) const {
    const Section section = Orvik::Utils::RandomHelper::RandomItem(sections, &LevelGenerationRNG());
    if (!section) throw Error("[LevelSectionProvider] '" + Name() + "' has no section in " + std::string(listName));
    return section;
}

LevelSectionProvider::Sections LevelSectionProvider::GetAllSections() const {
    Sections allSections;
    for (const Sections* sections :
         {&normalSections, &introSections, &checkpointSections, &finalSections, &vendorSections, &bossFightSections, &bonusSections})
        allSections.insert(allSections.end(), sections->begin(), sections->end());
    if (secretLevelVendor) allSections.push_back(secretLevelVendor);
    return allSections;
}
LevelSectionProvider::Section LevelSectionProvider::GetSectionTemplate(std::string_view sectionName) const {
    for (const Section& section : GetAllSections())
        if (section && section->Name() == sectionName) return section;
    return {};
}
std::vector<std::string_view> LevelSectionProvider::IncompleteFields() const {
    std::vector<std::string_view> incompleteFields;
    const auto checkField = [&](std::string_view name, const Sections& sections) {
        const bool containsNull = std::ranges::any_of(sections, [](const Section& section) { return !section; });
        if (sections.empty() || containsNull) incompleteFields.push_back(name);
    };
    checkField("normalSections", normalSections);
    checkField("bossFightSections", bossFightSections);
    checkField("bonusSections", bonusSections);
    checkField("introSections", introSections);
    checkField("checkpointSections", checkpointSections);
    checkField("finalSections", finalSections);
    checkField("secretLevelVendor", {secretLevelVendor});
    return incompleteFields;
}

}  // namespace Kelmar::Definitions::World
