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

// The system refuses this program the call of that number, and perhaps all of its kind that follow.
namespace {
struct Refusal {
    int Call;  // counts down
    bool IsLasting;
    std::string_view Kind = {};  // none yet

    struct Period {
        explicit Period(Refusal* refusal) { Present = refusal; }
        ~Period() { Present = nullptr; }
    };
    static inline Refusal* Present = nullptr;
    static bool Comes(std::string_view kind) {
        if (!Present) return false;
        const bool isIt = Present->Call-- == 0;
        if (isIt) Present->Kind = kind;
        if (!isIt && !(Present->IsLasting && Present->Kind == kind)) return false;
        errno = EIO;
        return true;
    }
};
std::atomic<bool> isDiskBusy = false, isDiskFull = false;
std::function<void()> whileSyncing;
template <class Function> Function* Real(const char* name) { return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name)); }
}  // namespace

extern "C" {
int open(const char* path, int flags, ...) {
    static auto* const real = Real<int(const char*, int, ...)>("open");
    va_list more;
    va_start(more, flags);
    const int mode = flags & O_CREAT ? va_arg(more, int) : 0;
    va_end(more);
    return Refusal::Comes("open") ? -1 : real(path, flags, mode);
}
ssize_t read(int file, void* into, std::size_t size) {
    static auto* const real = Real<ssize_t(int, void*, std::size_t)>("read");
    return Refusal::Comes("read") ? -1 : real(file, into, size);
}
ssize_t write(int file, const void* from, std::size_t size) {
    static auto* const real = Real<ssize_t(int, const void*, std::size_t)>("write");
    return file > STDERR_FILENO && Refusal::Comes("write") ? -1 : real(file, from, size);
}
int fdatasync(int file) {
    static auto* const real = Real<int(int)>("fdatasync");
    for (int i = 0; isDiskBusy && i < 5000; ++i) usleep(1000);
    if (whileSyncing) whileSyncing();
    if (isDiskFull) errno = ENOSPC;
    return isDiskFull || Refusal::Comes("fdatasync") ? -1 : real(file);
}
int rename(const char* from, const char* to) noexcept {
    static auto* const real = Real<int(const char*, const char*)>("rename");
    return Refusal::Comes("rename") ? -1 : real(from, to);
}
int unlink(const char* path) noexcept {
    static auto* const real = Real<int(const char*)>("unlink");
    return Refusal::Comes("unlink") ? -1 : real(path);
}
int pthread_create(pthread_t* thread, const pthread_attr_t* attributes, void* (*work)(void*), void* argument) noexcept {
    static auto* const real = Real<int(pthread_t*, const pthread_attr_t*, void* (*)(void*), void*)>("pthread_create");
    return Refusal::Comes("pthread_create") ? EAGAIN : real(thread, attributes, work, argument);
}
}

