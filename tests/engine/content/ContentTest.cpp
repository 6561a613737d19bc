#include "engine/content/Content.h"

#include <gtest/gtest.h>

#include <array>
#include <fstream>
#include <map>
#include <optional>

#include "engine/content/AuthoredEvent.h"
#include "engine/content/ContentUse.h"
#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/Routine.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

enum class Rarity { Common, Rare = 4 };
std::array<EnumName, 2> EnumNames(Rarity) { return {{{"Common", 0}, {"Rare", 4}}}; }

struct ICounts {
    virtual ~ICounts() = default;
    virtual int Count() const = 0;
};

struct Condition {
    static void Describe(TypeBuilder<Condition>&) {}
    virtual ~Condition() = default;
    virtual int Evaluate() const = 0;
};
class Marker;
struct Near : Condition {
    static void Describe(TypeBuilder<Near>& type);
    int Evaluate() const override;
    Ref<Marker> Who;
    int Extra = 0;
};

struct Range {
    static void Describe(TypeBuilder<Range>& type) {
        type.Field<&Range::Min>("Min").Field<&Range::Max>("Max").AfterFieldsLoaded<&Range::Sort>();
    }
    void Sort() {
        if (Max == 13) throw InvalidOperationError("13 brings bad luck");
        if (Min > Max) std::swap(Min, Max);
    }
    float Min = 0, Max = 0;
};

class Marker : public Component, public virtual ICounts {
public:
    static void Describe(TypeBuilder<Marker>& type) {
        type.Base<Component>()
            .Field<&Marker::_Next>("_Next", {"next"})
            .Field<&Marker::_All>("_All")
            .Field<&Marker::_Speed>("_Speed")
            .Field<&Marker::_Number>("_Number")
            .Field<&Marker::_Rarity>("_Rarity")
            .Field<&Marker::_Text>("_Text")
            .Field<&Marker::_Colors>("_Colors")
            .Field<&Marker::_Turn>("_Turn")
            .Field<&Marker::_Range>("_Range")
            .Field<&Marker::_Condition>("_Condition")
            .Field<&Marker::_Prices>("_Prices")
            .Field<&Marker::_Limit>("_Limit")
            .Field<&Marker::_Click>("_Click")
            .Callable<&Marker::SetNumber>("SetNumber");
    }
    int Count() const override { return _Number; }
    void SetNumber(int number) { _Number = number; }

    Ref<Marker> _Next;
    std::vector<Ref<ICounts>> _All;
    float _Speed = 1;
    std::int8_t _Number = 0;
    Rarity _Rarity = Rarity::Common;
    std::string _Text;
    std::array<Color, 2> _Colors;
    Quat _Turn{1, 0, 0, 0};
    Range _Range;
    std::shared_ptr<Condition> _Condition;
    std::map<std::string, int> _Prices;
    std::optional<int> _Limit;
    AuthoredEvent<> _Click;
};

void Near::Describe(TypeBuilder<Near>& type) { type.Base<Condition>().Field<&Near::Who>("Who").Field<&Near::Extra>("Extra"); }
int Near::Evaluate() const { return Who ? Who->Count() + Extra : -1; }

class Weapon : public DataAsset {
public:
    static void Describe(TypeBuilder<Weapon>& type) {
        type.Base<DataAsset>().Field<&Weapon::_Better>("_Better").Field<&Weapon::_Power>("_Power");
    }
    inline static std::string Log;
    Ref<Weapon> _Better;
    int _Power = 1;

protected:
    void OnWake() override { Log += Name() + (_Better ? "+ " : " "); }
    void OnDisable() override { Log += "end:" + Name() + " "; }
};

namespace Left {
struct Twin : Component {
    static void Describe(TypeBuilder<Twin>& type) { type.Base<Component>(); }
};
}  // namespace Left
namespace Right {
struct Twin : Left::Twin {
    static void Describe(TypeBuilder<Twin>& type) { type.Base<Component>(); }
};
}  // namespace Right

class SceneUnloader : public Component {  // its coroutine unloads the scene of the component
public:
    static void Describe(TypeBuilder<SceneUnloader>& type) { type.Base<Component>(); }
    Operation Unloading;
    inline static std::string Log;

protected:
    void OnStart() override { StartRoutine(UnloadScene()); }
    void OnDestroy() override { Log += "destroyed "; }

private:
    Routine UnloadScene() {
        co_await NextFrame();
        Unloading = Scenes::Unload(GetSceneObject().GetScene());
        Log += "requested ";
        co_await NextFrame();
        Log += "NEVER ";
    }
};

