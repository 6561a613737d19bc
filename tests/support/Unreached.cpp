#include "tests/support/Unreached.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using namespace Kelmar;

static std::string WaysTo(const Section::SectionController& section, const EnemyCharacterController& enemy) {
    std::string names;
    for (const auto& waypoint : section.GetAllWaypoints()) {
        const auto& linked = waypoint->AimingSequence().LinkedEnemies();
        const bool isHis = std::ranges::any_of(linked, [&](const auto& each) { return each.Get() == &enemy; });
        if (isHis) names += (names.empty() ? "" : ", ") + waypoint->Name();
    }
    return names.empty() ? ": no waypoint lists him among its linked enemies" : " on the way to " + names;
}

std::string DescribeUnreachedEnemies(const Section::SectionController& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetSceneObject().GetAllInTree(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies)
        if (!enemy->HasPointOfFailure())
            lines += "the aim never reaches " + section.Name() + "/" + enemy->Name() + WaysTo(section, *enemy) + "\n";
    return lines;
}
