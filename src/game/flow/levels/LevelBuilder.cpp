#include "game/flow/levels/LevelBuilder.h"

#include "engine/core/Error.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "framework/core/GlobalData.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/waypoints/Waypoint.h"
#include "game/playback/waypoints/WaypointChain.h"

using namespace Engine;
using Kelmar::Definitions::World::LevelSectionProvider;
using Kelmar::Section::SectionController;
using Orvik::Data::GlobalData;

namespace Kelmar::Level {
namespace {

LevelSectionProvider& Provider() {
    if (auto* provider = GlobalData::Get<LevelSectionProvider>()) return *provider;
    throw Error("[LevelBuilder] no LevelSectionProvider is registered in GlobalData");
}

}  // namespace

LevelBuilder::LevelBuilder(Identifier levelIdentifier, LevelRecord levelRecord, Ref<Scene> targetScene)
    : _levelSectionProvider(Provider()),
      _levelIdentifier(std::move(levelIdentifier)),
      _levelInstanceSO(std::move(levelRecord)),
      _targetScene(targetScene) {}
LevelBuilder::~LevelBuilder() = default;

std::shared_ptr<RuntimeLevelInstance> LevelBuilder::Build() {
    const SceneObject* levelContainer = Scenes::FindObject("Level");
    if (!levelContainer) throw Error("[LevelBuilder] the scene has no object 'Level' for " + _levelIdentifier->ToText());
    SceneObject& levelObject = SceneObject::Make(_levelIdentifier->ToText(), &levelContainer->GetTransform());
    _levelParent = &levelObject.GetTransform();

    // If a section cannot be built, destroy the sections that already exist.
    try {
        BuildSections();
    } catch (...) {
        DestroyNow(Ref(&_levelParent->GetSceneObject()));
        throw;
    }

    return std::make_shared<RuntimeLevelInstance>(_levelIdentifier, _levelInstanceSO, _levelParent, std::move(_spawnedObjects),
                                                  _startingWaypoint, std::move(_waypointChains));
}

void LevelBuilder::BuildSections() {
    // The level index is the random seed, so a restarted level gets the same intro, checkpoints and enemies. The same random generator
    // chooses the sections and the looks of their enemies, so the order counts: spawn each section before choosing the next one.
    LevelSectionProvider::LevelGenerationRNG().InitState(_levelIdentifier->GetFlowLevelIndex());
    _startingWaypoint = SpawnSection(_levelSectionProvider.GetRandomIntroSection()).StartingWaypoint();

    // The first chain of waypoints begins after the intro. Each checkpoint and the final section begin another chain.
    _waypointChains.emplace_back();
    AddRecordedSections();
    if (_levelInstanceSO->Type->CanHaveFinalSection()) {
        _waypointChains.emplace_back();
        AddSection(ChooseFinalSection());
    }
}
void LevelBuilder::AddRecordedSections() {
    const auto& records = _levelInstanceSO->Sections;
    for (std::size_t i = 0; i < records.size(); ++i) {
        const auto& record = records[i];
        const SectionTemplate section = _levelSectionProvider.GetSectionTemplate(record.SectionName);
        if (!section) throw Error("[LevelBuilder] the section '" + record.SectionName + "' is not listed in Settings/LevelSections");
        AddSection(section);

        // Add a checkpoint between two sections, unless the first one disallows it. The checkpoint begins a new chain of waypoints, because
        // the hero restarts at the beginning of a chain.
        const bool isLastSection = i + 1 == records.size();
        const bool needsCheckpoint = !isLastSection && !record.DisallowCheckpointAfter;
        if (needsCheckpoint) {
            _waypointChains.emplace_back();
            AddSection(_levelSectionProvider.GetRandomCheckpointSection());
        }
    }
}
void LevelBuilder::AddSection(const SectionTemplate& sectionTemplate) {
    SectionController& section = SpawnSection(sectionTemplate);
    const auto waypoints = section.GetAllWaypoints();
    WaypointChain& chain = _waypointChains.back();
    chain.Waypoints.insert(chain.Waypoints.end(), waypoints.begin(), waypoints.end());
    chain.Sections.push_back(&section);
}
SectionController& LevelBuilder::SpawnSection(const SectionTemplate& sectionTemplate) {
    // Create the section at the end of the previous section.
    const Quat noRotation(1, 0, 0, 0);
    SectionController& section = *Instantiate(sectionTemplate, _nextSectionTransformRootPos, noRotation);
    _spawnedObjects.push_back(&section.GetSceneObject());
    Scenes::Move(section.GetSceneObject(), _targetScene);
    section.GetTransform().SetParent(_levelParent);

    ConnectToPath(section);

    // The next section begins where this section ends.
    _lastWaypoint = section.GetLastWaypoint();
    const Vec3 sectionEnd = _lastWaypoint->GetTransform().Position();
    _nextSectionTransformRootPos = {sectionEnd.x, sectionEnd.y, 0};
    return section;
}
void LevelBuilder::ConnectToPath(const SectionController& section) {
    if (!_lastWaypoint) return;
    _lastWaypoint->SetNextWaypoint(section.StartingWaypoint());
    section.StartingWaypoint()->SetPreviousWaypoint(_lastWaypoint);
}

// Chooses a vendor whose cooldown has ended. Returns null if there is none, or if the chosen vendor has no section.
static Vendors::VendorDefinition* ChooseVendor(int levelNumber) {
    const auto* vendors = GlobalData::Get<Vendors::VendorDefinitionTranslator>();
    Vendors::VendorDefinition* vendor = nullptr;
    const bool isVendorReady = vendors && vendors->TrySelectVendor(levelNumber, vendor);
    return isVendorReady && vendor->GetVendorSection() ? vendor : nullptr;
}
LevelBuilder::SectionTemplate LevelBuilder::ChooseFinalSection() {
    // Some types of levels always end at the same vendor.
    SectionTemplate forcedVendorSection;
    if (_levelInstanceSO->Type->TryGetForcedVendor(_levelSectionProvider, forcedVendorSection)) return forcedVendorSection;

    // Other levels end at any vendor or, if no vendor is available, at an ordinary final section.
    const int levelNumber = _levelIdentifier->GetFlowLevelNumber();
    Vendors::VendorDefinition* vendor = ChooseVendor(levelNumber);
    if (!vendor) return _levelSectionProvider.GetRandomFinalSection();
    vendor->RecordOccurrence(levelNumber);  // starts the cooldown of the vendor
    return vendor->GetVendorSection();
}

}  // namespace Kelmar::Level
