// Finds the point of failure of each enemy, which is the last moment at which the hero's aim can reach him, and writes it into the file of
// his section. Run this program after changing a section, the hero's movement or the aim, because the game does not compute these points.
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

// Returns the points of failure as entries of a JSON object, with one line for each point.
std::string PointsToJson(const SceneObject& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetAllInTree(enemies);
    std::string json;
    for (const EnemyCharacterController* enemy : enemies) {
        const Aiming::PointOfFailure* point = enemy->PointOfFailure();
        if (!point) continue;
        const std::string key = enemy->Name() + ":" + std::string(enemy->GetType().ShortName());
        const std::string time = Text::FormatNumber(point->LocalTime(), "0.###");
        if (!json.empty()) json += ",";
        json += "\n    \"" + key + "\": { \"_PointOfFailure\": { \"_Waypoint\": \"#" + point->Waypoint()->Name() +
                "\", \"_LocalTime\": " + time + " } }";
    }
    return json;
}

// Returns the text of a section file with new points of failure. They are the first entries of its "change" object.
std::string ReplacePoints(const std::string& text, const std::string& points) {
    static const std::string ChangeKey = "\n  \"change\": {";
    static const std::regex OldPoint(",?\n *\"[^\"]*\": \\{ \"_PointOfFailure\": \\{[^}]*\\} \\}");
    const std::size_t keyPosition = text.find(ChangeKey);
    if (keyPosition == text.npos) {  // add a "change" object at the end of the file
        if (points.empty()) return text;
        const std::size_t fileEnd = text.rfind(" }");
        return text.substr(0, fileEnd) + "," + ChangeKey + points + " }" + text.substr(fileEnd);
    }

    // Remove the old points from the text after the key.
    std::string rest = std::regex_replace(text.substr(keyPosition + ChangeKey.size()), OldPoint, "");
    const std::size_t firstBrace = rest.find('}');
    const bool hasOtherEntries = rest.find_first_not_of(" \n") != firstBrace;
    if (points.empty() && !hasOtherEntries) {  // remove the empty "change" object
        const std::size_t commaBeforeKey = keyPosition - 1;
        return text.substr(0, commaBeforeKey) + rest.substr(firstBrace + 1);
    }

    // Insert the new points before the other entries.
    if (rest[0] == ',') rest.erase(0, 1);
    const std::string separator = !points.empty() && hasOtherEntries ? "," : "";
    return text.substr(0, keyPosition) + ChangeKey + points + separator + rest;
}

class SectionUpdater {
public:
    explicit SectionUpdater(bool isCheckOnly) : _isCheckOnly(isCheckOnly) {}

    void Update(const Ref<Section::SectionController>& sectionTemplate) {
        const std::string sectionName = sectionTemplate->Name();
        const std::string points = FindPoints(sectionTemplate);

        const std::string file = Content::FindFile("Sections/" + sectionName);
        const std::string oldText = Files::ReadText(file).value();
        const std::string newText = ReplacePoints(oldText, points);
        if (oldText == newText) return;
        if (_isCheckOnly) {
            ReportError(sectionName + ": run scripts/points\n");
            return;
        }
        Files::WriteText(file, newText);
        std::printf("%s%s\n", sectionName.c_str(), points.c_str());
    }
    void ReportError(const std::string& text) {
        std::fputs(text.c_str(), stderr);
        ++_errorCount;
    }
    int ErrorCount() const { return _errorCount; }

private:
    // Computes in a copy of the section until when each enemy can be hit. Also reports enemies that the aim never reaches.
    std::string FindPoints(const Ref<Section::SectionController>& sectionTemplate) {
        Section::SectionController& section = *Instantiate(sectionTemplate);
        SceneObject& sectionObject = section.GetSceneObject();
        sectionObject.SetName(sectionTemplate->Name());

        // The preprocessor skips enemies whom no waypoint lists. Without this loop, they would keep their old points.
        std::vector<EnemyCharacterController*> enemies;
        sectionObject.GetAllInTree(enemies);
        for (EnemyCharacterController* enemy : enemies) enemy->ClearPointOfFailure();

        Aiming::PointOfFailurePreprocessor(section).Execute();
        const std::string points = PointsToJson(sectionObject);
        const std::string unreachedEnemies = DescribeUnreachedEnemies(section);
        if (!unreachedEnemies.empty()) ReportError(unreachedEnemies);
        DestroyNow(Ref(&sectionObject));
        return points;
    }

    const bool _isCheckOnly;
    int _errorCount = 0;
};

}  // namespace

// With --check, the program does not change files, and also fails if the points in a file are out of date.
int main(int count, char** arguments) {
    const IsolatedEnvironment environment;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.RunFrame();
    const bool isCheckOnly = count > 1 && std::string_view(arguments[1]) == "--check";
    SectionUpdater updater(isCheckOnly);
    const auto sections = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections();
    if (!Assets::Errors().empty()) {
        std::fputs("No points of failure were written, because of the errors above.\n", stderr);
        return 1;
    }
    for (const auto& section : sections)
        if (section)
            updater.Update(section);
        else
            updater.ReportError("Settings/LevelSections: an entry refers to a missing section; scripts/check names it\n");
    return updater.ErrorCount() > 0;
}
