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
    static std::string FileText() { return Files::ReadText(ADataStorage::GetFilePath("wallet", "dat")).value_or("none"); }
    static void PutFile(std::string_view text) { Files::WriteText(ADataStorage::GetFilePath("wallet", "dat"), text); }
    static bool HasBackup() { return std::filesystem::exists(ADataStorage::GetFilePath("wallet", "bkp")); }
    TemporaryDataFolder Folder;
    TestWorld World;
};

TEST_F(StorageTest, AFirstStartHasDefaultsAndWritesNothing) {
    Storage storage("wallet", "", true);
    EXPECT_FALSE(storage.SaveFileExists());
    EXPECT_EQ(storage.Data().Gold, 10);
    EXPECT_EQ(storage.Data().Loads, 1);
    EXPECT_EQ(FileText(), "none");
}

TEST_F(StorageTest, WhatOneRunWritesTheNextReadsByteForByte) {
    {
        Storage storage("wallet", "abcd", true);
        storage.Data().Gold = 77;
        storage.Data().Prizes = {std::make_shared<BigPrize>(), std::make_shared<Prize>()};
        EXPECT_TRUE(storage.Data().Save());
    }
    const std::string written = FileText();
    EXPECT_EQ(written.find('"'), std::string::npos) << "enciphered";
    PutFile(written + "\r\n");  // as an editor does
    Storage storage("wallet", "abcd", false);
    WalletSO& kept = storage.Data();
    storage.Load();
    EXPECT_EQ(&kept, &storage.Data()) << "the object that callers hold is the one that is filled";
    EXPECT_EQ(kept.Gold, 77);
    ASSERT_EQ(kept.Prizes.size(), 2u);
    EXPECT_NE(dynamic_cast<BigPrize*>(kept.Prizes[0].get()), nullptr);
    storage.Save();
    EXPECT_EQ(FileText(), written);

    storage.Dispose();
    EXPECT_FALSE(storage.Save());
    Storage other("wallet", "abce", true);
    EXPECT_FALSE(other.FileDecrypted());
    EXPECT_EQ(other.Data().Gold, 10);
    EXPECT_TRUE(HasBackup());
    EXPECT_EQ(FileText(), written) << "the unreadable file stays until the next save";
}

