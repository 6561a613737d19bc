#include "tests/game/flow/Sections.h"

#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/core/GlobalData.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/items/vendors/VendorDefinition.h"
#include "game/playback/characters/DeathGraphics.h"
#include "game/playback/waypoints/Waypoint.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar;
using Definitions::World::LevelSectionProvider;
using Level::Waypoint;

void StandingEnemy::Describe(TypeBuilder<StandingEnemy>& type) {
    type.Base<EnemyCharacterController>().Field<&StandingEnemy::_IsBoss>("_IsBoss");
}

static std::vector<Waypoint*> AddPath(Transform& parent, int waypointCount) {
    std::vector<Waypoint*> path;
    for (int i = 0; i < waypointCount; ++i) {
        SceneObject& object = SceneObject::Make("W" + std::to_string(i), &parent);
        object.GetTransform().SetLocalPosition({5 * i, 0, 0});
        path.push_back(&object.Add<Waypoint>());
        if (i == 0) continue;
        SetField(*path[i], "_previousWaypoint", Ref(path[i - 1]));
        SetField(*path[i - 1], "_nextWaypoint", Ref(path[i]));
    }
    return path;
}

static std::vector<Ref<BaseNonPlayerCharacterController>> AddEnemies(Transform& parent, int enemyCount, bool hasBoss) {
    std::vector<Ref<BaseNonPlayerCharacterController>> enemies;
    for (int i = 0; i < enemyCount; ++i) {
        SceneObject& object = SceneObject::Make("E" + std::to_string(i), &parent);
        auto& enemy = object.Add<StandingEnemy>();
        SetField(enemy, "deathGraphics", Ref(&object.Add<DeathGraphics>()));
        SetField(enemy, "_IsBoss", hasBoss && i == 0);
        enemies.push_back(&enemy);
    }
    return enemies;
}

Section::SectionController& AddSection(std::string name, const SectionSetup& setup) {
    RegisterType<StandingEnemy>();
    SceneObject& root = SceneObject::Make(std::move(name));
    auto& section = root.Add<Section::SectionController>();
    const std::vector<Waypoint*> path = AddPath(root.GetTransform(), setup.WaypointCount);
    SetField(section, "_StartingWaypoint", Ref(path[0]));

    const auto enemies = AddEnemies(root.GetTransform(), setup.EnemyCount, setup.HasBoss);
    if (!enemies.empty()) {
        Waypoint& aimingWaypoint = *path[1];
        aimingWaypoint.SetIsAimingSequenceEnabled(true);
        SetField(aimingWaypoint.AimingSequence(), "linkedEnemies", enemies);
    }
    return section;
}

LevelSectionProvider& RegisterTestSections() {
    auto& provider = Content::Make<LevelSectionProvider>();
    const auto setSections = [&](const char* field, std::vector<Ref<Section::SectionController>> sections) {
        SetField(provider, field, sections);
    };
    setSections("normalSections", {&AddSection("N1", {.EnemyCount = 2}), &AddSection("N2")});
    setSections("bossFightSections",
                {&AddSection("B1", {.WaypointCount = 6, .EnemyCount = 2, .HasBoss = true}), &AddSection("B2"), &AddSection("B3")});
    setSections("bonusSections", {&AddSection("Bonus")});
    setSections("introSections", {&AddSection("Intro")});
    setSections("checkpointSections", {&AddSection("Check")});
    setSections("finalSections", {&AddSection("Final")});
    SetField(provider, "secretLevelVendor", Ref(&AddSection("Vendor")));
    Orvik::Data::GlobalData::UnregisterData<LevelSectionProvider>();
    Orvik::Data::GlobalData::RegisterData<LevelSectionProvider>(&provider);
    Orvik::Data::GlobalData::UnregisterData<Vendors::VendorDefinitionTranslator>();  // so that no level ends with a vendor
    return provider;
}
