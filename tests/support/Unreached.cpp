#include "tests/support/Unreached.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using namespace Kelmar;

// Names the waypoints that list the enemy. The hero should aim at him on the way to them.
static std::string DescribeWaypointsOf(const EnemyCharacterController& enemy, const Section::SectionController& section) {
    std::string waypointNames;
    for (const auto& waypoint : section.GetAllWaypoints()) {
        const auto& linkedEnemies = waypoint->AimingSequence().LinkedEnemies();
        const bool isLinked = std::ranges::any_of(linkedEnemies, [&](const auto& linked) { return linked.Get() == &enemy; });
        if (!isLinked) continue;
        if (!waypointNames.empty()) waypointNames += ", ";
        waypointNames += waypoint->Name();
    }
    if (waypointNames.empty()) return ": no waypoint lists him among its linked enemies";
    return " on the way to " + waypointNames;
}

std::string DescribeUnreachedEnemies(const Section::SectionController& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetSceneObject().GetAllInTree(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies) {
        if (enemy->HasPointOfFailure()) continue;
        lines += "the aim never reaches " + section.Name() + "/" + enemy->Name() + DescribeWaypointsOf(*enemy, section) + "\n";
    }
    return lines;
}
