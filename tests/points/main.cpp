// Finds the point of failure of each enemy in the sections and writes it into their files; the game only reads them. To be run when a
// section, the hero's way of running or the aim has changed.
#include <cstdio>
#include <optional>
#include <sstream>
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
#include "tests/support/Unreached.h"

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

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

const std::string Change = ",\n  \"change\": {";

// The text with these points in place of the former ones; none: the last "change" holds other things as well.
std::optional<std::string> WithPoints(const std::string& text, const std::string& points) {
    const std::size_t change = text.rfind(Change);
    const std::size_t end = std::min(change, text.rfind(" }"));
    if (change != text.npos) {
        std::istringstream lines(text.substr(change + Change.size()));
        for (std::string line; std::getline(lines, line);)
            if (!line.empty() && !Contains(line, ":EnemyCharacterController\": { \"_PointOfFailure\": {"))
                return points.empty() && !Contains(text, "_PointOfFailure") ? std::optional(text) : std::nullopt;
    }
    if (points.empty() && change == text.npos) return text;
    return text.substr(0, end) + (points.empty() ? " }\n" : Change + points + " } }\n");
}

class Sections {
public:
    explicit Sections(bool isCheck) : _isCheck(isCheck) {}

    void Update(const Ref<Section::SectionController>& original) {
        const Section::SectionController& section = *original;
        auto& placed = *Instantiate(original);
        placed.GetSceneObject().SetName(section.Name());
        Aiming::PointOfFailurePreprocessor(placed).Execute();
        const std::string points = PointsOf(placed.GetSceneObject());
        if (const std::string unreached = UnreachedIn(placed); !unreached.empty()) Fault(unreached);
        DestroyNow(Ref(&placed.GetSceneObject()));

        const std::string file = Content::FindFile("Sections/" + section.Name());
        const std::string text = Files::ReadText(file).value();
        const std::optional<std::string> changed = WithPoints(text, points);
        if (!changed)
            return Fault(section.Name() + ": its last \"change\" holds other things too; these lines belong there:" + points + "\n");
        if (text == *changed) return;
        if (_isCheck) return Fault(section.Name() + ": run scripts/points\n");
        Files::WriteText(file, *changed);
        std::printf("%s%s\n", section.Name().c_str(), points.c_str());
    }
    void Fault(const std::string& text) {
        std::fputs(text.c_str(), stderr);
        ++_faults;
    }
    int Faults() const { return _faults; }

private:
    const bool _isCheck;
    int _faults = 0;
};

}  // namespace

// With --check it changes nothing and fails where it would.
int main(int count, char** words) {
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.Frame();
    Sections sections(count > 1 && std::string_view(words[1]) == "--check");
    for (const auto& section : Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections())
        if (section)
            sections.Update(section);
        else
            sections.Fault("Settings/LevelSections: an entry leads to no section; scripts/check names it\n");
    return sections.Faults() > 0;
}
