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

Section::SectionController& AddSection(std::string name, int waypoints, int enemies, bool hasBoss) {
    RegisterType<StandingEnemy>();
    SceneObject& root = SceneObject::Make(std::move(name));
    auto& section = root.Add<Section::SectionController>();
    std::vector<Waypoint*> path;
    for (int i = 0; i < waypoints; ++i) {
        SceneObject& place = SceneObject::Make("W" + std::to_string(i), &root.GetTransform());
        place.GetTransform().SetLocalPosition({5 * i, 0, 0});
        path.push_back(&place.Add<Waypoint>());
        if (i == 0) continue;
        SetField(*path[i], "_previousWaypoint", Ref(path[i - 1]));
        SetField(*path[i - 1], "_nextWaypoint", Ref(path[i]));
    }
    SetField(section, "_StartingWaypoint", Ref(path[0]));

    std::vector<Ref<BaseNonPlayerCharacterController>> linked;
    for (int i = 0; i < enemies; ++i) {
        SceneObject& body = SceneObject::Make("E" + std::to_string(i), &root.GetTransform());
        auto& enemy = body.Add<StandingEnemy>();
        SetField(enemy, "deathGraphics", Ref(&body.Add<DeathGraphics>()));
        SetField(enemy, "_IsBoss", hasBoss && i == 0);
        linked.push_back(&enemy);
    }
    if (enemies > 0) {
        path[1]->SetIsAimingSequenceEnabled(true);
        SetField(path[1]->AimingSequence(), "linkedEnemies", linked);
    }
    return section;
}

LevelSectionProvider& AddProvider() {
    auto& provider = Content::Make<LevelSectionProvider>();
    const auto set = [&](const char* role, std::vector<Ref<Section::SectionController>> sections) { SetField(provider, role, sections); };
    set("normalSections", {&AddSection("N1", 3, 2), &AddSection("N2")});
    set("bossFightSections", {&AddSection("B1", 6, 2, true), &AddSection("B2"), &AddSection("B3")});
    set("bonusSections", {&AddSection("Bonus")});
    set("introSections", {&AddSection("Intro")});
    set("checkpointSections", {&AddSection("Check")});
    set("finalSections", {&AddSection("Final")});
    SetField(provider, "secretLevelVendor", Ref(&AddSection("Vendor")));
    Orvik::Data::GlobalData::UnregisterData<LevelSectionProvider>();
    Orvik::Data::GlobalData::RegisterData<LevelSectionProvider>(&provider);
    Orvik::Data::GlobalData::UnregisterData<Vendors::VendorDefinitionTranslator>();  // levels end at the finish
    return provider;
}
