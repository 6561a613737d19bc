// Finds the point of failure of each enemy in the sections and writes it into their files; the game only reads them. To be run when a
// section, the hero's way of running or the aim has changed.
#include <cstdio>
#include <regex>
#include <string>

#include "engine/content/Assets.h"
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
#include "tests/support/AnyMachine.h"
#include "tests/support/TestWorld.h"
#include "tests/support/Unreached.h"

using namespace Engine;
using namespace Kelmar;

namespace {

std::string PointsOf(const SceneObject& section) {  // one line for each enemy
    std::vector<EnemyCharacterController*> enemies;
    section.GetBelow(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies)
        if (const Aiming::PointOfFailure* point = enemy->PointOfFailure())
            lines += (lines.empty() ? "\n    \"" : ",\n    \"") + enemy->Name() + ":" + std::string(enemy->GetType().ShortName()) +
                     "\": { \"_PointOfFailure\": { \"_Waypoint\": \"#" + point->Waypoint()->Name() +
                     "\", \"_LocalTime\": " + Text::Number(point->LocalTime(), "0.###") + " } }";
    return lines;
}

// The text with these points in place of the former ones, at the head of what the section itself changes. All else stays as it was.
std::string WithPoints(const std::string& text, const std::string& points) {
    static const std::string Change = "\n  \"change\": {";
    static const std::regex Former(",?\n *\"[^\"]*\": \\{ \"_PointOfFailure\": \\{[^}]*\\} \\}");
    const std::size_t change = text.find(Change);
    if (change == text.npos) {
        const std::size_t end = text.rfind(" }");
        return points.empty() ? text : text.substr(0, end) + "," + Change + points + " }" + text.substr(end);
    }
    std::string rest = std::regex_replace(text.substr(change + Change.size()), Former, "");
    const std::size_t end = rest.find('}');
    const bool isAlone = rest.find_first_not_of(" \n") == end;
    if (points.empty() && isAlone) return text.substr(0, change - 1) + rest.substr(end + 1);
    if (rest[0] == ',') rest.erase(0, 1);
    return text.substr(0, change) + Change + points + (points.empty() || isAlone ? "" : ",") + rest;
}

class Sections {
public:
    explicit Sections(bool isCheck) : _isCheck(isCheck) {}

    void Update(const Ref<Section::SectionController>& original) {
        const Section::SectionController& section = *original;
        auto& placed = *Instantiate(original);
        placed.GetSceneObject().SetName(section.Name());
        std::vector<EnemyCharacterController*> enemies;
        placed.GetSceneObject().GetBelow(enemies);
        for (EnemyCharacterController* enemy : enemies) enemy->ClearPointOfFailure();  // also of those whom no waypoint names any more
        Aiming::PointOfFailurePreprocessor(placed).Execute();
        const std::string points = PointsOf(placed.GetSceneObject());
        if (const std::string unreached = UnreachedIn(placed); !unreached.empty()) Fault(unreached);
        DestroyNow(Ref(&placed.GetSceneObject()));

        const std::string file = Content::FindFile("Sections/" + section.Name());
        const std::string text = Files::ReadText(file).value();
        const std::string changed = WithPoints(text, points);
        if (text == changed) return;
        if (_isCheck) return Fault(section.Name() + ": run scripts/points\n");
        Files::WriteText(file, changed);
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
    const AnyMachine machine;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.Frame();
    Sections sections(count > 1 && std::string_view(words[1]) == "--check");
    const auto all = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections();
    if (!Assets::Errors().empty()) return std::fputs("No point of failure is written as long as there are these faults.\n", stderr), 1;
    for (const auto& section : all)
        if (section)
            sections.Update(section);
        else
            sections.Fault("Settings/LevelSections: an entry leads to no section; scripts/check names it\n");
    return sections.Faults() > 0;
}
