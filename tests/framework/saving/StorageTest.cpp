#include <gtest/gtest.h>

#include <fstream>
#include <latch>
#include <thread>

#include "engine/core/Error.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"
#include "engine/platform/UnsavedWarning.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/DefinitionsTranslatorUtils.h"
#include "framework/saving/JSDataStorage.h"
#include "framework/saving/LoadingUtility.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/conditions/Conditions.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::Saving;
using namespace Orvik::Saving::Dirty;
using Orvik::Conditions::SharedConditionSO;

namespace {

struct Prize {
    static void Describe(TypeBuilder<Prize>& type) { type.JsonName("testPrize").Json<&Prize::Worth>("w"); }
    virtual ~Prize() = default;
    int Worth = 1;
};
struct BigPrize : Prize {
    static void Describe(TypeBuilder<BigPrize>& type) { type.Base<Prize>().JsonName("testBigPrize").Json<&BigPrize::Size>("s"); }
    int Size = 2;
};

class WalletSO : public AJsonSaveObjectDirty {
public:
    static void Describe(TypeBuilder<WalletSO>& type) {
        type.Base<AJsonSaveObjectDirty>().Json<&WalletSO::Gold>("g").Json<&WalletSO::Prizes>("p").Json<&WalletSO::Name>("n");
    }
    void WriteDefaults() override {
        Gold = 10;
        Prizes.clear();
        Name = "nobody";
    }
    void OnLoaded() override { ++Loads; }
    int Gold = 0, Loads = 0;
    std::vector<std::shared_ptr<Prize>> Prizes;
    std::string Name;
};
using Storage = JsonDataStorageDirty<WalletSO>;

struct StorageTest : testing::Test {
    StorageTest() {
        RegisterType<Prize>();
        RegisterType<BigPrize>();
        SceneObject::Make("Game").Add<Core::DefaultGame>();
    }
    static std::string SavedText() { return Files::ReadText(ADataStorage::GetFilePath("wallet", "dat")).value_or("none"); }
    static void WriteSaveFile(std::string_view text) { Files::WriteText(ADataStorage::GetFilePath("wallet", "dat"), text); }
    static bool HasBackup() { return std::filesystem::exists(ADataStorage::GetFilePath("wallet", "bkp")); }
    TemporaryDataFolder Folder;
    TestWorld World;
};

TEST_F(StorageTest, AFirstStartHasDefaultsAndWritesNothing) {
    Storage storage("wallet", "", true);
    EXPECT_FALSE(storage.SaveFileExists());
    EXPECT_EQ(storage.Data().Gold, 10);
    EXPECT_EQ(storage.Data().Loads, 1);
    EXPECT_EQ(SavedText(), "none");
}

TEST_F(StorageTest, LoadingAndSavingAgainWritesTheSameBytes) {
    {
        Storage storage("wallet", "abcd", true);
        storage.Data().Gold = 77;
        storage.Data().Prizes = {std::make_shared<BigPrize>(), std::make_shared<Prize>()};
        EXPECT_TRUE(storage.Data().Save());
    }
    const std::string written = SavedText();
    EXPECT_EQ(written.find('"'), std::string::npos) << "the file must be encrypted";
    WriteSaveFile(written + "\r\n");  // some editors append a line break
    Storage storage("wallet", "abcd", false);
    WalletSO& wallet = storage.Data();
    storage.Load();
    EXPECT_EQ(&wallet, &storage.Data()) << "loading must fill the existing object, because others refer to it";
    EXPECT_EQ(wallet.Gold, 77);
    ASSERT_EQ(wallet.Prizes.size(), 2u);
    EXPECT_NE(dynamic_cast<BigPrize*>(wallet.Prizes[0].get()), nullptr);
    storage.Save();
    EXPECT_EQ(SavedText(), written);

    storage.Dispose();
    EXPECT_FALSE(storage.Save());
    Storage storageWithOtherKey("wallet", "abce", true);
    EXPECT_FALSE(storageWithOtherKey.FileDecrypted());
    EXPECT_EQ(storageWithOtherKey.Data().Gold, 10);
    EXPECT_TRUE(HasBackup());
    EXPECT_EQ(SavedText(), written) << "the unreadable file stays until the next save";
}

TEST_F(StorageTest, LoadsTheReadablePartOfADamagedFile) {
    struct Case {
        const char *Json, *Name;
        int Gold;
        std::size_t PrizeCount;
        bool IsDamaged;  // whether a backup and a warning are expected
    };
    const Case cases[] = {
        {"", "nobody", 10, 0, false},
        {R"({"n":"Ann"})", "Ann", 10, 0, false},
        {R"({"g":5,"unknown":[{}],"n":"Ann"})", "Ann", 5, 0, false},
        {R"({"g":5,"p":[{"$type":"testBigPrize"},{"$type":"gone","w":[1]},{}],"n":"Ann"})", "Ann", 5, 2, false},
        {R"({"g":5,"p":7,"n":"Ann"})", "Ann", 5, 0, true},
        {R"({"g":5,"p":[{"w":"x"},7,{"$type":"testBigPrize","s":[],"w":3}],"n":"Ann"})", "Ann", 5, 2, true},
        {R"({"g":5,"n":"An)", "nobody", 5, 0, true},
        {R"({"g":5000000000,"n":"Ann"})", "Ann", 10, 0, true},
        {"no JSON", "nobody", 10, 0, true},
    };
    for (const Case& test : cases) {
        std::filesystem::remove(ADataStorage::GetFilePath("wallet", "bkp"));
        WriteSaveFile(test.Json);
        World.ConsumeWarnings();
        Storage storage("wallet", "", true);
        EXPECT_EQ(storage.Data().Gold, test.Gold) << test.Json;
        EXPECT_EQ(storage.Data().Name, test.Name) << test.Json;
        EXPECT_EQ(storage.Data().Prizes.size(), test.PrizeCount) << test.Json;
        EXPECT_EQ(HasBackup(), test.IsDamaged) << test.Json;
        EXPECT_EQ(!World.ConsumeWarnings().empty(), test.IsDamaged) << test.Json;
    }
}

TEST_F(StorageTest, OldClassNamesCanBeLoadedAndUnknownNamesCanBeReported) {
    Instantiate(Content::Load<SceneObject>("Saving/OldNames"));
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "one of the aliases refers to an unknown class";
    WriteSaveFile(R"({"p":[{"$type":"oldPrize","w":3},{"$type":"oldBigPrize, Elsewhere"}],"gone":1,"n":"Ann"})");
    {
        Storage storage("wallet", "", true);
        ASSERT_EQ(storage.Data().Prizes.size(), 2u);
        EXPECT_EQ(storage.Data().Prizes[0]->Worth, 3);
        EXPECT_EQ(storage.Data().Name, "Ann");
        EXPECT_TRUE(World.HasLogged("Could not find member 'gone'"));
        EXPECT_NE(storage.ExternalSaveData(true, false).find(R"("$type":"testBigPrize")"), std::string::npos);
        EXPECT_FALSE(HasBackup());
    }
    WriteSaveFile(R"({"p":[{"$type":"neverWas"}],"n":"Ann"})");
    Storage storage("wallet", "", true);
    EXPECT_TRUE(storage.Data().Prizes.empty());
    EXPECT_EQ(storage.Data().Name, "Ann");
    EXPECT_TRUE(HasBackup());
}

struct Shelf {
    static void Describe(TypeBuilder<Shelf>& type) { type.Json<&Shelf::Known>("k").Json<&Shelf::Unknown>("u"); }
    Ref<SharedConditionSO> Known, Unknown;
};

class ShelfSO : public AJsonSaveObjectDirty {
public:
    static void Describe(TypeBuilder<ShelfSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&ShelfSO::Known>("k"); }
    void WriteDefaults() override { Known = nullptr; }
    Ref<SharedConditionSO> Known;
};

TEST_F(StorageTest, AssetsWithoutASaveIdAreSavedByTheirGuid) {
    DataAssetDictionary& dictionary = GlobalSaveSerializer().AssetConverter->Dictionary;
    Shelf shelf{&Content::Make<SharedConditionSO>(), &Content::Make<SharedConditionSO>()};
    dictionary.AddEntry("guid", shelf.Known);
    dictionary.AddEntry("second", shelf.Known);
    EXPECT_THROW(dictionary.AddEntry("guid", shelf.Unknown), DuplicateKeyError);
    const std::string text = JsonDataStorageUtils::Serialize(shelf);
    EXPECT_EQ(text, R"({"k":"guid","u":null})");
    EXPECT_EQ(JsonDataStorageUtils::Deserialize<Shelf>(text).Known, shelf.Known);

    const auto customDictionary = std::make_shared<DataAssetDictionary>();
    customDictionary->AddEntry("here", shelf.Known);
    JsonDataStorageDirty<ShelfSO> storage("shelf", "", customDictionary, false);
    storage.Data().Known = shelf.Known;
    EXPECT_EQ(storage.ExternalSaveData(true, false), R"({"k":"here"})");
    EXPECT_EQ(JsonDataStorageUtils::Serialize(shelf, false, customDictionary.get()), R"({"k":"here","u":null})");
    EXPECT_EQ(JsonDataStorageUtils::Deserialize<Shelf>(R"({"k":"here"})", customDictionary.get()).Known, shelf.Known);
    EXPECT_EQ(dictionary.Find("guid"), shelf.Known.Get()) << "the global dictionary must be in use again";
    EXPECT_TRUE(dictionary.RemoveEntry(shelf.Known));
    EXPECT_FALSE(dictionary.RemoveEntry("guid"));
    EXPECT_FALSE(JsonDataStorageUtils::Deserialize<Shelf>(text).Known);
}

TEST_F(StorageTest, AClassThatIsKnownOnlyAtRunTimeCanBeSerialized) {
    const Type& type = TypeOf<BigPrize>();
    const std::shared_ptr<void> prize = JsonDataStorageUtils::Deserialize(R"({"w":5,"s":6})", type);
    EXPECT_EQ(static_cast<BigPrize*>(prize.get())->Size, 6);
    EXPECT_EQ(JsonDataStorageUtils::Serialize(prize.get(), type), R"({"w":5,"s":6})");
}

TEST(StandardPathsTest, TheFolderCanContainTheCompanyName) {
    const TemporaryDataFolder folder;
    const Host host({.ProductName = "Product", .CompanyName = "Com/pany", .Display = HostDisplay::None}, [](double) {});
    const auto productFolder = StandardPaths::SaveDataDirectory();
    StandardPaths::IncludeCompanyName = true;
    const auto companyFolder = StandardPaths::SaveDataDirectory();
    StandardPaths::IncludeCompanyName = false;
    EXPECT_EQ(StandardPaths::SaveDataDirectory(), productFolder);
    EXPECT_EQ(companyFolder, productFolder.parent_path() / "Com_pany" / "Product");
    EXPECT_TRUE(std::filesystem::is_directory(companyFolder));
}

TEST_F(StorageTest, AFolderInPlaceOfTheFileIsMovedToTheBackup) {
    const auto file = ADataStorage::GetFilePath("wallet", "dat");
    std::filesystem::create_directories(file / "a folder");
    Storage storage("wallet", "ab", true);
    EXPECT_EQ(storage.Data().Gold, 10);
    EXPECT_TRUE(storage.SaveFileExists());
    EXPECT_TRUE(std::filesystem::is_directory(file)) << "the folder must stay until the next save";
    EXPECT_TRUE(storage.Save());
    EXPECT_TRUE(std::filesystem::is_regular_file(file));
    EXPECT_TRUE(HasBackup());
}

TEST_F(StorageTest, TheDirtyFlagDeterminesWhenAStorageIsWritten) {
    Storage storage("wallet", "", true);
    const auto change = [&](int gold, DirtyFlag flag) {
        storage.Data().Gold = gold;
        storage.SetDirty(flag);
    };
    const auto isWritten = [&](int gold) { return SavedText().find("\"g\":" + std::to_string(gold)) != std::string::npos; };
    change(1, DirtyFlag::Immediate);
    EXPECT_TRUE(isWritten(1));
    EXPECT_FALSE(storage.IsDirty());

    change(2, DirtyFlag::OnEndOfFrame);
    change(3, DirtyFlag::WithinOneSecond);
    EXPECT_EQ(storage.CurrentSavingTime(), SavingTime::EndOfFrame);
    World.RunFrame();
    EXPECT_TRUE(isWritten(3));

    change(4, DirtyFlag::WithinOneSecond);
    World.RunFor(0.9);
    EXPECT_TRUE(isWritten(3));
    World.RunFor(0.2);
    EXPECT_TRUE(isWritten(4));

    change(5, DirtyFlag::Manual);
    SavingManager::Instance()->OnApplicationPause(true);
    EXPECT_TRUE(isWritten(4));
    EXPECT_TRUE(storage.IsDirty());

    change(6, DirtyFlag::OnPause);
    SavingManager::Instance()->OnApplicationPause(false);
    EXPECT_TRUE(isWritten(4));
    SavingManager::Instance()->OnApplicationPause(true);
    EXPECT_TRUE(isWritten(6));

    change(7, DirtyFlag::OnEndOfFrame);
    SavingManager::Instance()->OnApplicationQuit();
    EXPECT_TRUE(isWritten(7)) << "quitting also writes what was scheduled for the end of the frame";
    EXPECT_EQ(SavingManager::Instance(), nullptr);
}

TEST_F(StorageTest, APauseLeavesSavesForTheEndOfTheFrameToTheFrame) {
    Storage second("second", "", true), pause("pause", "", true), frame("frame", "", true), manual("manual", "", true);
    const auto writtenFiles = [] {
        std::string names;
        for (const char* name : {"second", "pause", "frame", "manual"})
            if (ADataStorage::Exists(name, "dat")) names += std::string(name) + ' ';
        return names;
    };
    manual.SetDirty(DirtyFlag::Manual);
    frame.SetDirty(DirtyFlag::OnEndOfFrame);
    pause.SetDirty(DirtyFlag::OnPause);
    second.SetDirty(DirtyFlag::WithinOneSecond);
    Application::SignalPaused().Dispatch(true);
    EXPECT_EQ(writtenFiles(), "second pause ");
    World.RunFrame();
    EXPECT_EQ(writtenFiles(), "second pause frame ");
    Application::SignalQuitting().Dispatch();
    EXPECT_EQ(writtenFiles(), "second pause frame ");
}

TEST_F(StorageTest, AFailedWriteIsRepeatedUntilItSucceeds) {
    Storage storage("wallet", "", true);
    const auto file = ADataStorage::GetFilePath("wallet", "dat");
    const Callback<void()> saveRequests[] = {[&] { storage.SetDirty(DirtyFlag::Immediate); }, [&] { EXPECT_TRUE(storage.Data().Save()); },
                                             [&] { EXPECT_FALSE(storage.Save()); }, [&] { storage.SaveAsync({}); }};
    for (const Callback<void()>& requestSave : saveRequests) {
        std::filesystem::remove(file);
        std::filesystem::create_directories(file / "in the way");
        requestSave();
        EXPECT_TRUE(World.RunUntil([&] { return storage.IsDirty(); }, 0.001));
        World.RunFor(1.2);
        EXPECT_TRUE(storage.IsDirty());
        EXPECT_NE(PersistentSavingError(0), "");
        EXPECT_EQ(PersistentSavingError(10), "") << "short failures must not be reported to the player";
        std::filesystem::remove_all(file);
        World.RunFor(1.2);
        EXPECT_FALSE(storage.IsDirty());
        EXPECT_EQ(PersistentSavingError(0), "");
        EXPECT_NE(SavedText(), "none");
    }
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(StorageTest, ADataFolderThatIsDeletedDuringPlayIsRestoredCompletely) {
    Storage coins("coins", "ab", true), items("wallet", "cd", true), neverSaved("never", "", true);
    coins.Data().Gold = items.Data().Gold = 5;
    coins.Save();
    items.Save();
    std::filesystem::remove_all(Folder.Path());
    coins.SetDirty(DirtyFlag::OnPause);
    Application::SignalQuitting().Dispatch();
    ResetStaticState();
    EXPECT_EQ(Storage("coins", "ab", true).Data().Gold, 5);
    EXPECT_EQ(Storage("wallet", "cd", true).Data().Gold, 5);
    EXPECT_FALSE(ADataStorage::Exists("never", "dat"));
}

TEST_F(StorageTest, FilesThatAreDeletedDuringPlayAreSoonRestored) {
    Storage coins("coins", "ab", true);
    coins.Data().Gold = 5;
    coins.Save();
    for (const std::vector<const char*>& deleted : {std::vector{"device-id", "device-id.bkp"}, {"coins.dat"}}) {
        for (const char* file : deleted) std::filesystem::remove(Folder.Path() / file);
        World.RunFor(1.2);
        for (const char* file : deleted) EXPECT_TRUE(std::filesystem::exists(Folder.Path() / file)) << file;
    }
}

TEST_F(StorageTest, ProgressIsRestoredTogetherWithTheDeviceIdentifier) {
    const auto restartAndReplaceGold = [](int newGold) {
        ResetStaticState();
        Storage coins("coins", "ab", true);
        const int loadedGold = coins.Data().Gold;
        coins.Data().Gold = newGold;
        coins.Save();
        return loadedGold;
    };
    restartAndReplaceGold(5);
    const auto identifier = Files::ReadText(Folder.Path() / "device-id");
    for (const char* file : {"device-id", "device-id.bkp"}) std::filesystem::remove(Folder.Path() / file);
    EXPECT_EQ(restartAndReplaceGold(7), 10) << "without the identifier, the file cannot be decrypted";
    Files::WriteText(Folder.Path() / "device-id", *identifier);
    EXPECT_EQ(restartAndReplaceGold(8), 5);
    EXPECT_EQ(restartAndReplaceGold(9), 8);
    Files::WriteText(Folder.Path() / "coins.dat", "damaged");
    EXPECT_EQ(restartAndReplaceGold(1), 10) << "an old backup must not be restored beside newer files";
}

TEST_F(StorageTest, AFileThatWasNeverLoadedIsBackedUpBeforeItIsOverwritten) {
    WriteSaveFile(R"({"g":77})");
    Storage storage("wallet", "", false);
    storage.Data().Save();
    EXPECT_TRUE(HasBackup());
    EXPECT_EQ(Files::ReadText(ADataStorage::GetFilePath("wallet", "bkp")), R"({"g":77})");
}

TEST_F(StorageTest, ALoadCanCreateANewSaveObject) {
    for (const char* key : {"", "ab"}) {  // the unencrypted file can be read only without a key
        WriteSaveFile(R"({"g":77})");
        Storage storage("wallet", key, false);
        const std::shared_ptr<WalletSO> oldObject = storage.SharedData();
        oldObject->Gold = 5;
        oldObject->SetDirty(DirtyFlag::WithinOneSecond);
        storage.Load(false);
        EXPECT_NE(storage.SharedData(), oldObject);
        EXPECT_EQ(storage.CurrentSavingTime(), SavingTime::None) << "the save of the old object must be cancelled";
        EXPECT_EQ(storage.Data().Gold, *key ? 10 : 77);
        EXPECT_FALSE(oldObject->Save());
        EXPECT_TRUE(storage.Data().Save());
    }
}

TEST_F(StorageTest, AFailingWriteIsRepeatedAndDoesNotPreventOthers) {
    Storage bad("missing/../wallet2", "", true), good("wallet", "", true);
    const auto folder = StandardPaths::SaveDataDirectory() / "wallet2.dat";
    std::filesystem::create_directories(folder / "in the way");
    bad.Data().Gold = good.Data().Gold = 5;
    bad.SetDirty(DirtyFlag::OnEndOfFrame);
    good.SetDirty(DirtyFlag::OnEndOfFrame);
    World.RunFrame();
    EXPECT_NE(SavedText(), "none");
    EXPECT_TRUE(bad.IsDirty());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    good.SetDirty(DirtyFlag::OnEndOfFrame);
    World.RunFrame();
    EXPECT_NE(PersistentSavingError(1e-9), "") << "successful writes of other files must not restart the time since the first failure";
    std::filesystem::remove_all(folder);
    World.RunFor(1.2);
    EXPECT_FALSE(bad.IsDirty());
    EXPECT_EQ(PersistentSavingError(0), "");
}

TEST_F(StorageTest, LoadsAndSavesOnAWorkerThread) {
    Storage storage("wallet", "ab", false);
    std::latch loaded(1), saved(1);
    std::atomic<bool> isSaveAccepted = false;
    EXPECT_TRUE(storage.LoadAsync([&](ISavableObject&) {
        isSaveAccepted = storage.SaveAsync([&](ISavableObject&) { saved.count_down(); });
        EXPECT_FALSE(storage.LoadAsync({})) << "only one task can be waiting";
        loaded.count_down();
        throw FormatError("an error in a callback");
    }));
    loaded.wait();
    saved.wait();
    EXPECT_TRUE(isSaveAccepted);
    EXPECT_FALSE(storage.SaveFileExists());
    EXPECT_NE(SavedText(), "none");
}

TEST_F(StorageTest, AChangeDuringAnAsynchronousSaveIsScheduledForSaving) {
    Storage storage("wallet", "ab", false);
    std::latch saved(1);
    storage.Data().SetDirty(DirtyFlag::OnPause);
    {
        const std::lock_guard lock(storage.Data().Lock);  // keeps the worker from serializing the object before the change below
        storage.SaveAsync([&](ISavableObject&) { saved.count_down(); });
        for (int i = 0; i < 5000 && storage.IsDirty(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_FALSE(storage.IsDirty()) << "the flag must be cleared before serializing, or the next change would be lost";
        storage.Data().SetDirty(DirtyFlag::OnPause);
    }
    saved.wait();
    EXPECT_TRUE(storage.IsDirty()) << "the saved text may not contain the change";
}

TEST_F(StorageTest, StoragesAreLoadedOneAfterTheOther) {
    WriteSaveFile(R"({"g":77})");
    Storage existing("wallet", "", false), fresh("fresh", "", false), last("last", "", false);
    std::string order;
    std::latch unfinishedLoads(3);
    for (Storage* storage : {&fresh, &existing, &last}) {
        LoadingUtility::Load(*storage, [&, storage](ISavableObject&) {
            order += storage->SaveID() + std::to_string(LoadingUtility::NumProcessesRunning()) + ' ';
            unfinishedLoads.count_down();
            if (storage == &existing) throw FormatError("an error in a callback");
        });
    }
    unfinishedLoads.wait();
    EXPECT_EQ(order, "fresh1 wallet1 last1 ");
    EXPECT_EQ(existing.Data().Gold, 77);
    EXPECT_TRUE(ADataStorage::Exists("fresh", "dat")) << "a missing file must be created with default values";
    EXPECT_TRUE(World.RunUntil([] { return LoadingUtility::NumProcessesRunning() == 0; }, 0.001));
}

TEST_F(StorageTest, APlainStructCanBeStored) {
    {
        JSDataStorage<Prize> storage("prize", "ab");
        EXPECT_FALSE(storage.Load());
        storage.Data().Worth = 9;
        EXPECT_TRUE(storage.Save());
        EXPECT_THROW(storage.SaveAsync({}), NotImplementedError);
    }
    EXPECT_EQ(JSDataStorage<Prize>("prize", "ab").Data().Worth, 9);
    EXPECT_EQ(JSDataStorage<Prize>("prize", "ac").Data().Worth, 1);
}

TEST_F(StorageTest, AFileCanBeReadWithoutChangingTheSaveObject) {
    {
        Storage writer("wallet", "ab", true);
        writer.Data().Name = "Ann";
        writer.Save();
    }
    Storage storage("wallet", "ab", false);
    EXPECT_EQ(storage.PreloadStringValue("n"), "Ann");
    EXPECT_EQ(storage.PreloadStringValue("g"), std::nullopt);
    EXPECT_NE(storage.DirectLoad()->find("Ann"), std::string::npos);
    EXPECT_EQ(storage.Data().Name, "nobody");
    EXPECT_EQ(Storage("wallet", "ac", false).DirectLoad(), std::nullopt);
    EXPECT_FALSE(HasBackup());
}

TEST_F(StorageTest, SettingTheDirtyFlagDuringConstructionIsAnError) {
    class EarlySO : public WalletSO {
    public:
        static void Describe(TypeBuilder<EarlySO>& type) { type.Base<WalletSO>(); }
        void WriteDefaults() override { SetDirty(DirtyFlag::OnPause); }
    };
    EXPECT_THROW(JsonDataStorageDirty<EarlySO>("early", "", false), InvalidOperationError);
}

class Outfit : public DefinitionTranslation::SavedDefinition {
public:
    static void Describe(TypeBuilder<Outfit>& type) { type.Base<SavedDefinition>(); }
};
class Outfits : public DefinitionTranslation::ADefinitionsTranslator<Outfit> {
public:
    static void Describe(TypeBuilder<Outfits>& type) { type.Base<ADefinitionsTranslator<Outfit>>(); }
};
struct Wardrobe {
    static void Describe(TypeBuilder<Wardrobe>& type) { type.Json<&Wardrobe::Worn>("w").Json<&Wardrobe::Owned>("o"); }
    Ref<Outfit> Worn;
    std::vector<Ref<Outfit>> Owned;
};

TEST_F(StorageTest, DefinitionsAreSavedByTheirIds) {
    RegisterType<Outfit>();
    RegisterType<Outfits>();
    const Ref<Outfits> outfits = Content::Load<Outfits>("Saving/Outfits");
    ASSERT_TRUE(outfits);
    EXPECT_EQ(World.ConsumeWarnings(),
              std::vector<std::string>{"Saving/Outfits.json:1: Outfits._Definitions[0]: a definition is expected"});
    const std::string text = R"({"w":"red","o":["gone","red","gone"]})";
    const auto wardrobe = JsonDataStorageUtils::Deserialize<Wardrobe>(text);
    EXPECT_EQ(wardrobe.Worn, outfits->Definitions().front());
    ASSERT_EQ(wardrobe.Owned.size(), 3u);
    EXPECT_FALSE(wardrobe.Owned[0]->IsValid());
    EXPECT_EQ(wardrobe.Owned[0], wardrobe.Owned[2]);
    EXPECT_EQ(JsonDataStorageUtils::Serialize(wardrobe), text);
    JsonSerializer otherSerializer;
    EXPECT_TRUE(DefinitionTranslation::DefinitionsTranslatorUtils::AddConverterIfNotAvailable(outfits->GetConverter(), otherSerializer));
    EXPECT_FALSE(DefinitionTranslation::DefinitionsTranslatorUtils::AddConverterIfNotAvailable(outfits->GetConverter(), otherSerializer));
    EXPECT_EQ(otherSerializer.Write(wardrobe), text);
    DefinitionTranslation::DefinitionsTranslatorUtils::AddConvertersToSerializer(otherSerializer);
    Outfit* found = nullptr;
    EXPECT_TRUE(outfits->TryGetDefinition("red", found));
    EXPECT_FALSE(outfits->TryGetDefinition("gone", found));
}

}  // namespace
