#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <map>

#include "BuildSettings.h"
#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/SaveDataLoader.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/items/model/ItemsDataSO.h"
#include "game/items/vendors/VendorDefinition.h"
#include "tests/support/SampleProgress.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar::Level::Identification;
using Kelmar::Data::AppDataSO;
using Kelmar::Data::ItemsDataSO;
using Kelmar::Data::SaveData;
using Kelmar::Data::WorldProgressSO;
using Orvik::Core::Versions::Version;
using Orvik::Saving::ADataStorage;
using Orvik::Saving::Dirty::SavingTime;
using Orvik::Utils::CallbackPriority;

namespace {

struct GameSavesTest : testing::Test {
    GameSavesTest() { CreateGame(); }
    void CreateGame() {
        Game = &SceneObject::Make("Game");
        Game->Add<Orvik::Core::DefaultGame>();
        Loader = &Game->Add<Kelmar::Data::SaveDataLoader>();
    }
    void Restart() {
        World.reset();
        World = std::make_unique<TestWorld>();
        CreateGame();
    }
    void Load() {
        const RoutineHandle loading = Loader->StartRoutine(Loader->LoadingRoutine());
        for (int i = 0; i < 2000 && loading.IsRunning(); ++i) {
            RecordLoadingProgress();
            World->RunFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        RecordLoadingProgress();
    }
    void RecordLoadingProgress() {
        const float progress = Loader->GetLoadingProgress();
        if (LoadingProgress.empty() || LoadingProgress.back() != progress) LoadingProgress.push_back(progress);
    }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World = std::make_unique<TestWorld>();
    SceneObject* Game = nullptr;
    Kelmar::Data::SaveDataLoader* Loader = nullptr;
    std::vector<float> LoadingProgress;  // each new value, in order
};

TEST_F(GameSavesTest, TheFirstStartWritesThreeFilesAndTheNextStartReadsThem) {
    std::string order;
    SaveData::DoWhenLoaded([&] { order += "low"; }, CallbackPriority::LowPriority);
    SaveData::DoWhenLoaded([] { throw FormatError("an error in another callback"); });
    SaveData::DoWhenLoaded([&] { order += SaveData::IsLoaded() ? "first " : "too early "; }, CallbackPriority::MaxPriority);
    const AppDataSO* appData = &SaveData::AppData();
    EXPECT_FALSE(SaveData::IsLoaded());
    Load();
    EXPECT_TRUE(SaveData::IsLoaded());
    EXPECT_EQ(order, "first low");
    EXPECT_EQ(LoadingProgress, (std::vector<float>{0, 1.0f / 3, 2.0f / 3, 1}));
    SaveData::DoWhenLoaded([&] { order += " at once"; });
    EXPECT_EQ(order, "first low at once");
    for (const char* file : {"appdata", "worldProgress", "itemsData"}) EXPECT_TRUE(ADataStorage::Exists(file, "dat")) << file;

    SaveData::AppData().SetMuteMusic(true);
    SaveData::WorldProgress().SetCurrentRunIndex(5);
    SaveData::ItemsData().LevelUpIncrementalPrice("hat");
    World->RunFrame();
    EXPECT_EQ(&SaveData::AppData(), appData) << "loading must fill the existing object";

    Restart();
    std::ofstream(ADataStorage::GetFilePath("worldProgress", "dat")) << "damaged";
    Load();
    EXPECT_TRUE(SaveData::IsLoaded());
    EXPECT_TRUE(SaveData::AppData().MuteMusic());
    EXPECT_EQ(SaveData::ItemsData().GetIncrementalPriceLevel("hat"), 1);
    EXPECT_EQ(SaveData::WorldProgress().CurrentRunIndex(), 0);
    EXPECT_TRUE(ADataStorage::Exists("worldProgress", "bkp"));
}

// While a worker thread loads the files, the test creates and destroys objects.
TEST_F(GameSavesTest, LoadingAndSavingKeepsTheFilesUnchanged) {
    const auto makeTranslators = [] {
        Content::Make<Kelmar::Definitions::World::GameWorldDefinitionsTranslator>();
        Content::Make<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    };
    const auto filesAfterSaving = [] {
        std::string texts;
        for (SaveData::Storage* storage : {&SaveData::AppDataDS(), &SaveData::WorldProgressDS(), &SaveData::ItemsDataDS()}) {
            storage->Save();
            texts += Files::ReadText(ADataStorage::GetFilePath(storage->SaveID(), "dat")).value_or("none") + '\n';
        }
        return texts;
    };
    Load();
    makeTranslators();
    FillSampleProgress(SaveData::WorldProgress(), 40);
    SaveData::AppData().TryRegisterPlayedVersion(Version(1, 2, 3, 4));
    SaveData::AppData().SetCurrentLimitedOfferID("pack");
    std::string weapons = R"({"weapons":{"it":{)";
    constexpr int unknownSkinCount = 200;  // the game has no such skins, so loading creates a placeholder for each
    for (int i = 0; i < unknownSkinCount; ++i) {
        const std::string index = std::to_string(i);
        if (i > 0) weapons += ',';
        weapons += R"("W)" + index + R"(":{"own":true,"temp":false,"skns":["s)" + index + R"("],"skn":null})";
    }
    ASSERT_TRUE(SaveData::ItemsDataDS().ExternalLoadData(weapons + "}}}", true, true));
    const std::string originalFiles = filesAfterSaving();

    Restart();
    makeTranslators();
    const RoutineHandle loading = Loader->StartRoutine(Loader->LoadingRoutine());
    EXPECT_TRUE(World->RunUntil(
        [&] {
            auto& temporaryObject = SceneObject::Make("Temporary");
            Content::Make<Kelmar::Vendors::VendorDefinition>();
            DestroyNow(&temporaryObject);
            return !loading.IsRunning();
        },
        0.001));
    EXPECT_EQ(filesAfterSaving(), originalFiles);
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(GameSavesTest, TheGameMayQuitWhileItLoads) {
    Load();
    FillSampleProgress(SaveData::WorldProgress(), 1000);
    SaveData::WorldProgressDS().Save();
    for (int i = 0; i < 20; ++i) {
        Restart();
        Loader->StartRoutine(SaveData::LoadDataStorage(SaveData::WorldProgressDS()));
        std::this_thread::sleep_for(std::chrono::milliseconds(i));
        Application::SignalQuitting().Dispatch();
    }
    Restart();
    Load();
    EXPECT_EQ(SaveData::WorldProgress().RunsStartedCount(), 123);
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(GameSavesTest, WithoutADataFolderTheGameStartsWithDefaultsAndWarnsOnce) {
    Files::WriteText(Folder.Path() / "file", "not a folder");
    const ScopedEnvironmentVariable impossibleFolder("XDG_DATA_HOME", Folder.Path() / "file" / "below");
    Load();
    EXPECT_TRUE(SaveData::IsLoaded());
    EXPECT_TRUE(SaveData::AppData().VibrationsOn());
    SaveData::AppData().SetMuteMusic(true);
    SaveData::WorldProgress().SetCurrentRunIndex(5);
    EXPECT_TRUE(SaveData::WorldProgress().Save()) << "Save() of a save object only reports whether a storage received the request";
    World->RunFor(3);
    EXPECT_TRUE(SaveData::AppDataDS().IsDirty()) << "the failed save stays scheduled";
    EXPECT_EQ(World->ConsumeWarnings().size(), 1u);
}

// Returns a message with an excerpt of both texts around their first difference, or an empty text if they are equal.
std::string DescribeFirstDifference(const std::string& actual, const std::string& expected) {
    if (actual == expected) return {};
    constexpr std::ptrdiff_t contextBefore = 30;
    constexpr std::size_t excerptLength = 80;
    const std::ptrdiff_t difference = std::ranges::mismatch(actual, expected).in1 - actual.begin();
    const auto start = static_cast<std::size_t>(std::max<std::ptrdiff_t>(difference - contextBefore, 0));
    return "is '..." + actual.substr(start, excerptLength) + "...' instead of '..." + expected.substr(start, excerptLength) +
           "...'. For new members, see 'Changing what is saved' in docs/saves.md";
}

// The texts below are the contents of players' save files. If they have to change, add a line to the history in docs/saves.md and a test
// that the old texts can still be loaded.
TEST_F(GameSavesTest, TheFilesKeepTheirForm) {
    Content::Make<Orvik::CurrencySystem::Definitions::CurrencyDefinitions>();
    Content::Make<Kelmar::Definitions::World::GameWorldDefinitionsTranslator>();
    Content::Make<Kelmar::Items::Weapons::WeaponSkins::WeaponSkinDefinitionsTranslator>();
    Content::Make<Kelmar::Items::Colors::ColorDefinitionsTranslator>();
    const std::string emptyFlow = R"("lv":0,"lvV":-1,"lvF":-1,"lvFC":0,"lvS":null)";
    const std::pair<SaveData::Storage&, std::vector<std::string>> cases[] = {
        {SaveData::AppDataDS(),
         {R"({"vers":[],"rewC":0,"intC":0,"openC":0,"music":false,"sfx":false,"audio":false,"vib":true,"shw":false,"outl":true,)"
          R"("trl":false,"_ratedApp":false,"_rateWindowOfferedTimes":0,"enTime":{"rec":0,"s":0},"features":{},"limOf":null})",
          R"({"vers":[{"Maj":1,"Min":2,"P":3,"B":4}],"rewC":1,"intC":2,"openC":3,"music":true,"sfx":true,"audio":true,"vib":false,)"
          R"("shw":true,"outl":false,"trl":true,"_ratedApp":true,"_rateWindowOfferedTimes":4,"enTime":{"rec":90,"s":-1},)"
          R"("features":{"comics":{"_Unlocked":true,"_IsNew":false,"_IsNotificationActive":true}},"limOf":"pack"})"}},
        {SaveData::WorldProgressDS(),
         {R"({"main":{)" + emptyFlow + R"(,"w":null},"secret":{)" + emptyFlow +
              R"(},"run":0,"runC":0,"runF":0,"sk":0,"lwC":0,"bossU":0,"bossR":0,"oLv":0,"vOcc":null,"vCool":0,"kmr":{"c":{}}})",
          R"({"main":{"lv":3,"lvV":4,"lvF":2,"lvFC":1,"lvS":{"cp":1,"wp":[{"e":[true,false]},{"e":null}],"rew":[{"UID":"coin","V":25}],)"
          R"("checksum":-77},"w":{"WorldIndex":1,"StartIndex":2,"LevelList":[{"Type":{"$type":"NormalLvl","s":[1.0,1.0,0.0,1.0]},)"
          R"("TypeChecksum":5,"Sections":[{"SectionName":"Roof","nc":true}]},{"Type":{"$type":"BossLvl","s":[1.0,0.5,0.0,1.0]},)"
          R"("TypeChecksum":6,"Sections":[]}],"WorldDefinition":"city"}},"secret":{)" +
              emptyFlow + R"(},"run":1,"runC":2,"runF":3,"sk":4,"lwC":5,"bossU":6,"bossR":7,"oLv":8,"vOcc":{"dealer":4},"vCool":6,)" +
              R"("kmr":{"c":{"page":{"u":true,"n":false}}}})"}},
        {SaveData::ItemsDataDS(),
         {R"({"act":{},"outfits":{"it":null},"weapons":{"it":null},"colors":{"it":null},"prc":{},"wvs":{},"lck":false})",
          R"({"act":{"WeaponDefinition":"Pistol","OutfitDefinition":null},"outfits":{"it":{"Hero":{"own":true,"temp":false,"beat":true,)"
          R"("off":2,"c":{"c":["red",null,null,null,null]}}}},"weapons":{"it":{"Pistol":{"own":true,"temp":false,"skns":["gold"],)"
          R"("skn":"gold"}}},"colors":{"it":{"Red":{"own":false,"temp":true}}},"prc":{"hat":1},"wvs":{"left":2},"lck":true})"}}};
    for (const auto& [storage, texts] : cases) {
        EXPECT_EQ(DescribeFirstDifference(storage.ExternalSaveData(true, false), texts[0]), "");
        EXPECT_TRUE(storage.ExternalLoadData(texts[1], true, true));
        EXPECT_EQ(DescribeFirstDifference(storage.ExternalSaveData(true, false), texts[1]), "");
    }
    const auto& level = *SaveData::WorldProgress().MainFlowProgress().CurrentWorldFlow()->LevelList.front();
    EXPECT_EQ(level.Type->GetChecksum(), 1758060745) << "the checksum is saved with every level, so it must never change";
    EXPECT_TRUE(level.IsValid());
}

bool HasSavedMembers(const Type& type) {
    if (!type.Data().SavedFields.empty()) return true;
    return std::ranges::any_of(type.Data().Bases, [](const BaseType& base) { return HasSavedMembers(*base.Base); });
}
// Save files contain the class name of an object if the saved member was declared with one of its base classes.
bool CanBeNamedInSaves(const Type& type) {
    const TypeData& data = type.Data();
    if (!data.JsonName.empty()) return true;
    const bool canReplaceBaseClass = data.New && !data.Bases.empty();
    return canReplaceBaseClass && HasSavedMembers(type) && !type.Is(TypeOf<Orvik::Saving::ASaveObject>());
}

// Players' save files can contain these class names, so none of them may be changed or removed. If a class is renamed, a
// JsonTypeBinderFixer has to map its old name to the new one.
TEST_F(GameSavesTest, TypesKeepTheirSavedNames) {
    std::map<std::string, std::string> names = {
        {"Kelmar.Definitions.World.LevelTypeBonus", "BonusLvl"},
        {"Kelmar.Definitions.World.LevelTypeBoss", "BossLvl"},
        {"Kelmar.Definitions.World.LevelTypeNormal", "NormalLvl"},
        {"Kelmar.Definitions.World.LevelTypePredefinedNormal", "PredefLvl"},
        {"Kelmar.Definitions.World.LevelTypeSecret", "SecretLvl"},
        {"Kelmar.Entities.Conditions.OutfitOwnedCondition", "OwnOutfitCondition"},
        {"Kelmar.Items.Colors.ColorStateData", "cl"},
        {"Kelmar.Items.Outfits.OutfitStateData", "of"},
        {"Kelmar.Items.Weapons.WeaponSkinRewardInstance", "WpnSkinRew"},
        {"Kelmar.Items.Weapons.WeaponStateData", "wn"},
        {"Kelmar.Items._Common.ItemRewardInstance<Kelmar.Items.Outfits.OutfitItem>", "OftRew"},
        {"Kelmar.Items._Common.ItemRewardInstance<Kelmar.Items.Weapons.WeaponItem>", "WpnRew"},
        {"Kelmar.Level.Identification.LevelIdentifierDefault", "lvlid"},
        {"Kelmar.Level.Identification.LevelIdentifierSecret", "lvlid_secret"},
        {"Orvik.Conditions.CompoundCondition", "CompoundCondition"},
        {"Orvik.Conditions.RemoteConfig.ConstRemoteConfigDateTimeCondition", "ConstRemoteConfigDateTimeCondition"},
        {"Orvik.Conditions.RemoteConfig.RemoteConfigBoolCondition", "RemoteConfigBoolCondition"},
        {"Orvik.Conditions.RemoteConfig.RemoteConfigCondition", "RemoteConfigCondition"},
        {"Orvik.Conditions.RemoteConfig.RemoteConfigIntCondition", "RemoteConfigIntCondition"},
        {"Orvik.CurrencySystem.CurrencyAmountDouble", "CADbl"},
        {"Orvik.CurrencySystem.CurrencyAmountInt", "CAInt"},
        {"Orvik.CurrencySystem.Pockets.CurrencyPocketSO<double>", "_CDbl"},
        {"Orvik.CurrencySystem.Pockets.CurrencyPocketSO<int>", "_CInt"},
        {"Orvik.CurrencySystem.Regen.CurrencyPocketRegenIntSO", "_CRInt"},
        {"Orvik.EffectSystem.EffectExpiration.TurnsEffectExpiration", "EffExpirTurn"},
        {"Orvik.EffectSystem.EffectExpiration.UseCountEffectExpiration", "EffExpirUse"},
        {"Orvik.EffectSystem.IntModification.IntModificationAdd", "IntModAdd"},
        {"Orvik.EffectSystem.IntModification.IntModificationMultiply", "IntModMult"},
        {"Orvik.DataStructures.Observables.BaseTypes.OBool", "_OBool"},
        {"Orvik.DataStructures.Observables.BaseTypes.ODouble", "ODouble"},
        {"Orvik.DataStructures.Observables.BaseTypes.OFloat", "OFloat"},
        {"Orvik.DataStructures.UDateTime", "UDateTime"},
        {"Orvik.DataStructures.UTimeSpan", "UTimeSpan"},
        {"Orvik.Rewards.CurrencyRewards.CurrencyDoubleRewardDefinition", "crcDRewDef"},
        {"Orvik.Rewards.CurrencyRewards.CurrencyIntRewardDefinition", "crcIRewDef"},
        {"Orvik.Rewards.CurrencyRewards.CurrencyRewardInstance<double>", "crcDRew"},
        {"Orvik.Rewards.CurrencyRewards.CurrencyRewardInstance<int>", "crcIRew"},
        {"Orvik.Rewards.CurrencyRewards.RandomCurrencyDoubleRewardDefinition", "crcDRndRewDef"},
        {"Orvik.Rewards.CurrencyRewards.RandomCurrencyIntRewardDefinition", "crcIRndRewDef"},
        {"Orvik.Rewards.CurrencyRewards.RandomMultiCurrencyRewardDefinition", "RndMultiCrcRewDef"},
        {"Orvik.Rewards.EmptyRewardInstance", "EmptyRew"},
        {"Orvik.Rewards.MultiRewardDefinition", "MultiRewDef"},
        {"Orvik.Rewards.MultiRewardInstance", "multiRew"},
        {"Orvik.SpecialOffers.Impl.SpecialOfferRewardPack", "SpOfRewPack"},
    };
    const char* longNames[] = {
        "Kelmar.Entities.Bundles.BundleOfferDefinition, Kelmar",
        "Kelmar.Entities.LimitedOffers.LimitedOfferDefinition, Kelmar",
        "Kelmar.MainGameFlowProgressSO, Kelmar",
        "Kelmar.Quests.QuestInstanceClaimLuckyDraw, Kelmar",
        "Kelmar.Quests.QuestInstanceCompleteLevels, Kelmar",
        "Kelmar.Quests.QuestInstanceCompleteQuests, Kelmar",
        "Kelmar.Quests.QuestInstanceEarnCash, Kelmar",
        "Kelmar.Quests.QuestInstanceExplodeProps, Kelmar",
        "Kelmar.Quests.QuestInstanceFireBullets, Kelmar",
        "Kelmar.Quests.QuestInstanceKillEnemies, Kelmar",
        "Kelmar.Quests.QuestInstanceRescueHostages, Kelmar",
        "Kelmar.Quests.QuestInstanceScoreHeadshots, Kelmar",
        "Kelmar.Quests.QuestInstanceSecretMission, Kelmar",
        "Kelmar.Quests.QuestsCompletedCondition, Kelmar",
        "Kelmar.Rewards.PurchasePriceVirtualCurrency, Kelmar",
        "Kelmar.Rewards.SecretLevelReward.SecretLevelRewardInstance, Kelmar",
        "Kelmar.SecretGameFlowProgressSO, Kelmar",
        "Orvik.Conditions.RemoteConfig.RemoteConfigStringCondition, Orvik",
        "Orvik.Conditions.SharedCondition, Orvik",
        "Orvik.DataStructures.Observables.BaseTypes.OInt, Orvik",
        "Orvik.DataStructures.Observables.BaseTypes.OLong, Orvik",
        "Orvik.Offers.Definitions.PackOfferDefinition, Orvik",
        "Orvik.Offers.Definitions.VirtualCurrencyOfferDefinition, Orvik",
        "Orvik.Offers.OfferInstance, Orvik",
        "Orvik.Offers.VirtualCurrencyOfferInstance, Orvik",
        "Orvik.SpecialOffers.Impl.SpecialOfferDefinition, Orvik",
        "Orvik.Tutorials.CompletionFlags.IsTutorialFlagCompleted, Orvik",
    };
    for (const std::string saved : longNames) names.emplace(saved.substr(0, saved.find(',')), saved);

    const auto& binder = *Orvik::Saving::GlobalSaveSerializer().Binder;
    for (const auto& [name, saved] : names) {
        const Type* type = Type::Find(name);
        ASSERT_TRUE(type) << name;
        std::string module, shortName;
        binder.BindToName(*type, module, shortName);
        EXPECT_EQ(shortName + (module.empty() ? "" : ", " + module), saved);
        EXPECT_EQ(&binder.BindToType("AnyModule", shortName), type);
    }
    for (const Type* type : Type::All()) {
        const std::string name(type->Name());
        const bool isTestClass = name.find('.') == name.npos;  // only classes of the tests have no namespace
        EXPECT_TRUE(names.contains(name) || isTestClass || !CanBeNamedInSaves(*type))
            << name << " is a new class that save files can name: add it to the list above; its name can never change after that";
    }
    struct SameSavedName {
        static void Describe(TypeBuilder<SameSavedName>& type) { type.JsonName("lvlid"); }
    };
    EXPECT_THROW(RegisterType<SameSavedName>(), DuplicateKeyError) << "save files would be loaded as the wrong class";
}

TEST_F(GameSavesTest, ChangedSaveObjectsAreScheduledForSaving) {
    Load();
    WorldProgressSO& progress = SaveData::WorldProgress();
    const auto takeSavingTime = [&](SaveData::Storage& storage) {  // saves the storage, so that the next change is tested separately
        const SavingTime time = storage.CurrentSavingTime();
        storage.Save();
        return time;
    };
    progress.MainFlowProgress().SetCurrentLevelIndex(1);
    EXPECT_EQ(takeSavingTime(SaveData::WorldProgressDS()), SavingTime::ApplicationPaused);
    progress.SecretFlowProgress().RecordLevelFail(0);
    EXPECT_EQ(takeSavingTime(SaveData::WorldProgressDS()), SavingTime::EndOfFrame);
    auto& page = Content::Make<Kelmar::Vendors::VendorDefinition>();  // used as a comic page, because any definition with a save ID will do
    progress.Comics().GetComicData(page).Unlock();
    EXPECT_EQ(takeSavingTime(SaveData::WorldProgressDS()), SavingTime::EndOfFrame);

    ItemsDataSO& items = SaveData::ItemsData();
    int changes = 0;
    auto& outfit = items.GetItemStateData<Kelmar::Items::Outfits::OutfitStateData>("Hero");
    outfit.SignalOwnedStateChanged().AddListener([&] { ++changes; });
    EXPECT_EQ(takeSavingTime(SaveData::ItemsDataDS()), SavingTime::None);
    outfit.SetIsTempOwned(true);
    outfit.SetIsTempOwned(false);
    outfit.SetIsOwned(true);
    outfit.SetIsTempOwned(true);
    outfit.SetIsOwned(true);
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(takeSavingTime(SaveData::ItemsDataDS()), SavingTime::EndOfFrame);
    items.SetLuckyDrawHasWonOnFirstRoll(false);
    EXPECT_EQ(takeSavingTime(SaveData::ItemsDataDS()), SavingTime::ApplicationPaused);

    AppDataSO& app = SaveData::AppData();
    app.SetMuteMusic(app.MuteMusic());
    EXPECT_EQ(takeSavingTime(SaveData::AppDataDS()), SavingTime::EndOfFrame) << "setting the same value schedules a save, too";
    app.SetFlag("vib", true);
    EXPECT_EQ(takeSavingTime(SaveData::AppDataDS()), SavingTime::EndOfFrame);
    EXPECT_TRUE(app.TryRegisterPlayedVersion(Version(1, 2, 3, 4)));
    takeSavingTime(SaveData::AppDataDS());
    EXPECT_FALSE(app.TryRegisterPlayedVersion(Version(1, 2, 3, 4)));
    EXPECT_EQ(takeSavingTime(SaveData::AppDataDS()), SavingTime::None);

    Restart();
    Load();
    SaveData::WorldProgress().Comics().GetComicData(Content::Make<Kelmar::Vendors::VendorDefinition>()).SetIsNew(false);
    EXPECT_EQ(SaveData::WorldProgressDS().CurrentSavingTime(), SavingTime::EndOfFrame) << "a page that was loaded schedules saves, too";
}

TEST_F(GameSavesTest, FailedLevelsAndMetVendorsAreRecorded) {
    Load();
    WorldProgressSO& progress = SaveData::WorldProgress();
    for (const int level : {4, 4, 4, 7}) progress.RecordLevelFail(LevelIdentifierDefault(level, 1));
    progress.RecordLevelFail(LevelIdentifierSecret(2));
    int level = 0, count = 0;
    progress.MainFlowProgress().GetLastFailedLevel(level, count);
    EXPECT_EQ(std::pair(level, count), std::pair(7, 1));
    progress.SecretFlowProgress().GetLastFailedLevel(level, count);
    EXPECT_EQ(std::pair(level, count), std::pair(2, 1));
    EXPECT_EQ(progress.RunsFailedCount(), 5);
    EXPECT_EQ(LevelIdentifierDefault(4, 1).ToText(), "Level W2 L5");
    EXPECT_EQ(LevelIdentifierSecret(0).ToText(), "SecretLevel1");

    const Ref<Kelmar::Vendors::VendorDefinition> farVendor = Content::Load<Kelmar::Vendors::VendorDefinition>("Saving/FarVendor");
    const Ref<Kelmar::Vendors::VendorDefinition> nearVendor = Content::Load<Kelmar::Vendors::VendorDefinition>("Saving/NearVendor");
    EXPECT_FALSE(nearVendor->IsReady(3));
    EXPECT_TRUE(nearVendor->IsReady(4));
    farVendor->RecordOccurrence(10);
    nearVendor->RecordOccurrence(10);
    EXPECT_EQ(progress.GetGlobalVendorCooldownLevel(), 13) << "the second vendor, whose cooldown is shorter, must not reduce it";
    EXPECT_TRUE(nearVendor->IsReady(10)) << "a level that is built again must keep its vendor";
    EXPECT_FALSE(nearVendor->IsReady(12));
    EXPECT_TRUE(nearVendor->IsReady(13));
    EXPECT_EQ(progress.GetLastVendorOccurrence("far"), 10);
    EXPECT_EQ(progress.GetLastVendorOccurrence("other"), 0);
}

class TestFeature : public Kelmar::Entities::FeatureSystem::AFeatureDefinition {
public:
    static void Describe(TypeBuilder<TestFeature>& type) { type.Base<AFeatureDefinition>(); }
    bool CheckCurrentState() const override { return IsReached; }
    bool IsReached = true;
};

TEST_F(GameSavesTest, AFeatureIsNewOnceItIsUnlocked) {
    RegisterType<TestFeature>();
    auto& feature = Content::Make<TestFeature>();
    std::string signals;
    feature.SignalUnlockedStateChanged.AddListener([&](bool unlocked) { signals += unlocked ? "+" : "-"; });
    EXPECT_FALSE(feature.Unlocked());
    Load();
    feature.Initialize();
    EXPECT_TRUE(feature.Unlocked() && feature.IsNew());
    feature.SetIsNew(false);
    feature.Initialize();
    EXPECT_FALSE(feature.IsNew());
    feature.SignalOnNotificationStateChanged().AddListener([&] { signals += "!"; });
    feature.SetIsNotificationActive(true);
    feature.SetIsNotificationActive(true);
    feature.IsReached = false;
    feature.Initialize();
    EXPECT_FALSE(feature.Unlocked());
    EXPECT_EQ(signals, "+!-");
}

}  // namespace