struct ContentTest : testing::Test {
    ContentTest() {
        RegisterType<Left::Twin>();
        RegisterType<Right::Twin>();
        RegisterType<Marker>();
        RegisterType<Near>();
        RegisterType<Weapon>();
        Weapon::Log.clear();
    }
    TestWorld World;
};

TEST_F(ContentTest, ReadsEveryKindOfValue) {
    SceneObject* yard = Instantiate(Content::Load<SceneObject>("Content/Yard"));
    ASSERT_NE(yard, nullptr);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
    Marker& first = *yard->GetTransform().Child(0).Get<Marker>();
    Marker& second = *yard->GetTransform().Child(1).Get<Marker>();
    EXPECT_EQ(yard->Name(), "Yard(Clone)");
    EXPECT_EQ(first._Next.Get(), &second);
    ASSERT_EQ(first._All.size(), 2u);
    EXPECT_EQ(first._All[0].Get(), &second);
    EXPECT_NE(first._All[1].Get(), &second) << "references to other files do not point into the copy";
    EXPECT_EQ(first._All[1]->Count(), 7);
    EXPECT_EQ(first._Speed, 2);
    EXPECT_EQ(first._Rarity, Rarity::Rare);
    EXPECT_EQ(first._Text, "Hej");
    EXPECT_EQ(first._Colors[0], Color(1, 0, 0));
    EXPECT_EQ(first._Colors[1], Color(0, 1, 0, 0.5f));
    EXPECT_NEAR((first._Turn * Vec3(0, 0, 1)).x, 1, 1e-5f);
    EXPECT_EQ(first._Range.Min, 2);
    EXPECT_EQ(first._Range.Max, 10);
    ASSERT_TRUE(first._Condition);
    EXPECT_EQ(first._Condition->Evaluate(), 7 + 3);
    EXPECT_EQ(static_cast<Near&>(*first._Condition).Who.Get(), &second);
    EXPECT_EQ(first._Prices.at("Gold"), 5);
    EXPECT_EQ(first._Limit, 3);
    EXPECT_FALSE(second._Limit);
    first._Click.Invoke();
    EXPECT_EQ(second._Number, 9);
    EXPECT_EQ(second.GetTransform().LocalPosition(), Vec3(14, 0, 0));
    EXPECT_FALSE(second.GetSceneObject().IsActive());
}

TEST_F(ContentTest, UnusedAssetsAreUnloadedAndCanBeLoadedAgain) {
    SceneObject* yard = Instantiate(Content::Load<SceneObject>("Content/Yard"));
    EXPECT_EQ(Content::UnloadUnused(), 0) << "code that loaded an asset by name may still hold a pointer to it";
    Content::AllowUnloading("Content/Yard");
    EXPECT_EQ(Content::UnloadUnused(), 1);
    World.RunFrame();
    EXPECT_EQ(yard->GetTransform().Child(0).Get<Marker>()->_All[1]->Count(), 7)
        << "the other file, which the copy refers to, is still loaded";
    Destroy(yard);
    World.RunFrame();
    EXPECT_EQ(Content::UnloadUnused(), 1);
    World.RunFrame();
    const Ref<SceneObject> again = Content::Load<SceneObject>("Content/Yard");
    EXPECT_EQ(again->GetTransform().Child(0).Get<Marker>()->_All[1]->Count(), 7);
}

TEST_F(ContentTest, AssetsOfASceneThatIsStillLoadingAreNotUnloaded) {
    Scenes::Load("Content/Visitor");
    World.RunFrame();
    EXPECT_EQ(Content::UnloadUnused(), 0);
    World.RunFrame();
    EXPECT_EQ(Scenes::FindObject("Visitor")->Get<Marker>()->_All[0]->Count(), 7);
}

TEST_F(ContentTest, ChangesACopyOfAnotherTemplate) {
    SceneObject* street = Instantiate(Content::Load<SceneObject>("Content/Street"));
    EXPECT_TRUE(World.ConsumeWarnings().empty());
    SceneObject& yard = street->GetTransform().Child(0).GetSceneObject();
    EXPECT_EQ(yard.Name(), "Mine");
    EXPECT_EQ(yard.GetTransform().ChildCount(), 3);
    Marker& first = *yard.GetTransform().Child(0).Get<Marker>();
    EXPECT_EQ(first._Speed, 5);
    EXPECT_EQ(first._Next.Get(), yard.GetTransform().Child(1).Get<Marker>());
    EXPECT_TRUE(yard.GetTransform().Child(1).GetSceneObject().IsActive());
    EXPECT_EQ(street->Get<Marker>()->_Next.Get(), &first);
}

