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
std::string PointsOfFailureToJson(const SceneObject& section) {
    std::vector<EnemyCharacterController*> enemies;
    section.GetAllInTree(enemies);
    std::string json;
    for (const EnemyCharacterController* enemy : enemies) {
        const Aiming::PointOfFailure* point = enemy->PointOfFailure();
        if (!point) continue;
        const std::string key = enemy->Name() + ":" + std::string(enemy->GetType().ShortName());
        const std::string time = Text::FormatNumber(point->LocalTime(), "0.###");
        if (!json.empty()) json += ",";
        json += "\n    ";
        json += Text::Format(R"("{0}": {{ "_PointOfFailure": {{ "_Waypoint": "#{1}", "_LocalTime": {2} }} }})",
                             {key, point->Waypoint()->Name(), time});
    }
    return json;
}

constexpr std::string_view ChangeKey = "\n  \"change\": {";

// Adds a "change" object with these entries at the end of a section file.
std::string AddChangeObject(const std::string& fileText, const std::string& entries) {
    const std::size_t fileEnd = fileText.rfind(" }");
    return fileText.substr(0, fileEnd) + "," + std::string(ChangeKey) + entries + " }" + fileText.substr(fileEnd);
}

// Replaces the points of failure in the text of a section file. The new ones are written at the beginning of its "change" object.
std::string ReplacePoints(const std::string& fileText, const std::string& newPoints) {
    const std::size_t keyPosition = fileText.find(ChangeKey);
    const bool hasChangeObject = keyPosition != fileText.npos;
    if (!hasChangeObject) return newPoints.empty() ? fileText : AddChangeObject(fileText, newPoints);

    static const std::regex OldPoint(",?\n *\"[^\"]*\": \\{ \"_PointOfFailure\": \\{[^}]*\\} \\}");
    const std::string textBeforeKey = fileText.substr(0, keyPosition), textAfterKey = fileText.substr(keyPosition + ChangeKey.size());
    std::string textWithoutPoints = std::regex_replace(textAfterKey, OldPoint, "");
    const std::size_t firstBrace = textWithoutPoints.find('}');
    const bool hasOtherEntries = textWithoutPoints.find_first_not_of(" \n") != firstBrace;

    if (newPoints.empty() && !hasOtherEntries) {  // remove the empty "change" object and the comma before it
        const std::string textBeforeComma = textBeforeKey.substr(0, textBeforeKey.size() - 1);
        return textBeforeComma + textWithoutPoints.substr(firstBrace + 1);
    }

    // Insert the new points before the other entries.
    if (textWithoutPoints[0] == ',') textWithoutPoints.erase(0, 1);
    const bool needsComma = !newPoints.empty() && hasOtherEntries;
    return textBeforeKey + std::string(ChangeKey) + newPoints + (needsComma ? "," : "") + textWithoutPoints;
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
    // Computes the points of failure in a copy of the section and returns them as JSON. Also reports enemies that the aim never reaches.
    std::string FindPoints(const Ref<Section::SectionController>& sectionTemplate) {
        Section::SectionController& section = *Instantiate(sectionTemplate);
        SceneObject& sectionObject = section.GetSceneObject();
        sectionObject.SetName(sectionTemplate->Name());

        // The preprocessor skips enemies whom no waypoint lists. Without this loop, these enemies would keep their old points.
        std::vector<EnemyCharacterController*> enemies;
        sectionObject.GetAllInTree(enemies);
        for (EnemyCharacterController* enemy : enemies) enemy->ClearPointOfFailure();

        Aiming::PointOfFailurePreprocessor(section).Execute();
        const std::string points = PointsOfFailureToJson(sectionObject);
        const std::string unreachedEnemies = DescribeUnreachedEnemies(section);
        if (!unreachedEnemies.empty()) ReportError(unreachedEnemies);
        DestroyNow(Ref(&sectionObject));
        return points;
    }

    const bool _isCheckOnly;
    int _errorCount = 0;
};

}  // namespace

// Updates the points of failure in all section files. With --check, the program changes no files, and fails if a file is out of date.
int main(int count, char** arguments) {
    const IsolatedEnvironment environment;
    const bool isCheckOnly = count > 1 && std::string_view(arguments[1]) == "--check";

    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<KelmarGame>();
    world.RunFrame();

    const auto sections = Orvik::Data::GlobalData::Get<Definitions::World::LevelSectionProvider>()->GetAllSections();
    if (!Assets::Errors().empty()) {
        std::fputs("No points of failure were written, because of the errors above.\n", stderr);
        return 1;
    }

    SectionUpdater updater(isCheckOnly);
    for (const auto& section : sections)
        if (section)
            updater.Update(section);
        else
            updater.ReportError("Settings/LevelSections: an entry refers to a missing section; scripts/check names it\n");
    return updater.ErrorCount() > 0;
}
