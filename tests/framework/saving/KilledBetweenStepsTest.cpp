#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/saving/DataStorage.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Saving;
using namespace Orvik::Saving::Dirty;

namespace {

class CountSO : public AJsonSaveObjectDirty {
public:
    static void Describe(TypeBuilder<CountSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&CountSO::Count>("c"); }
    void WriteDefaults() override { Count = 0; }
    int Count = 0;
};

// A shop in which a thing costs one coin, and which counts its customers.
struct Shop {
    void Sell() {
        --Purse.Data().Count;
        Purse.SetDirty(DirtyFlag::OnPause);
        ++Shelf.Data().Count;
        Shelf.SetDirty(DirtyFlag::OnEndOfFrame);
        ++Visits.Data().Count;
        Visits.SetDirty(DirtyFlag::WithinOneSecond);
        World.Frame();
    }
    TestWorld World;
    Orvik::Core::DefaultGame& Game = SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    JsonDataStorageDirty<CountSO> Purse{"purse", "ab", true}, Shelf{"shelf", "cd", true}, Visits{"visits", "", true};
};

bool SellAndEndBefore(int call) {
    return KillBeforeCall(call, [] { return [shop = std::make_shared<Shop>()] { shop->Sell(); }; });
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
        EXPECT_TRUE(shop.World.TakeFaults().empty());
        ++(now == sold ? forgotten : kept);
        shop.Sell();  // what the kill left behind hinders no later write, and is gone for the next round
        sold = shop.Shelf.Data().Count;
        if (HasFailure()) return;
    }
    EXPECT_GT(forgotten, 10);
    EXPECT_GT(kept, 4) << "the files that took their places";
    EXPECT_EQ(Shop().Shelf.Data().Count, sold + 1) << "the last one was let go";
}

}  // namespace