TEST_F(StorageTest, ReadsWhatCanBeRead) {
    struct Case {
        const char *Text, *Name;
        int Gold;
        std::size_t Prizes;
        bool Backup;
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
    for (const Case& each : cases) {
        std::filesystem::remove(ADataStorage::GetFilePath("wallet", "bkp"));
        PutFile(each.Text);
        World.ConsumeWarnings();
        Storage storage("wallet", "", true);
        EXPECT_EQ(storage.Data().Gold, each.Gold) << each.Text;
        EXPECT_EQ(storage.Data().Name, each.Name) << each.Text;
        EXPECT_EQ(storage.Data().Prizes.size(), each.Prizes) << each.Text;
        EXPECT_EQ(HasBackup(), each.Backup) << each.Text;
        EXPECT_EQ(!World.ConsumeWarnings().empty(), each.Backup) << each.Text;
    }
}

TEST_F(StorageTest, OldNamesOfClassesStayReadableAndReadingCanBeStrict) {
    Instantiate(Content::Load<SceneObject>("Saving/OldNames"));
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "one stands for a name that never was";
    PutFile(R"({"p":[{"$type":"oldPrize","w":3},{"$type":"oldBigPrize, Elsewhere"}],"gone":1,"n":"Ann"})");
    {
        Storage storage("wallet", "", true);
        ASSERT_EQ(storage.Data().Prizes.size(), 2u);
        EXPECT_EQ(storage.Data().Prizes[0]->Worth, 3);
        EXPECT_EQ(storage.Data().Name, "Ann");
        EXPECT_TRUE(World.HasLogged("Could not find member 'gone'"));
        EXPECT_NE(storage.ExternalSaveData(true, false).find(R"("$type":"testBigPrize")"), std::string::npos);
        EXPECT_FALSE(HasBackup());
    }
    PutFile(R"({"p":[{"$type":"neverWas"}],"n":"Ann"})");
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

TEST_F(StorageTest, OtherAssetsAreSavedByTheirGuidsIfTheyHaveOne) {
    DataAssetDictionary& dictionary = GlobalSaveSerializer().AssetConverter->Dictionary;
    Shelf shelf{&Content::Make<SharedConditionSO>(), &Content::Make<SharedConditionSO>()};
    dictionary.AddEntry("guid", shelf.Known);
    dictionary.AddEntry("second", shelf.Known);
    EXPECT_THROW(dictionary.AddEntry("guid", shelf.Unknown), DuplicateKeyError);
    const std::string text = JsonDataStorageUtils::Serialize(shelf);
    EXPECT_EQ(text, R"({"k":"guid","u":null})");
    EXPECT_EQ(JsonDataStorageUtils::Deserialize<Shelf>(text).Known, shelf.Known);
    const auto own = std::make_shared<DataAssetDictionary>();
    own->AddEntry("here", shelf.Known);
    JsonDataStorageDirty<ShelfSO> storage("shelf", "", own, false);
    storage.Data().Known = shelf.Known;
    EXPECT_EQ(storage.ExternalSaveData(true, false), R"({"k":"here"})");
    EXPECT_EQ(JsonDataStorageUtils::Serialize(shelf, false, own.get()), R"({"k":"here","u":null})");
    EXPECT_EQ(JsonDataStorageUtils::Deserialize<Shelf>(R"({"k":"here"})", own.get()).Known, shelf.Known);
    EXPECT_EQ(dictionary.Find("guid"), shelf.Known.Get()) << "the global one is back";
    EXPECT_TRUE(dictionary.RemoveEntry(shelf.Known));
    EXPECT_FALSE(dictionary.RemoveEntry("guid"));
    EXPECT_FALSE(JsonDataStorageUtils::Deserialize<Shelf>(text).Known);
}

TEST_F(StorageTest, TextsOfAClassThatIsKnownOnlyAtRunTime) {
    const Type& type = TypeOf<BigPrize>();
    const std::shared_ptr<void> made = JsonDataStorageUtils::Deserialize(R"({"w":5,"s":6})", type);
    EXPECT_EQ(static_cast<BigPrize*>(made.get())->Size, 6);
    EXPECT_EQ(JsonDataStorageUtils::Serialize(made.get(), type), R"({"w":5,"s":6})");
}

TEST(StandardPathsTest, TheFolderMayCarryTheCompanysName) {
    const TemporaryDataFolder folder;
    const Host host({.ProductName = "Product", .CompanyName = "Com/pany", .Display = HostDisplay::None}, [](double) {});
    const auto usual = StandardPaths::SaveDataDirectory();
    StandardPaths::IncludeCompanyName = true;
    const auto longer = StandardPaths::SaveDataDirectory();
    StandardPaths::IncludeCompanyName = false;
    EXPECT_EQ(StandardPaths::SaveDataDirectory(), usual);
    EXPECT_EQ(longer, usual.parent_path() / "Com_pany" / "Product");
    EXPECT_TRUE(std::filesystem::is_directory(longer));
}

TEST_F(StorageTest, WhatCannotBeReadOrCopiedIsMovedAside) {
    const auto file = ADataStorage::GetFilePath("wallet", "dat");
    std::filesystem::create_directories(file / "no file at all");
    Storage storage("wallet", "ab", true);
    EXPECT_EQ(storage.Data().Gold, 10);
    EXPECT_TRUE(storage.SaveFileExists());
    EXPECT_TRUE(std::filesystem::is_directory(file)) << "until the next save";
    EXPECT_TRUE(storage.Save());
    EXPECT_TRUE(std::filesystem::is_regular_file(file));
    EXPECT_TRUE(HasBackup());
}

TEST_F(StorageTest, IsWrittenWhenItsFlagSays) {
    Storage storage("wallet", "", true);
    const auto change = [&](int gold, DirtyFlag flag) {
        storage.Data().Gold = gold;
        storage.SetDirty(flag);
    };
    const auto isWritten = [&](int gold) { return FileText().find("\"g\":" + std::to_string(gold)) != std::string::npos; };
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
    EXPECT_TRUE(isWritten(7)) << "what waits for the frame's end is written too";
    EXPECT_EQ(SavingManager::Instance(), nullptr);
}

TEST_F(StorageTest, APauseWritesWhatWaitsAndLeavesTheRestToTheFrame) {
    Storage second("second", "", true), pause("pause", "", true), frame("frame", "", true), manual("manual", "", true);
    const auto written = [] {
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
    EXPECT_EQ(written(), "second pause ");
    World.RunFrame();
    EXPECT_EQ(written(), "second pause frame ");
    Application::SignalQuitting().Dispatch();
    EXPECT_EQ(written(), "second pause frame ");
}

TEST_F(StorageTest, AWriteIsTriedUntilItSucceeds) {
    Storage storage("wallet", "", true);
    const auto file = ADataStorage::GetFilePath("wallet", "dat");
    const Callback<void()> ways[] = {[&] { storage.SetDirty(DirtyFlag::Immediate); }, [&] { EXPECT_TRUE(storage.Data().Save()); },
                                     [&] { EXPECT_FALSE(storage.Save()); }, [&] { storage.SaveAsync({}); }};
    for (const Callback<void()>& ask : ways) {
        std::filesystem::remove(file);
        std::filesystem::create_directories(file / "in the way");
        ask();
        EXPECT_TRUE(World.RunUntil([&] { return storage.IsDirty(); }, 0.001));
        World.RunFor(1.2);
        EXPECT_TRUE(storage.IsDirty());
        EXPECT_NE(PersistentSavingError(0), "");
        EXPECT_EQ(PersistentSavingError(10), "") << "the player is not told of what may pass";
        std::filesystem::remove_all(file);
        World.RunFor(1.2);
        EXPECT_FALSE(storage.IsDirty());
        EXPECT_EQ(PersistentSavingError(0), "");
        EXPECT_NE(FileText(), "none");
    }
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(StorageTest, AFolderThatIsDeletedDuringPlayComesBackWhole) {
    Storage coins("coins", "ab", true), items("wallet", "cd", true), never("never", "", true);
    coins.Data().Gold = items.Data().Gold = 5;
    coins.Save();
    items.Save();
    std::filesystem::remove_all(Folder.Path());
    coins.SetDirty(DirtyFlag::OnPause);
    Application::SignalQuitting().Dispatch();
    ResetProcessState();
    EXPECT_EQ(Storage("coins", "ab", true).Data().Gold, 5);
    EXPECT_EQ(Storage("wallet", "cd", true).Data().Gold, 5);
    EXPECT_FALSE(ADataStorage::Exists("never", "dat"));
}

TEST_F(StorageTest, WhatIsDeletedDuringPlayIsBackBeforeAKillCouldCome) {
    Storage coins("coins", "ab", true);
    coins.Data().Gold = 5;
    coins.Save();
    for (const std::vector<const char*>& deleted : {std::vector{"device-id", "device-id.bkp"}, {"coins.dat"}}) {
        for (const char* file : deleted) std::filesystem::remove(Folder.Path() / file);
        World.RunFor(1.2);
        for (const char* file : deleted) EXPECT_TRUE(std::filesystem::exists(Folder.Path() / file)) << file;
    }
}

TEST_F(StorageTest, ProgressComesBackWithTheDevicesIdentifier) {
    const auto play = [](int gold) {
        ResetProcessState();
        Storage coins("coins", "ab", true);
        const int found = std::exchange(coins.Data().Gold, gold);
        coins.Save();
        return found;
    };
    play(5);
    const auto identifier = Files::ReadText(Folder.Path() / "device-id");
    for (const char* file : {"device-id", "device-id.bkp"}) std::filesystem::remove(Folder.Path() / file);
    EXPECT_EQ(play(7), 10) << "nobody can read it";
    Files::WriteText(Folder.Path() / "device-id", *identifier);
    EXPECT_EQ(play(8), 5);
    EXPECT_EQ(play(9), 8);
    Files::WriteText(Folder.Path() / "coins.dat", "damaged");
    EXPECT_EQ(play(1), 10) << "nothing old comes back beside newer files";
}

TEST_F(StorageTest, WhatWasNeverReadIsNotOverwritten) {
    PutFile(R"({"g":77})");
    Storage storage("wallet", "", false);
    storage.Data().Save();
    EXPECT_TRUE(HasBackup());
    EXPECT_EQ(Files::ReadText(ADataStorage::GetFilePath("wallet", "bkp")), R"({"g":77})");
}

TEST_F(StorageTest, ALoadCanMakeANewObject) {
    for (const char* key : {"", "ab"}) {  // readable, and not
        PutFile(R"({"g":77})");
        Storage storage("wallet", key, false);
        const std::shared_ptr<WalletSO> old = storage.SharedData();
        old->Gold = 5;
        old->SetDirty(DirtyFlag::WithinOneSecond);
        storage.Load(false);
        EXPECT_NE(storage.SharedData(), old);
        EXPECT_EQ(storage.CurrentSavingTime(), SavingTime::None) << "what waited has gone with the old one";
        EXPECT_EQ(storage.Data().Gold, *key ? 10 : 77);
        EXPECT_FALSE(old->Save());
        EXPECT_TRUE(storage.Data().Save());
    }
}

TEST_F(StorageTest, OneFailingWriteIsTriedAgainAndLosesNoOther) {
    Storage bad("missing/../wallet2", "", true), good("wallet", "", true);
    const auto folder = StandardPaths::SaveDataDirectory() / "wallet2.dat";
    std::filesystem::create_directories(folder / "in the way");
    bad.Data().Gold = good.Data().Gold = 5;
    bad.SetDirty(DirtyFlag::OnEndOfFrame);
    good.SetDirty(DirtyFlag::OnEndOfFrame);
    World.RunFrame();
    EXPECT_NE(FileText(), "none");
    EXPECT_TRUE(bad.IsDirty());
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
    good.SetDirty(DirtyFlag::OnEndOfFrame);
    World.RunFrame();
    EXPECT_NE(PersistentSavingError(1e-9), "") << "since the first time, or the player is told again after each success of another";
    std::filesystem::remove_all(folder);
    World.RunFor(1.2);
    EXPECT_FALSE(bad.IsDirty());
    EXPECT_EQ(PersistentSavingError(0), "");
}

TEST_F(StorageTest, WorksOnAThreadOfItsOwn) {
    Storage storage("wallet", "ab", false);
    std::latch loaded(1), saved(1);
    std::atomic<bool> isSecondAccepted = false;
    EXPECT_TRUE(storage.LoadAsync([&](ISavableObject&) {
        isSecondAccepted = storage.SaveAsync([&](ISavableObject&) { saved.count_down(); });
        EXPECT_FALSE(storage.LoadAsync({})) << "one at a time";
        loaded.count_down();
        throw FormatError("a bad listener");
    }));
    loaded.wait();
    saved.wait();
    EXPECT_TRUE(isSecondAccepted);
    EXPECT_FALSE(storage.SaveFileExists());
    EXPECT_NE(FileText(), "none");
}

TEST_F(StorageTest, AChangeWhileAWorkerWritesIsWrittenToo) {
    Storage storage("wallet", "ab", false);
    std::latch saved(1);
    storage.Data().SetDirty(DirtyFlag::OnPause);
    {
        const std::lock_guard untilChanged(storage.Data().Lock);  // the text cannot be made meanwhile
        storage.SaveAsync([&](ISavableObject&) { saved.count_down(); });
        for (int i = 0; i < 5000 && storage.IsDirty(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_FALSE(storage.IsDirty()) << "a flag that goes after the text would take the change with it";
        storage.Data().SetDirty(DirtyFlag::OnPause);
    }
    saved.wait();
    EXPECT_TRUE(storage.IsDirty()) << "the text may have been made before the change";
}

TEST_F(StorageTest, LoadsWaitForEachOther) {
    PutFile(R"({"g":77})");
    Storage known("wallet", "", false), fresh("fresh", "", false), last("last", "", false);
    std::string order;
    std::latch done(3);
    for (Storage* storage : {&fresh, &known, &last})
        LoadingUtility::Load(*storage, [&, storage](ISavableObject&) {
            order += storage->SaveID() + std::to_string(LoadingUtility::NumProcessesRunning()) + ' ';
            done.count_down();
            if (storage == &known) throw FormatError("a bad listener");
        });
    done.wait();
    EXPECT_EQ(order, "fresh1 wallet1 last1 ");
    EXPECT_EQ(known.Data().Gold, 77);
    EXPECT_TRUE(ADataStorage::Exists("fresh", "dat")) << "with its defaults";
    EXPECT_TRUE(World.RunUntil([] { return LoadingUtility::NumProcessesRunning() == 0; }, 0.001));
}

TEST_F(StorageTest, APlainValueHasAStorageToo) {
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

TEST_F(StorageTest, AFileCanBeLookedIntoBeforeItIsLoaded) {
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

TEST_F(StorageTest, AFlagDuringConstructionIsAnError) {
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
    JsonSerializer other;
    EXPECT_TRUE(DefinitionTranslation::DefinitionsTranslatorUtils::AddConverterIfNotAvailable(outfits->GetConverter(), other));
    EXPECT_FALSE(DefinitionTranslation::DefinitionsTranslatorUtils::AddConverterIfNotAvailable(outfits->GetConverter(), other));
    EXPECT_EQ(other.Write(wardrobe), text);
    DefinitionTranslation::DefinitionsTranslatorUtils::AddConvertersToSerializer(other);
    Outfit* found = nullptr;
    EXPECT_TRUE(outfits->TryGetDefinition("red", found));
    EXPECT_FALSE(outfits->TryGetDefinition("gone", found));
}

}  // namespace