TEST_F(ContentTest, ReportsEveryErrorWithItsLineAndUsesTheRest) {
    const Ref<SceneObject> bad = Content::Load<SceneObject>("Content/Bad");
    const std::vector<std::string> expected = {
        "Content/Bad.json:3: Marker: there is no field '_Nxt'; did you mean '_Next'?",
        "Content/Bad.json:4: Marker._Next: no object 'W9' below 'Bad'",
        "Content/Bad.json:5: Marker._Speed: a number is expected",
        "Content/Bad.json:6: Marker._All[0]: there is no content 'Weapons/None'",
        "Content/Bad.json:6: Marker._All[1]: 'Pistol' (Weapon) does not fit",
        "Content/Bad.json:7: Marker._Number: a whole number within the range of the field is expected",
        "Content/Bad.json:8: Marker._Rarity: one of Common, Rare is expected",
        "Content/Bad.json:9: Marker._Condition: unknown or unsuitable type 'Marker'",
        "Content/Bad.json:10: Marker._Colors[0]: a colour such as \"#FFC933\" is expected",
        "Content/Bad.json:11: Marker._Range: 13 brings bad luck",
        "Content/Bad.json:11: Marker._Prices: an object whose keys are texts is expected",
        "Content/Bad.json:12: '_Limit' appears twice",
        "Content/Bad.json:13: enabled: true or false is expected",
        "Content/Bad.json:16: no class 'Markr' is registered; each module's RegisterTypes.cpp lists its classes",
        "Content/Bad.json:16: 'Gold' appears twice",
        "Content/Bad.json:17: Transform: a scene object has one transform",
        "Content/Bad.json:18: ambiguous component type 'Twin' (write one of Left.Twin, Right.Twin)",
        "Content/Bad.json:19: tag: a text is expected",
        "Content/Bad.json:20: children: a list is expected",
        "Content/Bad.json:21: an object is expected",
    };
    EXPECT_EQ(World.ConsumeWarnings(), expected);
    ASSERT_TRUE(bad);
    EXPECT_EQ(bad->Get<Marker>()->_Text, "still read");

    EXPECT_FALSE(Content::Load<Weapon>("Content/Empty"));
    EXPECT_FALSE(Content::Load<Weapon>("Content/Empty"));
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u) << "the error is reported only once";

    EXPECT_TRUE(Content::Load<SceneObject>("Content/Cut")) << "everything before the syntax error is used";
    const std::vector<std::string> warnings = World.ConsumeWarnings();
    ASSERT_FALSE(warnings.empty());
    EXPECT_EQ(warnings.front(), "Content/Cut.json:3: Missing a closing quotation mark in string.");

    const Ref<SceneObject> ring = Content::Load<SceneObject>("Content/Ring");
    EXPECT_EQ(World.ConsumeWarnings(), (std::vector<std::string>{
                                           "Content/Ring.json:1: 'Content/Ring' depends on this object and cannot be copied into it",
                                           "Content/Ring.json:2: 'Content/Ring' depends on this object and cannot be copied into it",
                                       }));
    EXPECT_EQ(ring->GetTransform().ChildCount(), 2) << "the rest is used";
}

TEST_F(ContentTest, ListsOmitElementsThatCannotBeRead) {
    auto* marker = Content::Load<SceneObject>("Content/Gaps")->Get<Marker>();
    EXPECT_EQ(World.ConsumeWarnings().size(), 3u);
    EXPECT_EQ(marker->_All, (std::vector<Ref<ICounts>>{marker, marker}));
}

TEST_F(ContentTest, ASceneObjectCannotBeLoadedAsAnAsset) {
    EXPECT_FALSE(Content::Load<Object>("Content/NoAsset"));
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>{"Content/NoAsset.json:1: unknown type 'SceneObject'"});
}

TEST_F(ContentTest, AFileThatDefinesNothingCausesAWarning) {
    const TemporaryFolder folder;
    Content::AddFolder(folder.Path().string());
    std::ofstream(folder.Path() / "Nothing.json") << "{}";
    std::ofstream(folder.Path() / "OnlyAName.json") << R"({ "name": "Currencies" })";
    for (const std::string file : {"Nothing", "OnlyAName"}) {
        EXPECT_TRUE(Content::Load<SceneObject>(file));
        EXPECT_EQ(
            World.ConsumeWarnings(),
            std::vector{file + ".json:1: a template needs \"components\", \"children\" or \"from\"; an asset begins with its \"type\""});
    }
}

TEST_F(ContentTest, ReportsSoundsAndFontsThatCannotBeRead) {
    const TemporaryFolder folder;
    Content::AddFolder(folder.Path().string());
    for (const std::string name : {"Noise.wav", "Letters.otf"}) {
        std::ofstream(folder.Path() / name) << "RIFF1234";
        EXPECT_FALSE(Content::Load<Object>(name.substr(0, name.find('.'))));
        const std::vector<std::string> warnings = World.ConsumeWarnings();
        ASSERT_EQ(warnings.size(), 1u) << name;
        EXPECT_TRUE(warnings[0].starts_with(name + ": ")) << warnings[0];
    }
}

