#include "framework/core/GlobalData.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/scene/Loop.h"
#include "framework/core/DomainReloadUtil.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Data;

namespace {

std::string events;

class Tuning : public DataAsset, public virtual IGlobalDataRegisteredCallback, public virtual IGlobalDataUnregisteredCallback {
public:
    static void Describe(TypeBuilder<Tuning>& type) { type.Base<DataAsset>(); }
    void OnRegisteredInGlobalData() override { events += "+" + Name(); }
    void OnUnregisteredFromGlobalData() override { events += "-" + Name(); }
};
class Sounds : public DataAsset {
public:
    static void Describe(TypeBuilder<Sounds>& type) { type.Base<DataAsset>(); }
};
class Lonely : public Settings<Lonely> {
public:
    static void Describe(TypeBuilder<Lonely>& type) { type.Base<Settings<Lonely>>(); }
};

template <class T> Ref<T> Made(const char* name) {
    T& made = Content::Make<T>();
    made.SetName(name);
    return &made;
}

TEST(GlobalData, FindsAssetsByTheirClass) {
    TestWorld world;
    events.clear();
    EXPECT_FALSE(GlobalData::IsTypeRegistered<Tuning>());
    const Ref<Tuning> a = Made<Tuning>("a"), b = Made<Tuning>("b");
    GlobalData::RegisterData(a);
    GlobalData::RegisterData(Made<Sounds>("s"));
    GlobalData::RegisterData(b);
    EXPECT_EQ(events, "+a-a+b");
    EXPECT_EQ(GlobalData::Get<Tuning>(), b.Get());
    std::vector<DataAsset*> all;
    GlobalData::GetAll<DataAsset>(all);
    ASSERT_GE(all.size(), 2u);
    EXPECT_EQ(all[all.size() - 2], b.Get()) << "it took the place of the former one";

    EXPECT_FALSE(GlobalData::UnregisterData(a)) << "another one is registered";
    EXPECT_TRUE(GlobalData::UnregisterData(b));
    EXPECT_EQ(events, "+a-a+b-b");
    GlobalData::RegisterData(Ref<Tuning>());
    Tuning* none = a.Get();
    EXPECT_TRUE(GlobalData::TryGet(none)) << "a class may stand there without an asset";
    EXPECT_EQ(none, nullptr);
    const auto authored = GlobalData::GetAllRegisteredTypes();
    EXPECT_EQ(std::count(authored.begin(), authored.end(), &TypeOf<Tuning>()), 0);
}

int tunings = 0;

TEST(DomainReloadUtil, ClearsWhatAClassHasDeclared) {
    TestWorld world;
    using Orvik::Core::External::DomainReloadHelper::DomainReloadUtil;
    const Type& type = TypeOf<Tuning>();
    DomainReloadUtil::RegisterStaticField(type, "_count", [] { tunings = 0; });
    tunings = 3;
    DomainReloadUtil::ClearPrivateStaticField(nullptr, "_count");
    DomainReloadUtil::ClearPrivateStaticField(&TypeOf<Sounds>(), "_count");
    DomainReloadUtil::ClearPrivateStaticField(&type, "_name");
    EXPECT_EQ(tunings, 3);
    DomainReloadUtil::ClearPrivateStaticFields(&type, {"_name", "_count"});
    EXPECT_EQ(tunings, 0);

    GlobalData* instance = GlobalData::Instance();
    DomainReloadUtil::ClearPrivateStaticField(&TypeOf<GlobalData>(), "_instance");
    EXPECT_EQ(GlobalData::Instance(), instance) << "it is looked up anew";
}

TEST(GlobalData, IsNotLoadedAnewByDyingServices) {
    TestWorld world;
    GlobalData::RegisterData(Made<Sounds>("s"));
    Loop::Stop();
    EXPECT_EQ(GlobalData::Get<Sounds>(), nullptr);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(Settings, AreMadeWhereNoneAreAuthored) {
    TestWorld world;
    Lonely& first = Lonely::Instance();
    EXPECT_EQ(&Lonely::Instance(), &first);
    EXPECT_TRUE(Lonely::HasInstance());
}

}  // namespace
