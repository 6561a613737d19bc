// Finds the point of failure of each enemy, which is the last moment at which the aim can reach him, and writes it into the file of his
// section. Run this program after changing a section, the hero's movement or the aim, because the game only reads these points.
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
#include "tests/support/IsolatedEnvironment.h"
#include "tests/support/TestWorld.h"
#include "tests/support/Unreached.h"

using namespace Engine;
using namespace Kelmar;

namespace {

// Returns the points of failure as JSON, with one line for each enemy.
std::string PointsToJson(const SceneObject& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetAllInTree(enemies);
    std::string lines;
    for (const EnemyCharacterController* enemy : enemies)
        if (const Aiming::PointOfFailure* point = enemy->PointOfFailure())
            lines += (lines.empty() ? "\n    \"" : ",\n    \"") + enemy->Name() + ":" + std::string(enemy->GetType().ShortName()) +
                     "\": { \"_PointOfFailure\": { \"_Waypoint\": \"#" + point->Waypoint()->Name() +
                     "\", \"_LocalTime\": " + Text::FormatNumber(point->LocalTime(), "0.###") + " } }";
    return lines;
}

// Returns the text of a section file with new points of failure. They are the first entries of its "change" object.
std::string ReplacePoints(const std::string& text, const std::string& points) {
    static const std::string ChangeKey = "\n  \"change\": {";
    static const std::regex OldPoint(",?\n *\"[^\"]*\": \\{ \"_PointOfFailure\": \\{[^}]*\\} \\}");
    const std::size_t change = text.find(ChangeKey);
    if (change == text.npos) {
        const std::size_t end = text.rfind(" }");
        return points.empty() ? text : text.substr(0, end) + "," + ChangeKey + points + " }" + text.substr(end);
    }
    std::string rest = std::regex_replace(text.substr(change + ChangeKey.size()), OldPoint, "");
    const std::size_t end = rest.find('}');
    const bool hasOnlyPoints = rest.find_first_not_of(" \n") == end;
    if (points.empty() && hasOnlyPoints) return text.substr(0, change - 1) + rest.substr(end + 1);
    if (rest[0] == ',') rest.erase(0, 1);
    return text.substr(0, change) + ChangeKey + points + (points.empty() || hasOnlyPoints ? "" : ",") + rest;
}

class SectionUpdater {
public:
    explicit SectionUpdater(bool isCheckOnly) : _isCheckOnly(isCheckOnly) {}

    void Update(const Ref<Section::SectionController>& original) {
        const Section::SectionController& section = *original;
        auto& instance = *Instantiate(original);
        instance.GetSceneObject().SetName(section.Name());
        std::vector<EnemyCharacterController*> enemies;
        instance.GetSceneObject().GetAllInTree(enemies);
        for (EnemyCharacterController* enemy : enemies)
            enemy->ClearPointOfFailure();  // including enemies that no waypoint refers to any more
        Aiming::PointOfFailurePreprocessor(instance).Execute();
        const std::string points = PointsToJson(instance.GetSceneObject());
        if (const std::string unreached = DescribeUnreachedEnemies(instance); !unreached.empty()) ReportError(unreached);
        DestroyNow(Ref(&instance.GetSceneObject()));

        const std::string file = Content::FindFile("Sections/" + section.Name());
        const std::string text = Files::ReadText(file).value();
        const std::string changed = ReplacePoints(text, points);
        if (text == changed) return;
        if (_isCheckOnly) return ReportError(section.Name() + ": run scripts/points\n");
        Files::WriteText(file, changed);
        std::printf("%s%s\n", section.Name().c_str(), points.c_str());
    }
    void ReportError(const std::string& text) {
        std::fputs(text.c_str(), stderr);
        ++_errorCount;
    }
    int ErrorCount() const { return _errorCount; }

private:
    const bool _isCheckOnly;
    int _errorCount = 0;
};

}  // namespace

// With --check, the program changes no files, and fails if one of them is out of date.
int main(int count, char** arguments) {
    const IsolatedEnvironment machine;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.RunFrame();
    SectionUpdater updater(count > 1 && std::string_view(arguments[1]) == "--check");
    const auto all = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections();
    if (!Assets::Errors().empty()) {
        std::fputs("No points of failure were written, because of the errors above.\n", stderr);
        return 1;
    }
    for (const auto& section : all)
        if (section)
            updater.Update(section);
        else
            updater.ReportError("Settings/LevelSections: an entry refers to a missing section; scripts/check names it\n");
    return updater.ErrorCount() > 0;
}