TEST_F(ContentTest, EachFileIsLoadedOnceEvenIfAssetsReferToEachOther) {
    const Ref<Weapon> pistol = Content::Load<Weapon>("Content/Pistol");
    EXPECT_EQ(Weapon::Log, "Rifle+ Pistol+ ") << "an asset wakes after the assets that it refers to";
    EXPECT_EQ(pistol->_Better->_Better, pistol);
    EXPECT_EQ(Content::Load<Weapon>("Content/Pistol"), pistol);
    EXPECT_FALSE(Content::Load<SceneObject>("Content/Pistol"));
    EXPECT_FALSE(Content::Load<Weapon>("Content/Nothing"));
    EXPECT_FALSE(Content::Load<Weapon>("../Content/Pistol"));
    EXPECT_EQ(Content::LoadAll<Weapon>("Content").size(), 2u);
    EXPECT_TRUE(World.ConsumeWarnings().empty());

    const Operation loading = Content::LoadAsync("Content/Yard");
    EXPECT_FALSE(loading.IsDone());
    World.RunFrame();
    EXPECT_TRUE(loading.IsDone());

    Weapon& copy = Content::MakeCopy(*pistol);
    EXPECT_EQ(copy._Power, 30);
    Weapon::Log.clear();
    Loop::Stop();
    EXPECT_EQ(Weapon::Log, "end:Pistol end:Rifle end:Pistol ");
}

TEST_F(ContentTest, ScenesCanBeLoadedMergedAndUnloaded) {
    EXPECT_THROW(Loop::Start("Scenes/Nowhere"), Error);
    EXPECT_THROW(Loop::Start("Scenes/Content/NoScene"), Error);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>{"Scenes/Content/NoScene.json:1: a scene begins with \"type\": \"Scene\""});
    Loop::Start("Scenes/Content/First");
    const Ref<Scene> first = Scenes::Active();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->Name(), "First");
    Marker* marker = Scenes::FindFirst<Marker>();
    ASSERT_NE(marker, nullptr);
    EXPECT_EQ(marker->_Next.Get(), Scenes::FindObject("Inner")->Get<Marker>()) << "paths in a scene file start at the root objects";

    EXPECT_FALSE(Scenes::Load("Content/Nowhere"));
    const Operation loading = Scenes::Load("Content/First");
    World.RunFrame();
    EXPECT_EQ(loading.Progress(), 0.5f);
    EXPECT_EQ(Scenes::Loaded().size(), 1u);
    World.RunFrame();
    EXPECT_TRUE(loading.IsDone());
    ASSERT_EQ(Scenes::Loaded().size(), 2u);
    const Ref<Scene> second = Scenes::Loaded()[1];
    EXPECT_EQ(Scenes::Find("First"), first);

    SceneObject& kept = SceneObject::Make("Kept");
    Scenes::KeepAcrossScenes(kept);
    EXPECT_FALSE(Scenes::Unload(kept.GetScene()));
    const Operation unloading = Scenes::Unload(first);
    EXPECT_TRUE(first);
    World.RunFrame();
    EXPECT_TRUE(unloading.IsDone());
    EXPECT_FALSE(first);
    EXPECT_EQ(Scenes::Active(), second);
    EXPECT_TRUE(kept.IsActiveInHierarchy());

    Scene& created = Scenes::Create("Managers");
    Scenes::Move(kept, &created);
    const std::size_t roots = created.Roots().size() + second->Roots().size();
    Scenes::Merge(second, &created);
    EXPECT_EQ(created.Roots().size(), roots);
    EXPECT_FALSE(second);
}

TEST_F(ContentTest, ASceneCanBeUnloadedByItsOwnRoutine) {
    Scene& scene = Scenes::Create("Comic");
    Scenes::SetActive(&scene);
    const Ref<SceneUnloader> unloader = &SceneObject::Make("SceneUnloader").Add<SceneUnloader>();
    World.RunFrame();
    World.RunFrame();
    const Operation unloading = unloader->Unloading;
    World.RunFrame();
    EXPECT_EQ(std::exchange(SceneUnloader::Log, {}), "requested destroyed ");
    EXPECT_TRUE(unloading.IsDone());
    EXPECT_FALSE(unloader);
}

TEST(ShippedContent, HasNoErrors) {
    TestWorld world(TestWorld::Content::Shipped);
    for (const std::string& error : Content::CheckAllFiles()) ADD_FAILURE() << error;
}

}  // namespace
