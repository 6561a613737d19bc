#include "game/flow/levels/SectionCheck.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/core/Text.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;

namespace Kelmar::Section {

// A section must be in the file that has its name, and must have a waypoint where the path of the hero begins.
static void CheckSection(const Ref<SectionController>& section, std::vector<std::string>& errors) {
    const std::string name = section->Name();
    const std::string path = "Sections/" + name;
    const bool isInRightFile = Content::Load<SectionController>(path) == section;
    if (!isInRightFile)
        errors.push_back(
            Text::Format("the section '{0}' must be in the file {1}; rename the file or remove the \"name\" in it", {name, path}));
    if (!section->StartingWaypoint()) errors.push_back("'" + name + "' has no \"_StartingWaypoint\"");
}
static void CheckProvider(const Definitions::World::LevelSectionProvider& provider, std::vector<std::string>& errors) {
    for (const std::string_view field : provider.IncompleteFields())
        errors.push_back('"' + std::string(field) + "\" is empty or contains null, so some levels cannot be built");
    for (const Ref<SectionController>& section : provider.GetAllSections())
        if (section) CheckSection(section, errors);
}

static bool IsListed(const Ref<SectionController>& section) {
    const auto* provider = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>();
    if (!provider) return false;
    const auto listedSections = provider->GetAllSections();
    return std::ranges::find(listedSections, section) != listedSections.end();
}

static void CheckWaypoint(const Level::Waypoint& waypoint, std::vector<std::string>& errors) {
    if (waypoint.SpeedMult() <= 0) errors.emplace_back("the hero never arrives here; \"_speedMult\" must be above 0");
}

// Reports references to sections that are not listed in the LevelSectionProvider, because levels find their sections there by name.
static void CheckReferencesToSections(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<Ref<SectionController>>(object, [&](const Ref<SectionController>& section) {
        if (section && !IsListed(section)) errors.push_back("'" + section->Name() + "' is not listed in Settings/LevelSections");
    });
}

void CheckSections(const Object& object, std::vector<std::string>& errors) {
    if (const auto* waypoint = Cast<Level::Waypoint>(&object)) CheckWaypoint(*waypoint, errors);

    const auto* provider = Cast<Definitions::World::LevelSectionProvider>(&object);
    const bool isVendor = Cast<Vendors::VendorDefinition>(&object) != nullptr;  // the sections of vendors need not be listed
    if (provider)
        CheckProvider(*provider, errors);
    else if (!isVendor)
        CheckReferencesToSections(object, errors);
}

}  // namespace Kelmar::Section
