#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Value.h"
#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "framework/data/Variables.h"
#include "framework/ui/localization/LocalizableString.h"
#include "framework/ui/localization/RichTextBuilder.h"
#include "framework/ui/localization/UniversalTranslation.h"
#include "framework/view/ViewBehaviour.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::LocalizationUtils;
using namespace Orvik::LocalizationUtils::UniversalTranslation;
using Translated = Orvik::LocalizationUtils::UniversalTranslation::UniversalTranslation;

namespace {

struct LocalizationHelpers : testing::Test {
    LocalizationHelpers() {
        Content::AddFolder("test_content/Languages");
        Localization::SetLanguage("x1");
    }
    RichTextLabel& MakeLabel() {
        SceneObject& object = SceneObject::Make("Text", {}, true);
        RichTextLabel& label = object.Add<RichTextLabel>();
        object.Add<Localize>();
        return label;
    }
    TestWorld world;
};

TEST_F(LocalizationHelpers, BuildsTags) {
    const Color transparentRed{1, 0.2f, 0, 0.5f};
    RichTextBuilder& builder = RichTextBuilder::CachedBuilder().Reset();
    EXPECT_EQ(builder.BeginBold().AddText("7").EndBold().AddTextSprite("coin").Export(true), "<b>7</b> <sprite name=\"coin\">");
    EXPECT_EQ(builder.AddTextColoredRGBSprite("gem", transparentRed).Export(false), " <sprite name=\"gem\" color=#FF3300>");
    EXPECT_EQ(builder.Export(true), " <sprite name=\"gem\" color=#FF3300>");
    EXPECT_EQ(builder.BeginColorRGBA(transparentRed).EndColor().Export(true), "<color=#FF330080></color>");
    EXPECT_EQ(builder.Export(true), "");
    EXPECT_EQ(ToHexRGB({-1, 2, 0.5f, 1}), "00FF80");
}

TEST_F(LocalizationHelpers, AStringCanBeATermOrPlainText) {
    RichTextLabel& label = MakeLabel();
    LocalizableTarget target;
    target.SetTargetLocalize(label.Get<Localize>());
    EXPECT_EQ(target.TargetTextField().Get(), &label);

    LocalizableString text;
    text._term = "Rifle";
    text._stringValue = "plain";
    target.ApplyLocalizableString(&text);
    EXPECT_EQ(label.Text(), "plain");
    Localization::SetLanguage("en");
    Localization::SetLanguage("x1");
    EXPECT_EQ(label.Text(), "plain") << "a change of the language must not replace a plain text";
    text._isTerm = true;
    target.ApplyLocalizableString(&text);
    EXPECT_EQ(label.Text(), "Gewehr");
    EXPECT_EQ(text.ToText(), "Gewehr");
    target.ApplyLocalizableString(nullptr);
    EXPECT_EQ(label.Text(), "");

    OrderedMap<std::string, std::string> parameters;
    parameters["Weapon"] = "Rifle";
    EXPECT_EQ(LocalizedStringExtensions::WithLocalizedParameters(LocalizedString{"Reward"}, parameters), "Gewehr won");
}

TEST_F(LocalizationHelpers, ParametersUpdateTheTextImmediately) {
    RichTextLabel& label = MakeLabel();
    SingleStringParam& name = label.GetSceneObject().Add<SingleStringParam>();
    SingleIntParam& count = label.GetSceneObject().Add<SingleIntParam>();
    name.CheckParamName = true;
    name.ParamName = "Name";
    label.Get<Localize>()->SetTerm("Greeting");
    name.SetValue("Ann");
    EXPECT_EQ(label.Text(), "Hi Ann, 0 new Ann");
    count.SetValue(3);
    EXPECT_EQ(label.Text(), "Hi Ann, 3 new Ann");
}

TEST_F(LocalizationHelpers, ATranslationAppliesItsColourAndParameters) {
    RichTextLabel& label = MakeLabel();
    label.SetColor({0, 1, 0, 1});
    SceneObject& object = SceneObject::Make("Behaviour");
    object.SetActive(false);
    auto& behaviour = object.Add<UniversalTranslationBehaviour>();
    behaviour.Text = &label;
    behaviour.Localize = label.Get<Localize>();
    behaviour.SetTranslation({"Rifle", 1});  // before the object is active for the first time
    object.SetActive(true);

    Translated greeting("Greeting", 2,
                        {std::make_shared<StringLocalizeParam>("Name", "Ann"), std::make_shared<StringLocalizeParam>("Name", "Bob"),
                         std::make_shared<IntLocalizeParam>("Count", 4)});
    greeting.ChangeColor = true;
    behaviour.SetTranslation(greeting);
    EXPECT_EQ(label.Text(), "Hi Ann, 4 new Ann");
    EXPECT_EQ(label.Color(), Color(1, 1, 1, 1));
    behaviour.SetTranslation({"Rifle", 1});
    EXPECT_EQ(label.Color(), Color(0, 1, 0, 1));
    EXPECT_TRUE(label.Get<UniversalParamProvider>()->Params.empty());
    EXPECT_EQ(greeting.CompareTo(Translated("x", 3)), -1);
    EXPECT_EQ(greeting.CompareTo(Value(Translated("x", 1))), 1);
    EXPECT_EQ(greeting.CompareTo(Value(1)), 0);
}

TEST_F(LocalizationHelpers, SeveralTranslationsAreInsertedIntoAFormat) {
    RichTextLabel& label = MakeLabel();
    auto& format = label.GetSceneObject().Add<FormatTranslations>();
    format.Text = &label;
    Translated rifle("Rifle", 0);
    rifle.ChangeColor = true;
    rifle.TextColor = {1, 0, 0, 0.5f};
    const FormatTranslations::FormatParam red(std::make_shared<ColoredTermLocalizeParam>("P", "Rifle", Color(0, 0, 1, 1)));
    format.SetTranslations({FormatTranslations::FormatParam(rifle), red});
    EXPECT_EQ(label.Text(), "<color=#FF0000>Gewehr</color>: <color=#0000FF>Gewehr</color>");
    format.Format = "{[a]}-{[a]}-{[a]}.";
    format.SetTranslations(std::vector<Translated>{{"Reward", 0, {std::make_shared<TermLocalizeParam>("Weapon", "Rifle")}}, {"Rifle", 0}});
    EXPECT_EQ(label.Text(), "Gewehr won-Gewehr-.");
    format.Format = "{[x]}";
    Localization::SetLanguage("en");
    EXPECT_NE(label.Text(), "Gewehr won-Gewehr-.") << "a change of the language must update the text";
}

TEST_F(LocalizationHelpers, TextsFollowVariablesWhileTheyAreShown) {
    using Orvik::DataStructures::Variables::BoolVariable;
    using Orvik::View::ABaseViewBehaviour;
    SceneObject& texts = *Instantiate(Content::Load<SceneObject>("Ui/Variables"));
    SceneObject& plainText = texts.GetTransform().Child(0).GetSceneObject();
    const Ref<BoolVariable> flag = Content::Load<BoolVariable>("Ui/States/Flag");
    const std::string trueText = flag->ToText();
    EXPECT_EQ(plainText.Get<RichTextLabel>()->Text(), trueText + "!");
    plainText.SetActive(false);
    flag->SetValue(false);
    const std::string falseText = flag->ToText();
    EXPECT_EQ(plainText.Get<RichTextLabel>()->Text(), trueText + "!");
    plainText.SetActive(true);
    EXPECT_EQ(plainText.Get<RichTextLabel>()->Text(), falseText + "!");

    const auto greeting = [](const std::string& count) { return "Hi {[Name]}, " + count + " new {[Name]}"; };
    RichTextLabel& label = *texts.Get<RichTextLabel>();
    EXPECT_EQ(label.Text(), greeting(trueText));
    texts.Get<ABaseViewBehaviour>()->OnShowView(nullptr);
    EXPECT_EQ(label.Text(), greeting(falseText));
    flag->SetValue(true);
    EXPECT_EQ(label.Text(), greeting(trueText));
    texts.Get<ABaseViewBehaviour>()->OnHideView(nullptr);
    flag->SetValue(false);
    EXPECT_EQ(label.Text(), greeting(trueText));
}

}  // namespace
