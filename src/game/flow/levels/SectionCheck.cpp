#include "game/flow/levels/SectionCheck.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Section {

static void CheckLists(const Definitions::World::LevelSectionProvider& lists, std::vector<std::string>& errors) {
    for (const std::string_view role : lists.IncompleteRoles())
        errors.push_back('"' + std::string(role) + "\" is empty or has a hole; levels that draw from it never come");
    for (const Ref<SectionController>& section : lists.GetAllSections()) {
        if (!section) continue;
        if (Content::Load<SectionController>("Sections/" + section->Name()) != section)
            errors.push_back("'" + section->Name() + "' is sought in Sections/" + section->Name() +
                             "; move its file there, or drop its \"name\"");
        if (!section->StartingWaypoint()) errors.push_back("'" + section->Name() + "' has no \"_StartingWaypoint\"");
    }
}

void CheckSections(const Object& object, std::vector<std::string>& errors) {
    const auto* waypoint = Cast<Level::Waypoint>(&object);
    if (waypoint && waypoint->SpeedMult() <= 0) errors.emplace_back("the hero never arrives here; \"_speedMult\" must be above 0");
    if (Cast<Vendors::VendorDefinition>(&object)) return;  // vendor sections are never found by name
    if (const auto* lists = Cast<Definitions::World::LevelSectionProvider>(&object)) return CheckLists(*lists, errors);
    ForEachValue<Ref<SectionController>>(object, [&](const Ref<SectionController>& section) {
        const auto* provider = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>();
        const auto listed = provider ? provider->GetAllSections() : Definitions::World::LevelSectionProvider::Sections();
        if (section && std::ranges::find(listed, section) == listed.end())
            errors.push_back("'" + section->Name() + "' is not listed in Settings/LevelSections");
    });
}

}  // namespace Kelmar::Section
