#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <vector>

#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/timers/TimerManager.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Saving;
using namespace Orvik::Saving::Dirty;

// The functions in the block extern "C" replace those of the C library in this program, so that the tests can let them fail.
namespace {
struct SimulatedFailure {
    int RemainingCalls;                    // number of calls that succeed before one fails; -1 if only calls of FailedFunction fail
    bool IsLasting;                        // whether all later calls of the failed function fail, too
    std::string_view FailedFunction = {};  // the function of the first failed call; tests can also set it

    struct Scope {  // simulates the failure as long as the scope exists; pass null to simulate none
        explicit Scope(SimulatedFailure* failure) { Active = failure; }
        ~Scope() { Active = nullptr; }
    };
    static inline SimulatedFailure* Active = nullptr;

    // Must be called exactly once for each system call, as it counts them. Returns true and sets errno if the call has to fail.
    static bool CountCall(std::string_view function) {
        if (!Active) return false;
        const bool isFirstFailure = Active->RemainingCalls-- == 0;
        if (isFirstFailure) Active->FailedFunction = function;
        const bool isRepeatedFailure = Active->IsLasting && Active->FailedFunction == function;
        if (!isFirstFailure && !isRepeatedFailure) return false;
        errno = EIO;
        return true;
    }
};
std::atomic<bool> isDiskBusy = false, isDiskFull = false;
std::function<void()> onSync;  // called when a file is flushed to the disk
template <class Function> Function* LibraryFunction(const char* name) { return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name)); }
}  // namespace

extern "C" {
int open(const char* path, int flags, ...) {
    static auto* const libraryFunction = LibraryFunction<int(const char*, int, ...)>("open");
    va_list optionalArguments;
    va_start(optionalArguments, flags);
    const int mode = flags & O_CREAT ? va_arg(optionalArguments, int) : 0;
    va_end(optionalArguments);
    return SimulatedFailure::CountCall("open") ? -1 : libraryFunction(path, flags, mode);
}
ssize_t read(int file, void* buffer, std::size_t size) {
    static auto* const libraryFunction = LibraryFunction<ssize_t(int, void*, std::size_t)>("read");
    return SimulatedFailure::CountCall("read") ? -1 : libraryFunction(file, buffer, size);
}
ssize_t write(int file, const void* data, std::size_t size) {
    static auto* const libraryFunction = LibraryFunction<ssize_t(int, const void*, std::size_t)>("write");
    const bool isConsole = file <= STDERR_FILENO;
    return !isConsole && SimulatedFailure::CountCall("write") ? -1 : libraryFunction(file, data, size);
}
int fdatasync(int file) {
    static auto* const libraryFunction = LibraryFunction<int(int)>("fdatasync");
    constexpr int maxWaitMilliseconds = 5000;
    for (int i = 0; isDiskBusy && i < maxWaitMilliseconds; ++i) usleep(1000);
    if (onSync) onSync();
    if (isDiskFull) errno = ENOSPC;
    return isDiskFull || SimulatedFailure::CountCall("fdatasync") ? -1 : libraryFunction(file);
}
int rename(const char* from, const char* to) noexcept {
    static auto* const libraryFunction = LibraryFunction<int(const char*, const char*)>("rename");
    return SimulatedFailure::CountCall("rename") ? -1 : libraryFunction(from, to);
}
int unlink(const char* path) noexcept {
    static auto* const libraryFunction = LibraryFunction<int(const char*)>("unlink");
    return SimulatedFailure::CountCall("unlink") ? -1 : libraryFunction(path);
}
int pthread_create(pthread_t* thread, const pthread_attr_t* attributes, void* (*function)(void*), void* argument) noexcept {
    static auto* const libraryFunction = LibraryFunction<int(pthread_t*, const pthread_attr_t*, void* (*)(void*), void*)>("pthread_create");
    return SimulatedFailure::CountCall("pthread_create") ? EAGAIN : libraryFunction(thread, attributes, function, argument);
}
}

