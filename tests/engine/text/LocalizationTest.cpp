#include "engine/text/Localization.h"

#include <gtest/gtest.h>

#include "engine/content/AuthoredEvent.h"
#include "engine/content/Content.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/text/TextCheck.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

class NameAndCount : public Component, public virtual IParameterProvider {
public:
    static void Describe(TypeBuilder<NameAndCount>& type) { type.Base<Component>(); }
    std::optional<std::string> GetParameterValue(const std::string& name) override {
        if (name == "Name") return "{[Count]}";
        return name == "Count" ? std::optional(Count) : std::nullopt;
    }
    std::string Count = "2";
};
class NameAgain : public Component, public virtual IParameterProvider {
public:
    static void Describe(TypeBuilder<NameAgain>& type) { type.Base<Component>(); }
    std::optional<std::string> GetParameterValue(const std::string& name) override {
        return name == "Name" ? std::optional<std::string>("late") : name == "Empty" ? std::optional<std::string>("") : std::nullopt;
    }
};

struct Offer {
    static void Describe(TypeBuilder<Offer>& type) { type.Field<&Offer::Title>("Title").Field<&Offer::Pages>("Pages"); }
    std::optional<LocalizedString> Title;
    OrderedMap<std::string, LocalizedString> Pages;
};
class Shop : public Component {
public:
    static void Describe(TypeBuilder<Shop>& type) {
        type.Base<Component>().Field<&Shop::Offers>("Offers").Field<&Shop::Bought>("Bought").Callable<&Shop::Close>("Close");
    }
    void Close() {}
    std::vector<Offer> Offers;
    std::vector<AuthoredCall> Bought;
};

struct LocalizationTest : testing::Test {
    LocalizationTest() {
        Content::AddFolder("test_content/Languages");
        EXPECT_TRUE(Localization::SetLanguage("x1"));
    }
    TestWorld world;
};

}  // namespace

TEST_F(LocalizationTest, FillsParametersFromTheFirstProviderThatAnswers) {
    SceneObject& object = SceneObject::Make("Text");
    object.Add<NameAndCount>();
    object.Add<NameAgain>();
    const std::pair<const char*, const char*> cases[] = {
        {"{[Name]} and {[Count]}", "{[Count]} and 2"},  // what was filled in is not searched again
        {"{[Other]} {[Count]}", "{[Other]} 2"},        {"<{[Empty]}>", "<>"}, {"{[Count] {[", "{[Count] {["}, {"", ""},
    };
    for (const auto& [text, filled] : cases) EXPECT_EQ(Localization::FillParameters(text, &object), filled) << text;

    OrderedMap<std::string, std::string> values;
    values["Weapon"] = "Rifle";
    values["Text"] = "just text";
    EXPECT_EQ(Localization::FillParameters("{[Weapon]}, {[Text]}, {[None]}", values), "Gewehr, just text, {[None]}");
}

TEST_F(LocalizationTest, AnswersTheLanguageThenEnglishThenTheTermItself) {
    EXPECT_EQ(Localization::Translate("Rifle"), "Gewehr");
    EXPECT_EQ(Localization::Translate("Window/Next"), "Next");
    EXPECT_EQ(Localization::Translate(""), "");
    EXPECT_EQ(Localization::Translate("Greeting"), "Hi {[Name]}, {[Count]} new {[Name]}");
    EXPECT_TRUE(world.ConsumeWarnings().empty());

    EXPECT_EQ(Localization::Translate("Tap!"), "Tap!");
    EXPECT_EQ(Localization::Translate("Tap!"), "Tap!");
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>{"[Localization] Unknown term 'Tap!'"});
    std::string text = "kept";
    EXPECT_FALSE(Localization::TryTranslate("Tap!", text));
    EXPECT_EQ(text, "kept");
    EXPECT_FALSE(Localization::SetLanguage("none"));
    EXPECT_EQ(Localization::Language(), "x1");
}

TEST_F(LocalizationTest, WritesTheLabelOnlyWhileEnabled) {
    SceneObject& object = SceneObject::Make("Text", {}, true);
    auto& label = object.Add<TextLabel>();
    auto& parameters = object.Add<NameAndCount>();
    auto& localize = object.Add<Localize>();

    localize.SetTerm("Greeting");
    EXPECT_EQ(label.Text(), "Hi {[Count]}, 2 new {[Count]}");
    parameters.Count = "3";
    localize.LocalizeNow();
    EXPECT_EQ(label.Text(), "Hi {[Count]}, 3 new {[Count]}");

    label.SetText("by hand");
    localize.SetTerm("");
    EXPECT_EQ(label.Text(), "by hand");
    localize.SetEnabled(false);
    localize.SetTerm("Rifle");
    EXPECT_EQ(label.Text(), "by hand");
    localize.SetEnabled(true);
    EXPECT_EQ(label.Text(), "Gewehr");

    std::string heard;
    Localization::SignalLanguageChanged().AddListener([&] { heard = label.Text(); });
    EXPECT_TRUE(Localization::SetLanguage("en"));
    EXPECT_EQ(heard, "Rifle");  // unknown in English; the labels are written before the listeners hear of it
}

TEST_F(LocalizationTest, CheckFindsWhatAPlayerWouldSee) {
    std::vector<std::string> faults;
    CheckTexts(faults);
    const auto has = [&](const char* fault) { return std::ranges::find(faults, fault) != faults.end(); };
    EXPECT_TRUE(has("Texts/x2: 'Window/Next' has other parameters than in English"));
    EXPECT_TRUE(has("Texts/x2: no font in Fonts/ has → (first in 'Window/Next')"));
    EXPECT_TRUE(has("Texts/x2: 'Window/Next' shows the unknown sprite 'nowhere'"));
    EXPECT_TRUE(has("Texts/x1: 'Window/Next' is missing"));
    EXPECT_TRUE(has("Texts/x1: 'Rifle' is unknown in English"));
    EXPECT_TRUE(std::ranges::none_of(faults, [](const std::string& fault) { return fault.starts_with("Texts/en"); }));
}

TEST_F(LocalizationTest, CheckFindsTermsAndCallsHoweverDeepTheyLie) {
    auto& shop = SceneObject::Make("Shop").Add<Shop>();
    shop.Offers.resize(2);
    shop.Offers[0].Title = LocalizedString{"Offers/None"};
    shop.Offers[1].Pages["Last"].Term = "Offers/Last";
    shop.Offers[1].Pages["Known"].Term = "Window/Next";
    shop.Offers[1].Pages["Literal"].Term = "5 / 7 done";
    shop.Bought = {{&shop.GetSceneObject(), "Close", {}}, {&shop, "Open", {}}, {{}, "Open", {}}};

    std::vector<std::string> faults;
    CheckTerms(shop, faults);
    CheckCalls(shop, faults);
    EXPECT_EQ(faults,
              (std::vector<std::string>{"unknown term 'Offers/None'", "unknown term 'Offers/Last'", "unknown operation 'Open' of 'Shop'"}));
}
