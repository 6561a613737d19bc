#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <span>

#include "engine/content/Content.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

// A content file, and the errors that Content::CheckAllFiles() must report when the file is added to the shipped content.
struct Case {
    const char *File, *Text;
    std::vector<std::string> ExpectedErrors;
};
const Case Cases[] = {
    {"Managers/Market",
     R"({ "components": [{ "type": "OfferManager", "CurrencyOfferGenerators": ["@Offers/Exchange", "@Offers/Bundles", "@Offers/LimitedOffers"] }] })",
     {"Managers/Market: Market:OfferManager: CurrencyOfferGenerators: the window for missing money shows bundles and exchanges, not "
      "'coins_100' of "
      "'LimitedOffers'"}},
    {"Sections/Copied", R"({ "name": "GirderHop", "components": [{ "type": "SectionController" }] })", {}},
    {"Sections/Pieces/Base", R"({ "components": [{ "type": "SectionController" }] })", {}},
    {"Sections/Yard", R"({ "components": [{ "type": "SectionController" }] })", {}},
    {"Sections/Stop",
     R"({ "components": [{ "type": "SectionController" }], "children": [{ "name": "W1", "components": [{ "type": "Waypoint", "_speedMult": 0 }] }] })",
     {"Sections/Stop: Stop/W1:Waypoint: the hero never arrives here; \"_speedMult\" must be above 0"}},
    {"Flows/New",
     R"({ "type": "WorldFlowDefinition", "SaveID": "new", "levelFlow": [
        { "type": "LevelTypePredefinedNormal", "predefinedSections": ["@Sections/GirderHop", "@Sections/Yard"] }] })",
     {"Flows/New: 'Yard' is not listed in Settings/LevelSections"}},
    {"Weapons/Bubbler",
     R"({ "type": "WeaponDefinition", "_uniqueID": "bubbler", "displayName": { "_isTerm": true, "_term": "Weapons/Bubbler" } })",
     {"Weapons/Bubbler: unknown term 'Weapons/Bubbler'", "Settings/Weapons: 'Bubbler' is not listed here, so the game does not have it"}},
    {"Weapons/Bubble",
     R"({ "from": "@Weapons/PistolBullet", "change": { ":ProjectileController": { "shootSound": "blubb" } } })",
     {"Weapons/Bubble: Bubble:ProjectileController: unknown sound 'blubb'"}},
    {"Weapons/ABubble", R"({ "from": "@Weapons/Bubble" })", {}},  // the error of its template is reported only once
    {"Weapons/ABubbleOfABubble", R"({ "children": [{ "from": "@Weapons/ABubble", "name": "Inner" }] })", {}},
    {"Props/Plate",
     R"({ "children": [{ "name": "Left", "rotation": [0, 20, 0], "components": [{ "type": "ProjectileBouncingSurface" }] }] })",
     {"Props/Plate: Plate/Left:ProjectileBouncingSurface: a bouncing surface may only be rotated about the z axis"}},
    {"Props/APlate",
     R"({ "from": "@Props/Plate", "children": [{ "name": "Right", "rotation": [0, 20, 0], "components": [{ "type": "ProjectileBouncingSurface" }] }] })",
     {"Props/APlate: APlate/Right:ProjectileBouncingSurface: a bouncing surface may only be rotated about the z axis"}},
    {"Windows/Balloons",
     R"({ "type": "WindowDefinition", "ID": "Rate", "ResourcePath": "Windows/Nowhere" })",
     {"Windows/Balloons: there is no window 'Windows/Nowhere'", "Windows/Balloons: 'Rate' has the ID 'Rate' too",
      "Windows/Rate: 'Balloons' has the ID 'Rate' too"}},
    {"Currencies/Crowns",
     R"({ "type": "CurrencyDefinitionInt", "UniqueID": "Crowns" })",
     {"Currencies/Crowns: the currency has no skin; its \"_currencySkin\" needs a line in Skins/Kelmar",
      "Settings/Currencies: 'Crowns' is not listed here, so the game does not have it"}},
    {"Offers/Crowns",
     R"({ "type": "VirtualCurrencyOfferGenerator", "virtualCurrencyOffers": [
        { "_offerID": "one", "Price": { "_currencyDefinition": "@Currencies/Crowns", "_value": 1 } },
        { "_offerID": "two", "Price": { "_currencyDefinition": "@Currencies/Crowns", "_value": 2 } }] })",
     {"Offers/Crowns: nobody can pay in 'Crowns', which has no bar in Hud/CurrencyOverlay"}},
    {"Windows/NewRow",
     R"({ "from": "@Offers/ExchangeRow", "change": { ":KelmarExchangeButton": { "_exchangeOfferID": "exchange_crowns" } } })",
     {"Windows/NewRow: NewRow:KelmarExchangeButton: no exchange in \"OfferGenerators\" of Managers/Offers is called 'exchange_crowns'"}},
    {"Quests/BreakCrates",
     R"({ "type": "QuestDefinitionExplodeProps", "_uniqueID": "breakCrates", "_PropDefinition": "@Props/Kinds/Crate" })",
     {"Quests/BreakCrates: 'Crate' never explodes, so nobody can complete this mission",
      "Settings/Quests: 'BreakCrates' is not listed here, so the game does not have it"}},
    {"Animations/Ui/Dropping", R"({ "type": "AnimationClip", "_Length": 0.4, "_Tracks": { ".Alpha": [[0, 0], [0.4, 1]] } })", {}},
    {"Animations/WindowDrops",
     R"({ "type": "AnimatorController", "_Like": "@Animations/Window", "_Instead": { "Opening": "@Animations/Ui/Dropping" } })",
     {}},
    {"Windows/DropsWindow",
     R"({ "from": "@Windows/Parts/Frame", "change": { "Card:Animator": { "_Controller": "@Animations/WindowDrops" } } })",
     {"Windows/DropsWindow: DropsWindow/Card:WindowAnimationBridge: the clips of the state 'Opening' of 'WindowDrops' call neither "
      "OnOpenAnimationFinished nor "
      "OnCloseAnimationFinished"}},
    {"Flows/Empty", R"({ "type": "WorldFlowDefinition" })", {"Flows/Empty: \"levelFlow\" lists no level"}},
    {"Flows/Holey",
     R"({ "type": "WorldFlowDefinition", "levelFlow": [{ "type": "LevelTypeBoss" }, { "type": "LevelTypePredefinedNormal" },
          { "type": "LevelTypePredefinedNormal", "predefinedSections": ["@Sections/WashingDay", null] }, null] })",
     {"Flows/Holey: level 2 has no sections", "Flows/Holey: level 3 has null among its sections", "Flows/Holey: level 4 has no type"}},
    {"Flows/Ways",
     R"({ "type": "WorldLevelFlowProvider", "_PredefinedFlows": [null], "_RepeatingFlow": "@Flows/Repeating", "_SecretFlow": "@Flows/SunsetCity" })",
     {"Flows/Ways: one of its flows is missing",
      "Flows/Ways: all levels of \"_SecretFlow\" must be of the type LevelTypeSecret; others do not return to the main flow"}},
    {"Flows/Peaceful", R"({ "type": "WorldFlowDefinition", "SaveID": "first", "levelFlow": [{ "type": "LevelTypeBonus" }] })", {}},
    {"Flows/Order",
     R"({ "type": "WorldLevelFlowProvider", "_PredefinedFlows": ["@Flows/SunsetCity", "@Flows/Peaceful", "@Flows/Peaceful"],
          "_RepeatingFlow": "@Flows/Repeating", "_SecretFlow": "@Flows/Secret" })",
     {"Flows/Order: 'SunsetCity' and 'Peaceful' have the same \"SaveID\"", "Flows/Order: the last level of 'Peaceful' is not a boss"}},
    {"Characters/Unarmed",
     R"({ "from": "@Characters/Enemy", "change": { ":EnemyCharacterController": { "weaponObjects": [] } } })",
     {"Characters/Unarmed: Unarmed:EnemyCharacterController: \"weaponObjects\" must list 4 objects, one for each weapon of "
      "EnemySkinDefinition"}},
    {"Settings/Lists",
     R"({ "type": "LevelSectionProvider", "normalSections": ["@Sections/Copied", null], "bossFightSections": ["@Sections/PitBoss"],
          "bonusSections": [], "introSections": ["@Sections/IntroRoof"], "checkpointSections": ["@Sections/Checkpoint"],
          "finalSections": ["@Sections/Finish"] })",
     {"Settings/Lists: the section 'GirderHop' must be in the file Sections/GirderHop; rename the file or remove the \"name\" in it",
      "Settings/Lists: 'GirderHop' has no \"_StartingWaypoint\"",
      "Settings/Lists: \"normalSections\" is empty or contains null, so some levels cannot be built",
      "Settings/Lists: \"bonusSections\" is empty or contains null, so some levels cannot be built",
      "Settings/Lists: \"secretLevelVendor\" is empty or contains null, so some levels cannot be built"}},
    {"Managers/Group", R"({ "children": [{ "from": "@Managers/Screens" }] })", {}},
    {"Managers/Order",
     R"({ "type": "LoadOrderDefinition", "_LoadSections": [{ "_LoadList": [{ "_Template": "@Managers/Group" }] }] })",
     {"Managers/Order: 'Group/Screens:ScreenManager' is never loaded, because TransitionManager moves their common object out of the "
      "template when it wakes; put both on the root object of the template"}},
    {"Settings/Slow",
     R"({ "type": "TimeScaleGlobalData", "_TimeScaleInBulletTimeByLevelIndex": [[0, 0], [5, 0.2]] })",
     {"Settings/Slow: \"_TimeScaleInBulletTimeByLevelIndex\" must be at least 0.05; the game raises lower values"}},
    {"Props/Pause",
     R"({ "components": [{ "type": "Waypoint", "_TutorialPauseEvents": [{ "_TimeScale": 0.04 }] }] })",
     {"Props/Pause: Pause:Waypoint: the \"_TimeScale\" of a tutorial pause must be at least 0.05; the game raises lower values"}},
};

