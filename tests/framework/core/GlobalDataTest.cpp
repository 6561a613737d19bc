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
class SettingsWithoutFile : public Settings<SettingsWithoutFile> {
public:
    static void Describe(TypeBuilder<SettingsWithoutFile>& type) { type.Base<Settings<SettingsWithoutFile>>(); }
};

template <class T> Ref<T> MakeAsset(const char* name) {
    T& asset = Content::Make<T>();
    asset.SetName(name);
    return &asset;
}

TEST(GlobalData, FindsAssetsByTheirClass) {
    TestWorld world;
    events.clear();
    EXPECT_FALSE(GlobalData::IsTypeRegistered<Tuning>());
    const Ref<Tuning> first = MakeAsset<Tuning>("a"), second = MakeAsset<Tuning>("b");
    GlobalData::RegisterData(first);
    GlobalData::RegisterData(MakeAsset<Sounds>("s"));
    GlobalData::RegisterData(second);
    EXPECT_EQ(events, "+a-a+b");
    EXPECT_EQ(GlobalData::Get<Tuning>(), second.Get());
    std::vector<DataAsset*> assets;
    GlobalData::GetAll<DataAsset>(assets);
    ASSERT_GE(assets.size(), 2u);
    EXPECT_EQ(assets[assets.size() - 2], second.Get()) << "the second asset must take the position of the first one in the list";

    EXPECT_FALSE(GlobalData::UnregisterData(first)) << "the second asset is registered instead";
    EXPECT_TRUE(GlobalData::UnregisterData(second));
    EXPECT_EQ(events, "+a-a+b-b");
    GlobalData::RegisterData(Ref<Tuning>());
    Tuning* tuning = first.Get();
    EXPECT_TRUE(GlobalData::TryGet(tuning)) << "a class can be registered with a null asset";
    EXPECT_EQ(tuning, nullptr);
    const auto typesInContent = GlobalData::GetAllRegisteredTypes();
    EXPECT_EQ(std::count(typesInContent.begin(), typesInContent.end(), &TypeOf<Tuning>()), 0);
}

int staticCount = 0;

TEST(DomainReloadUtil, ResetsOnlyRegisteredStaticFields) {
    TestWorld world;
    using Orvik::Core::External::DomainReloadHelper::DomainReloadUtil;
    const Type& type = TypeOf<Tuning>();
    DomainReloadUtil::RegisterStaticField(type, "_count", [] { staticCount = 0; });
    staticCount = 3;
    DomainReloadUtil::ClearPrivateStaticField(nullptr, "_count");
    DomainReloadUtil::ClearPrivateStaticField(&TypeOf<Sounds>(), "_count");
    DomainReloadUtil::ClearPrivateStaticField(&type, "_name");
    EXPECT_EQ(staticCount, 3);
    DomainReloadUtil::ClearPrivateStaticFields(&type, {"_name", "_count"});
    EXPECT_EQ(staticCount, 0);

    GlobalData* instance = GlobalData::Instance();
    DomainReloadUtil::ClearPrivateStaticField(&TypeOf<GlobalData>(), "_instance");
    EXPECT_EQ(GlobalData::Instance(), instance) << "the reset instance must be found again";
}

TEST(GlobalData, IsNotLoadedAgainWhenTheGameHasStopped) {
    TestWorld world;
    GlobalData::RegisterData(MakeAsset<Sounds>("s"));
    Loop::Stop();
    EXPECT_EQ(GlobalData::Get<Sounds>(), nullptr);
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(Settings, AreCreatedWithDefaultsIfThereIsNoContentFile) {
    TestWorld world;
    SettingsWithoutFile& first = SettingsWithoutFile::Instance();
    EXPECT_EQ(&SettingsWithoutFile::Instance(), &first);
    EXPECT_TRUE(SettingsWithoutFile::HasInstance());
}

}  // namespace