namespace {

class CountSO : public AJsonSaveObjectDirty {
public:
    static void Describe(TypeBuilder<CountSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&CountSO::Count>("c"); }
    void WriteDefaults() override { Count = 0; }
    int Count = 0;
};

// A shop in which a thing costs one coin, and which counts its customers.
struct Shop {
    explicit Shop(Refusal* refusal = nullptr) : System(refusal) {}
    void Change() {
        --Purse.Data().Count;
        Purse.SetDirty(DirtyFlag::OnPause);
        ++Shelf.Data().Count;
        Shelf.SetDirty(DirtyFlag::OnEndOfFrame);
        ++Visits.Data().Count;
        Visits.SetDirty(DirtyFlag::WithinOneSecond);
    }
    void Sell() {
        Change();
        World.RunFrame();
    }
    TestWorld World;
    Orvik::Core::DefaultGame& Game = SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    Refusal::Period System;  // from before the first file is read
    JsonDataStorageDirty<CountSO> Purse{"purse", "ab", true}, Shelf{"shelf", "cd", true}, Visits{"visits", "", true};
};

bool SellAndEndBefore(int call) {
    return KillBeforeSystemCall(call, [] { return [shop = std::make_shared<Shop>()] { shop->Sell(); }; });
}

TEST(KilledBetweenSteps, APriceAndWhatItBuysAreKeptOrForgottenTogether) {
    const TemporaryDataFolder folder;
    Shop().Sell();
    int sold = 1, kept = 0, forgotten = 0;
    for (int call = 0; SellAndEndBefore(call); ++call) {
        SCOPED_TRACE("ended before call " + std::to_string(call));
        Shop shop;
        const int now = shop.Shelf.Data().Count;
        EXPECT_TRUE(now == sold || now == sold + 1) << now << " of " << sold;
        EXPECT_EQ(shop.Purse.Data().Count, -now);
        EXPECT_EQ(shop.Visits.Data().Count, now);
        EXPECT_TRUE(shop.World.ConsumeWarnings().empty());
        ++(now == sold ? forgotten : kept);
        shop.Sell();  // what the kill left behind hinders no later write, and is gone for the next round
        sold = shop.Shelf.Data().Count;
        if (HasFailure()) return;
    }
    EXPECT_GT(forgotten, 10);
    EXPECT_GT(kept, 4) << "the files that took their places";
    EXPECT_EQ(Shop().Shelf.Data().Count, sold + 1) << "the last one was let go";
}

TEST(RefusedCalls, LeaveTheProgressOfTheLastWholeWrite) {
    const TemporaryDataFolder folder;
    Shop().Sell();
    Files::WriteText(folder.Path() / "purse.bkp", "an old damage");
    int sold = 1, unsaved = 0;
    enum class Refused { Once, WhileItStarts, ForEver };
    for (const Refused how : {Refused::Once, Refused::WhileItStarts, Refused::ForEver}) {
        bool wasRefused = true;
        for (int call = 0; wasRefused; ++call) {
            Refusal refusal{call, how != Refused::Once};
            bool isSaved = false;
            {
                Shop shop(&refusal);
                if (how == Refused::WhileItStarts) Refusal::Present = nullptr;
                shop.Sell();
                shop.World.RunFor(1.2);  // what failed is tried again
                isSaved = !shop.Purse.IsDirty() && !shop.Shelf.IsDirty() && !shop.Visits.IsDirty();
                EXPECT_TRUE(isSaved || shop.World.HasLogged("Progress cannot be saved: "));
                wasRefused = !refusal.Kind.empty();
            }
            SCOPED_TRACE("call " + std::to_string(call) + ", " + std::string(refusal.Kind));
            Refusal lastStep{-1, true, "rename"};
            const int known = Shop(&lastStep).Shelf.Data().Count;
            EXPECT_TRUE(isSaved || how != Refused::Once);
            Shop shop;
            const int now = shop.Shelf.Data().Count;
            EXPECT_TRUE(now == sold + 1 || (now == sold && !isSaved)) << now << " after " << sold;
            EXPECT_EQ(known, now) << "where no text can take its place";
            EXPECT_EQ(shop.Purse.Data().Count, -now);
            EXPECT_EQ(shop.Visits.Data().Count, now);
            EXPECT_TRUE(shop.World.ConsumeWarnings().empty());
            sold = now;
            unsaved += !isSaved;
            if (HasFailure()) return;
        }
    }
    EXPECT_GT(unsaved, 30);
    EXPECT_EQ(Files::ReadText(folder.Path() / "purse.bkp"), "an old damage");
    EXPECT_TRUE(Files::IsMissing(folder.Path() / "purse.2.bkp")) << "nothing was damaged";
}

TEST(RefusedCalls, AtTheEndLeaveNoTimerWithoutItsPrice) {
    using Orvik::Timer::LocalTimerManager;
    const TemporaryDataFolder folder;
    for (const bool isRefused : {true, false}) {
        Shop shop;
        auto& timers = SceneObject::Make("Timers").Add<LocalTimerManager>();
        EXPECT_FALSE(timers.IsTimerDefined("delivery"));
        EXPECT_EQ(shop.Purse.Data().Count, 0);
        shop.Change();
        timers.CreateTimer("delivery", 3600.0f);
        isDiskFull = isRefused;
        Application::SignalPaused().Dispatch(true);
        Application::SignalQuitting().Dispatch();
        isDiskFull = false;
    }
    const Shop shop;
    EXPECT_TRUE(SceneObject::Make("Timers").Add<LocalTimerManager>().IsTimerDefined("delivery"));
    EXPECT_EQ(shop.Purse.Data().Count, -1);
}

TEST(ACopyThatIsPutBack, StaysWholeWhileAWriteIsUnderWay) {
    namespace fs = std::filesystem;
    for (int exchangedAt = 0; exchangedAt < 3; ++exchangedAt) {
        SCOPED_TRACE(exchangedAt);
        const TemporaryFolder folder;
        const fs::path saves = folder.Path() / "saves", copy = folder.Path() / "copy";
        std::vector<Files::NewText> files{{saves / "purse", "old"}, {saves / "shelf", "old"}};
        Files::WriteTransaction(files);
        fs::copy(saves, copy);
        int sync = 0;
        whileSyncing = [&] {
            if (sync++ != exchangedAt) return;
            fs::rename(saves, folder.Path() / "away");
            fs::rename(copy, saves);
        };
        for (Files::NewText& each : files) each.Text = "new";
        Files::WriteTransaction(files);
        whileSyncing = nullptr;
        EXPECT_TRUE(fs::exists(folder.Path() / "away"));
        for (const Files::NewText& each : files) EXPECT_EQ(Files::ReadLatest(each.File), "old") << each.File;
    }
}

TEST(ABusyDisk, HoldsUpNoFrameAndLosesNothing) {
    const TemporaryDataFolder folder;
    {
        Shop shop;
        shop.Sell();
        isDiskBusy = true;
        for (int i = 0; i < 3; ++i) {
            shop.Change();
            Loop::Step(1 / 60.0);
        }
        EXPECT_TRUE(shop.Shelf.IsDirty() && shop.Purse.IsDirty()) << "the later changes wait for the first";
        isDiskBusy = false;
        shop.World.RunFor(0.1);
        EXPECT_FALSE(shop.Shelf.IsDirty() || shop.Purse.IsDirty());
        isDiskBusy = true;
        for (int i = 0; i < 2; ++i) {
            shop.Change();
            Loop::Step(1 / 60.0);
        }
        isDiskBusy = false;
        Application::SignalPaused().Dispatch(true);
        EXPECT_FALSE(shop.Shelf.IsDirty() || shop.Purse.IsDirty()) << "or a kill now would keep the price alone";
        EXPECT_EQ(Files::ReadText(folder.Path() / "visits.dat"), R"({"c":6})") << "the program may end now";
        Application::SignalPaused().Dispatch(false);
        isDiskFull = true;
        shop.Change();
        Loop::Step(1 / 60.0);
        Files::WriteTransaction({});  // after the thread
        isDiskFull = false;
        Loop::Step(1 / 60.0);
        EXPECT_TRUE(shop.Shelf.IsDirty() && shop.Purse.IsDirty()) << "the next frame hears of the fault, and tries again";
        isDiskFull = true;
        shop.Change();
        Loop::Step(1 / 60.0);
        Application::SignalPaused().Dispatch(true);
        isDiskFull = false;
        EXPECT_TRUE(shop.Shelf.IsDirty() && shop.Purse.IsDirty()) << "so does a pause";
        Application::SignalPaused().Dispatch(false);
        isDiskBusy = true;
        shop.Change();
        Loop::Step(1 / 60.0);
        isDiskBusy = false;
    }
    const Shop shop;
    EXPECT_EQ(shop.Shelf.Data().Count, 9) << "its storage ended while it was written";
    EXPECT_EQ(shop.Purse.Data().Count, -9);
}

TEST(ABusyDisk, CountsAsFailingFromTheFirstFrameThatFindsItBusy) {
    const TemporaryDataFolder folder;
    Shop shop;
    isDiskBusy = true;
    shop.Change();
    for (int i = 0; i < 3; ++i) Loop::Step(1 / 60.0);
    isDiskBusy = false;
    EXPECT_NE(PersistentSavingError(1e-9), "") << "although no later change waits for it";
    shop.World.RunFrame();
    EXPECT_EQ(PersistentSavingError(0), "");
}

}  // namespace
