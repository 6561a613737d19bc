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
class SecondProvider : public Component, public virtual IParameterProvider {
public:
    static void Describe(TypeBuilder<SecondProvider>& type) { type.Base<Component>(); }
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

TEST_F(LocalizationTest, FillsParametersFromTheFirstProviderThatKnowsThem) {
    SceneObject& object = SceneObject::Make("Text");
    object.Add<NameAndCount>();
    object.Add<SecondProvider>();
    const std::pair<const char*, const char*> cases[] = {
        {"{[Name]} and {[Count]}", "{[Count]} and 2"},  // parameters in a filled-in value are not replaced
        {"{[Other]} {[Count]}", "{[Other]} 2"},        {"<{[Empty]}>", "<>"}, {"{[Count] {[", "{[Count] {["}, {"", ""},
    };
    for (const auto& [text, filled] : cases) EXPECT_EQ(Localization::FillParameters(text, &object), filled) << text;

    OrderedMap<std::string, std::string> values;
    values["Weapon"] = "Rifle";
    values["Text"] = "just text";
    EXPECT_EQ(Localization::FillParameters("{[Weapon]}, {[Text]}, {[None]}", values), "Gewehr, just text, {[None]}");
}

TEST_F(LocalizationTest, FallsBackToEnglishAndThenToTheTerm) {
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

TEST_F(LocalizationTest, LocalizeSetsTheTextOfTheLabelOnlyWhileEnabled) {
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

    std::string textInListener;
    Localization::SignalLanguageChanged().AddListener([&] { textInListener = label.Text(); });
    EXPECT_TRUE(Localization::SetLanguage("en"));
    // Labels are updated before the listeners are called. English has no text for this term, so the term itself is shown.
    EXPECT_EQ(textInListener, "Rifle");
}

TEST_F(LocalizationTest, TheCheckFindsMissingTextsCharactersAndSprites) {
    std::vector<std::string> errors;
    CheckTexts(errors);
    const auto has = [&](const char* error) { return std::ranges::find(errors, error) != errors.end(); };
    EXPECT_TRUE(has("Texts/x2: 'Window/Next' has other parameters than in English"));
    EXPECT_TRUE(has("Texts/x2: no font in Fonts/ has → (first in 'Window/Next')"));
    EXPECT_TRUE(has("Texts/x2: 'Window/Next' shows the unknown sprite 'nowhere'"));
    EXPECT_TRUE(has("Texts/x1: 'Window/Next' is missing"));
    EXPECT_TRUE(has("Texts/x1: 'Rifle' is unknown in English"));
    EXPECT_TRUE(std::ranges::none_of(errors, [](const std::string& error) { return error.starts_with("Texts/en"); }));
}

TEST_F(LocalizationTest, TheCheckFindsUnknownTermsAndCallsInNestedFields) {
    auto& shop = SceneObject::Make("Shop").Add<Shop>();
    shop.Offers.resize(2);
    shop.Offers[0].Title = LocalizedString{"Offers/None"};
    shop.Offers[1].Pages["Last"].Term = "Offers/Last";
    shop.Offers[1].Pages["Known"].Term = "Window/Next";
    shop.Offers[1].Pages["Literal"].Term = "5 / 7 done";
    shop.Bought = {{&shop.GetSceneObject(), "Close", {}}, {&shop, "Open", {}}, {{}, "Open", {}}};

    std::vector<std::string> errors;
    CheckTerms(shop, errors);
    CheckCalls(shop, errors);
    EXPECT_EQ(errors,
              (std::vector<std::string>{"unknown term 'Offers/None'", "unknown term 'Offers/Last'", "unknown operation 'Open' of 'Shop'"}));
}
