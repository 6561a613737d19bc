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

LevelBuilder::LevelBuilder(Identifier levelIdentifier, LevelRecord levelInstanceSO, Ref<Scene> targetScene)
    : _levelSectionProvider(Provider()),
      _levelIdentifier(std::move(levelIdentifier)),
      _levelInstanceSO(std::move(levelInstanceSO)),
      _targetScene(targetScene) {}
LevelBuilder::~LevelBuilder() = default;

std::shared_ptr<RuntimeLevelInstance> LevelBuilder::Build() {
    const SceneObject* levelContainer = Scenes::FindObject("Level");
    if (!levelContainer) throw Error("[LevelBuilder] the scene has no object 'Level' for " + _levelIdentifier->ToText());
    _levelParent = &SceneObject::Make(_levelIdentifier->ToText(), &levelContainer->GetTransform()).GetTransform();
    try {
        BuildSections();
    } catch (...) {
        DestroyNow(Ref(&_levelParent->GetSceneObject()));
        throw;
    }
    return std::make_shared<RuntimeLevelInstance>(_levelIdentifier, _levelInstanceSO, _levelParent, std::move(_spawnedObjects),
                                                  _startingWaypoint, std::move(_chains));
}

// Each section must be spawned before the next one is chosen: spawned enemies choose their skins with the same random generator, so another
// order would result in another level.
void LevelBuilder::BuildSections() {
    LevelSectionProvider::LevelGenerationRNG().InitState(_levelIdentifier->GetFlowLevelIndex());
    _startingWaypoint = SpawnSection(_levelSectionProvider.GetRandomIntroSection()).StartingWaypoint();

    const auto& sections = _levelInstanceSO->Sections;
    _chains.emplace_back();
    for (std::size_t i = 0; i < sections.size(); ++i) {
        const auto section = _levelSectionProvider.GetSectionTemplate(sections[i].SectionName);
        if (!section) throw Error("[LevelBuilder] the section '" + sections[i].SectionName + "' is not listed in Settings/LevelSections");
        AddSection(section);
        if (i + 1 == sections.size() || sections[i].DisallowCheckpointAfter) continue;
        _chains.emplace_back();
        AddSection(_levelSectionProvider.GetRandomCheckpointSection());
    }
    if (!_levelInstanceSO->Type->CanHaveFinalSection()) return;
    _chains.emplace_back();
    AddSection(ChooseFinalSection());
}
void LevelBuilder::AddSection(const SectionTemplate& sectionTemplate) {
    SectionController& section = SpawnSection(sectionTemplate);
    const auto waypoints = section.GetAllWaypoints();
    WaypointChain& chain = _chains.back();
    chain.Waypoints.insert(chain.Waypoints.end(), waypoints.begin(), waypoints.end());
    chain.Sections.push_back(&section);
}
SectionController& LevelBuilder::SpawnSection(const SectionTemplate& sectionTemplate) {
    SectionController& section = *Instantiate(sectionTemplate, _nextSectionTransformRootPos, Quat(1, 0, 0, 0));
    _spawnedObjects.push_back(&section.GetSceneObject());
    Scenes::Move(section.GetSceneObject(), _targetScene);
    section.GetTransform().SetParent(_levelParent);
    if (_lastWaypoint) {
        _lastWaypoint->SetNextWaypoint(section.StartingWaypoint());
        section.StartingWaypoint()->SetPreviousWaypoint(_lastWaypoint);
    }
    _lastWaypoint = section.GetLastWaypoint();
    const Vec3 end = _lastWaypoint->GetTransform().Position();
    _nextSectionTransformRootPos = {end.x, end.y, 0};
    return section;
}

LevelBuilder::SectionTemplate LevelBuilder::ChooseFinalSection() const {
    SectionTemplate end;
    if (_levelInstanceSO->Type->TryGetForcedVendor(_levelSectionProvider, end)) return end;
    const int levelNumber = _levelIdentifier->GetFlowLevelNumber();
    const auto* vendors = GlobalData::Get<Vendors::VendorDefinitionTranslator>();
    Vendors::VendorDefinition* vendor = nullptr;
    if (!vendors || !vendors->TrySelectVendor(levelNumber, vendor) || !vendor->GetVendorSection())
        return _levelSectionProvider.GetRandomFinalSection();
    vendor->RecordOccurrence(levelNumber);
    return vendor->GetVendorSection();
}

}  // namespace Kelmar::Level
