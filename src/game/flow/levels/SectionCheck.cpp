#include "game/flow/levels/SectionCheck.h"

#include <algorithm>

#include "engine/content/ContentWalk.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Section {

static void CheckSpeeds(std::string_view file, const SceneObject& section, std::vector<std::string>& faults) {
    std::vector<Level::Waypoint*> waypoints;
    section.GetBelow(waypoints, true);
    for (const Level::Waypoint* waypoint : waypoints)
        if (waypoint->SpeedMult() <= 0)
            faults.push_back(std::string(file) + ": the hero never arrives at '" + waypoint->Name() + "'; \"_speedMult\" must be above 0");
}

void CheckSections(std::string_view file, const Object& object, std::vector<std::string>& faults) {
    const std::string_view fileName = file.substr(file.rfind('/') + 1);
    const bool isSection = Cast<SectionController>(&object) && file.starts_with("Sections/");
    if (isSection && object.Name() != fileName)
        faults.push_back(std::string(file) + ": the section is called '" + object.Name() +
                         "'; drop its \"name\", and it is called as its file");
    if (isSection) CheckSpeeds(file, Cast<SectionController>(&object)->GetSceneObject(), faults);
    if (Cast<Vendors::VendorDefinition>(&object)) return;  // never sought by name
    if (const auto* lists = Cast<Definitions::World::LevelSectionProvider>(&object)) {
        for (const std::string_view role : lists->IncompleteRoles())
            faults.push_back(std::string(file) + ": \"" + std::string(role) +
                             "\" is empty or has a hole; levels that draw from it never come");
        return;
    }
    ForEachValue<Ref<SectionController>>(object, [&](const Ref<SectionController>& section) {
        const auto* provider = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>();
        const auto listed = provider ? provider->GetAllSections() : Definitions::World::LevelSectionProvider::Sections();
        if (section && std::ranges::find(listed, section) == listed.end())
            faults.push_back(std::string(file) + ": '" + section->Name() + "' is not listed in Settings/LevelSections");
    });
}

}  // namespace Kelmar::Section
