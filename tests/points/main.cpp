// Finds the point of failure of each enemy in the sections and writes it into their files; the game only reads them. To be run when a
// section, the hero's way of running or the aim has changed.
#include <cstdio>
#include <string>

#include "engine/content/Content.h"
#include "engine/core/Text.h"
#include "engine/platform/Files.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/GlobalData.h"
#include "framework/core/game/KelmarGame.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"
#include "game/playback/characters/EnemyCharacterController.h"
#include "game/playback/failure/PointOfFailurePreprocessor.h"
#include "game/playback/waypoints/Waypoint.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;

namespace {

std::string PointsOf(const SceneObject& section) {  // one line for each enemy
    std::vector<EnemyCharacterController*> enemies;
    section.GetBelow(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies) {
        const Aiming::PointOfFailure* point = enemy->PointOfFailure();
        if (!point || enemy->IsBoss()) continue;  // a boss is met again and again
        lines += (lines.empty() ? "\n" : ",\n") + ("    \"" + enemy->Name()) +
                 ":EnemyCharacterController\": { \"_PointOfFailure\": { \"_Waypoint\": \"#" + point->Waypoint()->Name() +
                 "\", \"_LocalTime\": " + Text::Number(point->LocalTime(), "0.###") + " } }";
    }
    return lines;
}

void Write(const std::string& file, const std::string& points) {
    std::string text = Files::ReadText(file).value();
    const std::string change = ",\n  \"change\": {";
    text.erase(std::min(text.find(change), text.rfind(" }")));
    Files::WriteText(file, text + (points.empty() ? " }\n" : change + points + " } }\n"));
}

}  // namespace

int main() {
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.Frame();
    for (const auto& section : Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections()) {
        auto& placed = *Instantiate(section);
        Aiming::PointOfFailurePreprocessor(placed).Execute();
        const std::string points = PointsOf(placed.GetSceneObject());
        Write(Content::FindFile("Sections/" + section->Name()), points);
        std::printf("%s%s\n", section->Name().c_str(), points.c_str());
        DestroyNow(Ref(&placed.GetSceneObject()));
    }
}