// Writes the files of the given cases into a temporary folder and checks them together with the shipped content. Returns all errors.
std::vector<std::string> WriteAndCheckFiles(std::span<const Case> cases) {
    const TemporaryFolder folder;
    const TestWorld world(TestWorld::Content::Shipped);  // registers the types that content files use
    Content::AddFolder(folder.Path().string());
    for (const Case& testCase : cases) {
        const std::filesystem::path file = folder.Path() / (std::string(testCase.File) + ".json");
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << testCase.Text;
    }
    return Content::CheckAllFiles();
}

}  // namespace

TEST(ContentCheck, ReportsMistakesThatTheGameWouldIgnore) {
    std::vector<std::string> expected;
    for (const Case& testCase : Cases) expected.insert(expected.end(), testCase.ExpectedErrors.begin(), testCase.ExpectedErrors.end());
    EXPECT_THAT(WriteAndCheckFiles(Cases), testing::UnorderedElementsAreArray(expected));
}

TEST(ContentCheck, ReportsMissingAndDuplicateSaveIds) {
    const Case weapons[] = {
        {"Weapons/Twin", R"({ "type": "WeaponDefinition", "_uniqueID": "cannon" })", {}},
        {"Weapons/Bare", R"({ "type": "WeaponDefinition" })", {}},
        {"Settings/More",
         R"({ "type": "WeaponDefinitionsTranslator", "_Definitions": ["@Weapons/Cannon", "@Weapons/Twin", "@Weapons/Bare"] })",
         {}}};
    EXPECT_THAT(WriteAndCheckFiles(weapons), testing::IsSupersetOf({"Settings/More: 'Cannon' and 'Twin' have the save id 'cannon'",
                                                                    "Settings/More: 'Bare' has no save id"}));
}
