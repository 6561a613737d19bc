#pragma once
#include <memory>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"

namespace Engine {
class Scene;
class SceneObject;
class Transform;
}  // namespace Engine
namespace Kelmar::Definitions::World {
class LevelSectionProvider;
}
namespace Kelmar::Definitions::World::SaveDataTypes {
class LevelInstanceSO;
}
namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}
namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::Level {
class RuntimeLevelInstance;
class Waypoint;
class WaypointChain;

// Builds a level as a child of the scene object "Level". A level consists of an intro, the sections of its LevelRecord, and a final
// section, which may contain a vendor. Checkpoints are added between the sections unless a section disallows them. Boss fights have no
// final section. Use a new builder for each level:
//
//     const auto level = LevelBuilder(identifier, record, scene).Build();
class LevelBuilder {
public:
    using Identifier = std::shared_ptr<const Identification::ILevelIdentifier>;
    using LevelRecord = std::shared_ptr<Definitions::World::SaveDataTypes::LevelInstanceSO>;

    LevelBuilder(Identifier levelIdentifier, LevelRecord levelRecord, Engine::Ref<Engine::Scene> targetScene);
    ~LevelBuilder();
    std::shared_ptr<RuntimeLevelInstance> Build();  // destroys the unfinished level if an exception is thrown

private:
    using SectionTemplate = Engine::Ref<Section::SectionController>;
    void BuildSections();
    void AddRecordedSections();
    void AddSection(const SectionTemplate& sectionTemplate);  // spawns the section and appends it to the last chain
    Section::SectionController& SpawnSection(const SectionTemplate& sectionTemplate);
    void ConnectToPath(const Section::SectionController& section);
    SectionTemplate ChooseFinalSection();

    Definitions::World::LevelSectionProvider& _levelSectionProvider;
    const Identifier _levelIdentifier;
    const LevelRecord _levelInstanceSO;
    const Engine::Ref<Engine::Scene> _targetScene;
    Engine::Ref<Engine::Transform> _levelParent;

    Engine::Vec3 _nextSectionTransformRootPos{0};
    Engine::Ref<Waypoint> _startingWaypoint, _lastWaypoint;
    std::vector<Engine::Ref<Engine::SceneObject>> _spawnedObjects;
    std::vector<WaypointChain> _waypointChains;
};

}  // namespace Kelmar::Level