namespace {

class CountSO : public AJsonSaveObjectDirty {
public:
    static void Describe(TypeBuilder<CountSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&CountSO::Count>("c"); }
    void WriteDefaults() override { Count = 0; }
    int Count = 0;
};

// A game with three save files, which all change when the player buys an item for one coin.
struct ShopGame {
    explicit ShopGame(SimulatedFailure* failure = nullptr) : FailureScope(failure) {}
    void Buy() {
        --Coins.Data().Count;
        Coins.SetDirty(DirtyFlag::OnPause);
        ++Items.Data().Count;
        Items.SetDirty(DirtyFlag::OnEndOfFrame);
        ++Visits.Data().Count;
        Visits.SetDirty(DirtyFlag::WithinOneSecond);
    }
    void BuyAndRunFrame() {
        Buy();
        World.RunFrame();
    }
    TestWorld World;
    Orvik::Core::DefaultGame& Game = SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    SimulatedFailure::Scope FailureScope;  // constructed before the storages, so that they can fail to read their files
    JsonDataStorageDirty<CountSO> Coins{"coins", "ab", true}, Items{"items", "cd", true}, Visits{"visits", "", true};
};

// Buys an item in a separate process and kills it before the system call with this index. Returns false if the purchase needs fewer calls.
bool BuyAndKillBefore(int systemCall) {
    const auto startGame = [] {
        const auto game = std::make_shared<ShopGame>();
        return [game] { game->BuyAndRunFrame(); };
    };
    return KillBeforeSystemCall(systemCall, startGame);
}

TEST(KilledBetweenSteps, APriceAndItsItemAreEitherBothSavedOrBothLost) {
    const TemporaryDataFolder folder;
    ShopGame().BuyAndRunFrame();
    int previousItems = 1, savedPurchases = 0, lostPurchases = 0;
    for (int call = 0; BuyAndKillBefore(call); ++call) {
        SCOPED_TRACE("killed before system call " + std::to_string(call));
        ShopGame game;
        const int items = game.Items.Data().Count;
        EXPECT_TRUE(items == previousItems || items == previousItems + 1) << items << " after " << previousItems;
        EXPECT_EQ(game.Coins.Data().Count, -items);
        EXPECT_EQ(game.Visits.Data().Count, items);
        EXPECT_TRUE(game.World.ConsumeWarnings().empty());
        ++(items == previousItems ? lostPurchases : savedPurchases);
        game.BuyAndRunFrame();  // must succeed despite unfinished files, and deletes them
        previousItems = game.Items.Data().Count;
        if (HasFailure()) return;
    }
    EXPECT_GT(lostPurchases, 10);
    EXPECT_GT(savedPurchases, 4) << "some kills happen while the new files replace the old ones";
    EXPECT_EQ(ShopGame().Items.Data().Count, previousItems + 1) << "the last purchase was not interrupted";
}

TEST(FailingSystemCalls, KeepTheProgressOfTheLastCompleteSave) {
    const TemporaryDataFolder folder;
    ShopGame().BuyAndRunFrame();
    Files::WriteText(folder.Path() / "coins.bkp", "an old damage");
    int previousItems = 1, lostPurchases = 0;
    enum class Duration { OneCall, Startup, WholeRun };
    for (const Duration duration : {Duration::OneCall, Duration::Startup, Duration::WholeRun}) {
        bool hasFailed = true;
        for (int call = 0; hasFailed; ++call) {
            SimulatedFailure failure{call, duration != Duration::OneCall};
            bool isSaved = false;
            {
                ShopGame game(&failure);
                if (duration == Duration::Startup) SimulatedFailure::Active = nullptr;
                game.BuyAndRunFrame();
                game.World.RunFor(1.2);  // a failed save is repeated after a second
                isSaved = !game.Coins.IsDirty() && !game.Items.IsDirty() && !game.Visits.IsDirty();
                EXPECT_TRUE(isSaved || game.World.HasLogged("Progress cannot be saved: "));
                hasFailed = !failure.FailedFunction.empty();
            }
            SCOPED_TRACE("call " + std::to_string(call) + ", " + std::string(failure.FailedFunction));
            SimulatedFailure renamesFail{-1, true, "rename"};
            const int itemsWithoutRenames = ShopGame(&renamesFail).Items.Data().Count;
            EXPECT_TRUE(isSaved || duration != Duration::OneCall);

            ShopGame game;
            const int items = game.Items.Data().Count;
            EXPECT_TRUE(items == previousItems + 1 || (items == previousItems && !isSaved)) << items << " after " << previousItems;
            EXPECT_EQ(itemsWithoutRenames, items) << "new files must be read even if they cannot replace the old ones";
            EXPECT_EQ(game.Coins.Data().Count, -items);
            EXPECT_EQ(game.Visits.Data().Count, items);
            EXPECT_TRUE(game.World.ConsumeWarnings().empty());
            previousItems = items;
            if (!isSaved) ++lostPurchases;
            if (HasFailure()) return;
        }
    }
    EXPECT_GT(lostPurchases, 30);
    EXPECT_EQ(Files::ReadText(folder.Path() / "coins.bkp"), "an old damage");
    EXPECT_TRUE(Files::IsMissing(folder.Path() / "coins.2.bkp")) << "no save file was damaged";
}

TEST(FailingSystemCalls, OnQuitSaveNoTimerWithoutItsPrice) {
    using Orvik::Timer::LocalTimerManager;
    const TemporaryDataFolder folder;
    for (const bool isFull : {true, false}) {
        ShopGame game;
        auto& timers = SceneObject::Make("Timers").Add<LocalTimerManager>();
        EXPECT_FALSE(timers.IsTimerDefined("delivery"));
        EXPECT_EQ(game.Coins.Data().Count, 0);
        game.Buy();
        timers.CreateTimer("delivery", 3600.0f);
        isDiskFull = isFull;
        Application::SignalPaused().Dispatch(true);
        Application::SignalQuitting().Dispatch();
        isDiskFull = false;
    }
    const ShopGame game;
    EXPECT_TRUE(SceneObject::Make("Timers").Add<LocalTimerManager>().IsTimerDefined("delivery"));
    EXPECT_EQ(game.Coins.Data().Count, -1);
}

TEST(SaveFolder, StaysConsistentIfACopyReplacesItDuringAWrite) {
    namespace fs = std::filesystem;
    for (int replacedAtSync = 0; replacedAtSync < 3; ++replacedAtSync) {
        SCOPED_TRACE(replacedAtSync);
        const TemporaryFolder folder;
        const fs::path saves = folder.Path() / "saves", copy = folder.Path() / "copy";
        std::vector<Files::NewText> files{{saves / "coins", "old"}, {saves / "items", "old"}};
        Files::WriteTransaction(files);
        fs::copy(saves, copy);
        int syncIndex = 0;
        onSync = [&] {
            if (syncIndex++ != replacedAtSync) return;
            fs::rename(saves, folder.Path() / "away");
            fs::rename(copy, saves);
        };
        for (Files::NewText& newText : files) newText.Text = "new";
        Files::WriteTransaction(files);
        onSync = nullptr;
        EXPECT_TRUE(fs::exists(folder.Path() / "away"));
        for (const Files::NewText& newText : files) EXPECT_EQ(Files::ReadLatest(newText.File), "old") << newText.File;
    }
}

TEST(BusyDisk, NeitherDelaysFramesNorLosesChanges) {
    const TemporaryDataFolder folder;
    {
        ShopGame game;
        game.BuyAndRunFrame();
        isDiskBusy = true;
        for (int i = 0; i < 3; ++i) {
            game.Buy();
            Loop::Step(1 / 60.0);
        }
        EXPECT_TRUE(game.Items.IsDirty() && game.Coins.IsDirty()) << "later changes wait until the first ones are written";
        isDiskBusy = false;
        game.World.RunFor(0.1);
        EXPECT_FALSE(game.Items.IsDirty() || game.Coins.IsDirty());

        isDiskBusy = true;
        for (int i = 0; i < 2; ++i) {
            game.Buy();
            Loop::Step(1 / 60.0);
        }
        isDiskBusy = false;
        Application::SignalPaused().Dispatch(true);
        EXPECT_FALSE(game.Items.IsDirty() || game.Coins.IsDirty())
            << "a pause has to save all files, because the phone may kill the game now";
        EXPECT_EQ(Files::ReadText(folder.Path() / "visits.dat"), R"({"c":6})") << "a pause has to wait until the files are written";
        Application::SignalPaused().Dispatch(false);

        isDiskFull = true;
        game.Buy();
        Loop::Step(1 / 60.0);
        Files::WriteTransaction({});  // waits until the background thread has tried to write
        isDiskFull = false;
        Loop::Step(1 / 60.0);
        EXPECT_TRUE(game.Items.IsDirty() && game.Coins.IsDirty()) << "after a failed write, the next frame has to schedule another one";

        isDiskFull = true;
        game.Buy();
        Loop::Step(1 / 60.0);
        Application::SignalPaused().Dispatch(true);
        isDiskFull = false;
        EXPECT_TRUE(game.Items.IsDirty() && game.Coins.IsDirty()) << "after a failed write, a pause has to schedule another one";
        Application::SignalPaused().Dispatch(false);

        isDiskBusy = true;
        game.Buy();
        Loop::Step(1 / 60.0);
        isDiskBusy = false;
    }
    const ShopGame game;
    EXPECT_EQ(game.Items.Data().Count, 9) << "the storages were destroyed while their files were being written";
    EXPECT_EQ(game.Coins.Data().Count, -9);
}

TEST(BusyDisk, IsReportedFromTheFirstFrameThatHasToWait) {
    const TemporaryDataFolder folder;
    ShopGame game;
    isDiskBusy = true;
    game.Buy();
    for (int i = 0; i < 3; ++i) Loop::Step(1 / 60.0);
    isDiskBusy = false;
    EXPECT_NE(PersistentSavingError(1e-9), "") << "reported although no later change is waiting";
    game.World.RunFrame();
    EXPECT_EQ(PersistentSavingError(0), "");
}

}  // namespace
