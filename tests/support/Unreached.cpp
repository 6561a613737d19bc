#include "tests/support/Unreached.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using namespace Kelmar;

// Returns the names of the waypoints that list the enemy, separated by commas. The hero aims at the enemy on the way to these waypoints.
static std::string NamesOfWaypointsWith(const EnemyCharacterController& enemy, const Section::SectionController& section) {
    std::string waypointNames;
    for (const auto& waypoint : section.GetAllWaypoints()) {
        const auto& linkedEnemies = waypoint->AimingSequence().LinkedEnemies();
        const bool isLinked = std::ranges::any_of(linkedEnemies, [&](const auto& linked) { return linked.Get() == &enemy; });
        if (!isLinked) continue;
        if (!waypointNames.empty()) waypointNames += ", ";
        waypointNames += waypoint->Name();
    }
    return waypointNames;
}

std::string DescribeUnreachedEnemies(const Section::SectionController& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetSceneObject().GetAllInTree(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies) {
        if (enemy->HasPointOfFailure()) continue;
        const std::string waypointNames = NamesOfWaypointsWith(*enemy, section);
        lines += "the aim never reaches " + section.Name() + "/" + enemy->Name();
        lines += waypointNames.empty() ? ": no waypoint lists him among its linked enemies" : " on the way to " + waypointNames;
        lines += "\n";
    }
    return lines;
}
