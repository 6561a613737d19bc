#include "game/flow/levels/SectionCheck.h"

#include <algorithm>

#include "engine/content/ContentWalk.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"

using namespace Engine;

namespace Kelmar::Section {

void CheckSections(std::string_view file, const Object& object, std::vector<std::string>& faults) {
    const std::string_view fileName = file.substr(file.rfind('/') + 1);
    const bool isSection = Cast<SectionController>(&object) && file.starts_with("Sections/");
    if (isSection && object.Name() != fileName)
        faults.push_back(std::string(file) + ": the section is called '" + object.Name() +
                         "'; drop its \"name\", and it is called as its file");
    if (Cast<Definitions::World::LevelSectionProvider>(&object) || Cast<Vendors::VendorDefinition>(&object)) return;  // never sought by name
    ForEachValue<Ref<SectionController>>(object, [&](const Ref<SectionController>& section) {
        const auto* provider = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>();
        const auto listed = provider ? provider->GetAllSections() : Definitions::World::LevelSectionProvider::Sections();
        if (section && std::ranges::find(listed, section) == listed.end())
            faults.push_back(std::string(file) + ": '" + section->Name() + "' is not listed in Settings/LevelSections");
    });
}

}  // namespace Kelmar::Section
