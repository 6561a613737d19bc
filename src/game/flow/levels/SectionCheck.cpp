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

static void CheckProvider(const Definitions::World::LevelSectionProvider& provider, std::vector<std::string>& errors) {
    for (const std::string_view field : provider.IncompleteFields())
        errors.push_back('"' + std::string(field) + "\" is empty or contains null, so some levels cannot be built");

    // Each section must be in the file that has its name, and must have a waypoint where the path of the hero begins.
    for (const Ref<SectionController>& section : provider.GetAllSections()) {
        if (!section) continue;
        const std::string path = "Sections/" + section->Name();
        if (Content::Load<SectionController>(path) != section)
            errors.push_back("the section '" + section->Name() + "' must be in the file " + path +
                             "; rename the file or remove the \"name\" in it");
        if (!section->StartingWaypoint()) errors.push_back("'" + section->Name() + "' has no \"_StartingWaypoint\"");
    }
}

static bool IsListed(const Ref<SectionController>& section) {
    const auto* provider = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>();
    if (!provider) return false;
    const auto listedSections = provider->GetAllSections();
    return std::ranges::find(listedSections, section) != listedSections.end();
}

void CheckSections(const Object& object, std::vector<std::string>& errors) {
    using Definitions::World::LevelSectionProvider;

    // Check the speed of the hero on his way to a waypoint.
    const auto* waypoint = Cast<Level::Waypoint>(&object);
    if (waypoint && waypoint->SpeedMult() <= 0) errors.emplace_back("the hero never arrives here; \"_speedMult\" must be above 0");

    if (const auto* provider = Cast<LevelSectionProvider>(&object)) {
        CheckProvider(*provider, errors);
        return;
    }

    // The game finds sections by name in the LevelSectionProvider, so each section that an object refers to must be listed there. Vendor
    // sections need not be listed, because LevelBuilder gets them from the VendorDefinition.
    if (Cast<Vendors::VendorDefinition>(&object)) return;
    ForEachValue<Ref<SectionController>>(object, [&](const Ref<SectionController>& section) {
        if (section && !IsListed(section)) errors.push_back("'" + section->Name() + "' is not listed in Settings/LevelSections");
    });
}

}  // namespace Kelmar::Section
