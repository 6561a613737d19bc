#include "tests/game/playback/Path.h"

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "game/playback/hero/HeroCharacterController.h"
#include "game/playback/waypoints/WaypointAnimatorPreset.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Level;

Path::Path(std::initializer_list<Vec2> positions) {
    for (const Vec2& position : positions) {
        SceneObject& object = SceneObject::Make("W" + std::to_string(Waypoints.size()));
        object.GetTransform().SetPosition(Vec3(position, 0));
        object.GetTransform().SetRotation(Math::FromEuler({0, 90, 0}));
        auto& waypoint = object.Add<Waypoint>();
        if (!Waypoints.empty()) Waypoints.back()->SetNextWaypoint(&waypoint);
        Waypoints.push_back(&waypoint);
    }
}

void SetAim(Waypoint& waypoint, float startAngle, float endAngle, std::vector<Ref<BaseNonPlayerCharacterController>> linkedEnemies) {
    AimingSequence& aiming = waypoint.AimingSequence();
    aiming.SetIsEnabled(true);
    SetField(aiming, "_startAngle", startAngle);
    SetField(aiming, "_endAngle", endAngle);
    SetField(aiming, "linkedEnemies", linkedEnemies);
}

WaypointAnimatorPreset& AddPreset(Waypoint& waypoint, float holdDuration) {
    auto& preset = Content::Make<WaypointAnimatorPreset>();
    if (holdDuration != 0) SetField(preset, "_holdDuration", Orvik::Utils::ToggleableField<float>(holdDuration));
    waypoint.AddAnimatorPreset(&preset);
    return preset;
}

Characters::Hero::HeroCharacterController& AddHero() {
    std::vector<Characters::Hero::HeroCharacterController*> heroes;
    Instantiate(Content::Load<SceneObject>("Characters/Hero"))->GetAllInTree(heroes);
    return *heroes.front();
}
