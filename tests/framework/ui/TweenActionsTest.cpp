#include <gtest/gtest.h>

#include <fstream>

#include "engine/audio/AudioSource.h"
#include "engine/content/Content.h"
#include "engine/motion/Tweens.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/RigidBody2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Ribbon.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "framework/core/TextExtensions.h"
#include "framework/ui/tweens/TweenObjectAction.h"
#include "framework/ui/tweens/TweenSegments.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using Orvik::Tweens::TweenAnimationPreset;
using Orvik::Tweens::ObjectActions::ATweenObjectAction;

namespace {

// ---- Functions that read a number of an object, to observe what an action changes

template <class T, class V> T* OwnerOf(V (T::*)() const);
template <auto Getter, int Index = 0> double ReadNumber(const SceneObject& object) {  // e.g. index 1 is the y of a position
    using T = std::remove_pointer_t<decltype(OwnerOf(Getter))>;
    return TweenValue((object.Get<T>()->*Getter)()).Numbers[Index];
}
template <auto Getter, int Axis> double ReadAngle(const SceneObject& object) {
    return Math::ToEuler((object.GetTransform().*Getter)())[Axis];
}
template <class Label> double ReadTextLength(const SceneObject& object) { return static_cast<double>(object.Get<Label>()->Text().size()); }
double ReadMixerVolume(const SceneObject&) { return AudioManager::MixerValue("Volume"); }
double ReadRibbon(const SceneObject& object) {  // combines the widths and the red of both ends in one number
    const auto* ribbon = object.Get<Ribbon>();
    return ribbon->StartWidth() + 10 * ribbon->EndWidth() + 100 * ribbon->StartColor().r + 1000 * ribbon->EndColor().r;
}

constexpr auto PositionX = &ReadNumber<&Transform::Position>;
constexpr auto PositionY = &ReadNumber<&Transform::Position, 1>;
constexpr auto PositionZ = &ReadNumber<&Transform::Position, 2>;
constexpr auto LocalPositionX = &ReadNumber<&Transform::LocalPosition>;
constexpr auto LocalPositionY = &ReadNumber<&Transform::LocalPosition, 1>;
constexpr auto LocalPositionZ = &ReadNumber<&Transform::LocalPosition, 2>;
constexpr auto LocalScaleX = &ReadNumber<&Transform::LocalScale>;
constexpr auto WorldAngle = &ReadAngle<&Transform::Rotation, 2>;
constexpr auto LocalAngle = &ReadAngle<&Transform::LocalRotation, 2>;
constexpr auto ForwardX = &ReadNumber<&Transform::Forward>;
constexpr auto AnchoredX = &ReadNumber<&RectTransform::AnchoredPosition>;
constexpr auto AnchoredY = &ReadNumber<&RectTransform::AnchoredPosition, 1>;
constexpr auto Red = &ReadNumber<&Graphic::Color>;
constexpr auto Alpha = &ReadNumber<&Graphic::Color, 3>;

// ---- The table of all actions, with the expected values at the end and after half of the time

constexpr double HalfwayToEnd = -1e6;    // special value of ExpectedMiddle: the mean of the start and the end
constexpr double ReturnsToStart = -2e6;  // special value of ExpectedEnd: the value changes, but ends where it started

struct Row {
    std::string_view Action, Fields;
    double (*ReadValue)(const SceneObject&);
    double ExpectedEnd = ReturnsToStart, ExpectedMiddle = HalfwayToEnd;
};
constexpr std::string_view ToBlack = R"("_EndColor": "#000000")", ToZero = R"("_EndValue": 0)";
constexpr Row Rows[] = {
    {"AudioMixerSetFloat", R"("_Name": "Volume", "_Value": 0.5)", &ReadMixerVolume, 0.5},
    {"AudioSourceFade", ToZero, &ReadNumber<&AudioSource::Volume>, 0},
    {"AudioSourcePitch", R"("_EndValue": 2)", &ReadNumber<&AudioSource::Pitch>, 2},
    {"CameraAspect", R"("_EndValue": 3)", &ReadNumber<&Camera::Aspect>, 3},
    {"CameraFarClipPlane", R"("_EndValue": 50)", &ReadNumber<&Camera::Far>, 50},
    {"CameraFieldOfView", R"("_EndValue": 30)", &ReadNumber<&Camera::FieldOfView>, 30},
    {"CameraNearClipPlane", R"("_EndValue": 1)", &ReadNumber<&Camera::Near>, 1},
    {"CameraOrthoSize", R"("_EndValue": 9)", &ReadNumber<&Camera::OrthographicSize>, 9},
    {"CameraColor", ToBlack, &ReadNumber<&Camera::Background>, 0},
    {"CameraPixelRect", R"("_Rect": [0, 0, 20, 40])", &ReadNumber<&Camera::PixelViewport, 2>, 20},
    {"CameraRect", R"("_Rect": [0.5, 0, 0.5, 1])", &ReadNumber<&Camera::Viewport>, 0.5},
    {"CameraShakePosition", "", PositionX},
    {"CameraShakeRotation", "", WorldAngle},
    {"CanvasGroupFade", ToZero, &ReadNumber<&CanvasGroup::Alpha>, 0},
    {"GraphicFade", ToZero, Alpha, 0},
    {"GraphicColor", ToBlack, Red, 0},
    {"GraphicBlendableColor", ToBlack, Red, 0},
    {"ImageFade", ToZero, Alpha, 0},
    {"ImageFillAmount", ToZero, &ReadNumber<&Image::FillAmount>, 0},
    {"ImageGradientColor", R"("_Gradient": [[0, "#FF0000"], [0.5, "#330000"], [1, "#000000"]])", Red, 0, 0.2},
    {"ImageColor", ToBlack, Red, 0},
    {"ImageBlendableColor", ToBlack, Red, 0},
    {"LayoutElementFlexibleSize", R"("_EndValue": [5, 0])", &ReadNumber<&LayoutElement::FlexibleSize>, 5},
    {"LayoutElementMinSize", R"("_EndValue": [5, 0])", &ReadNumber<&LayoutElement::MinSize>, 5},
    {"LayoutElementPreferredSize", R"("_EndValue": [5, 0])", &ReadNumber<&LayoutElement::PreferredSize>, 5},
    {"LightColor", ToBlack, &ReadNumber<&Light::Color>, 0},
    {"LightBlendableColor", ToBlack, &ReadNumber<&Light::Color>, 0},
    {"LightIntensity", ToZero, &ReadNumber<&Light::Intensity>, 0},
    {"LightShadowStrength", ToZero, &ReadNumber<&Light::ShadowStrength>, 0},
    {"LineRendererColor", R"("_StartColorA": "#FFFFFF", "_StartColorB": "#FFFFFF", "_EndColorA": "#000000", "_EndColorB": "#000000")",
     &ReadRibbon, 1.1},
    {"RectTransformAnchorPos", R"("_EndValue": [8, 0])", AnchoredX, 8},
    {"RectTransformAnchorPosX", R"("_EndXValue": 8)", AnchoredX, 8},
    {"RectTransformAnchorPosY", R"("_EndYValue": 8)", AnchoredY, 8},
    {"RectTransformAnchorMin", R"("_EndValue": [0, 0])", &ReadNumber<&RectTransform::AnchorMin>, 0},
    {"RectTransformAnchorMax", R"("_EndValue": [1, 1])", &ReadNumber<&RectTransform::AnchorMax>, 1},
    {"RectTransformJumpAnchorPos", R"("_EndValue": [8, 0], "_JumpPower": 5, "_NumJumps": 1)", AnchoredY, 0, 6},
    {"RectTransformPivot", R"("_EndValue": [0, 0])", &ReadNumber<&RectTransform::Pivot>, 0},
    {"RectTransformPivotX", ToZero, &ReadNumber<&RectTransform::Pivot>, 0},
    {"RectTransformPivotY", ToZero, &ReadNumber<&RectTransform::Pivot, 1>, 0},
    {"RectTransformPunchAnchorPos", R"("_Punch": [40, 0], "_Vibrato": 3)", AnchoredX},
    {"RectTransformShakeAnchorPos", R"("_Vibrato": 5)", AnchoredX},
    {"RectTransformSizeDelta", R"("_EndValue": [8, 0])", &ReadNumber<&RectTransform::SizeDelta>, 8},
    {"Rigidbody2DMove", R"("_EndValue": [8, 0])", PositionX, 8},
    {"Rigidbody2DMoveX", R"("_EndValue": 8)", PositionX, 8},
    {"Rigidbody2DMoveY", R"("_EndValue": 8)", PositionY, 8},
    {"Rigidbody2DJump", R"("_EndValue": [8, 4], "_JumpPower": 5, "_NumJumps": 1)", PositionY, 4, 9},
    {"Rigidbody2DRotate", R"("_EndValue": 90)", WorldAngle, 90},
    {"RigidbodyMove", R"("_EndValue": [8, 0, 0])", PositionX, 8},
    {"RigidbodyMoveX", R"("_EndValue": 8)", PositionX, 8},
    {"RigidbodyMoveY", R"("_EndValue": 8)", PositionY, 8},
    {"RigidbodyMoveZ", R"("_EndValue": 8)", PositionZ, 8},
    {"RigidbodyJump", R"("_EndValue": [8, 4, 0], "_JumpPower": 5, "_NumJumps": 1)", PositionY, 4, 9},
    {"RigidbodyRotate", R"("_EndValue": [0, 0, 90])", WorldAngle, 90},
    {"RigidbodyLookAt", R"("_EndValue": [99, 4, 6])", ForwardX, 1, 0.70711},
    {"ScrollRectNormalizedPos", R"("_EndValue": [1, 0])", &ReadNumber<&ScrollView::NormalizedPosition>, 1},
    {"ScrollRectHorizontalNormalizedPos", R"("_EndValue": 1)", &ReadNumber<&ScrollView::NormalizedPosition>, 1},
    {"ScrollRectVerticalNormalizedPos", R"("_EndValue": 1)", &ReadNumber<&ScrollView::NormalizedPosition, 1>, 1},
    {"SliderValue", R"("_EndValue": 1)", &ReadNumber<&Slider::Value>, 1},
    {"SpriteRendererColor", ToBlack, &ReadNumber<&SpriteRenderer::Color>, 0},
    {"SpriteRendererFade", ToZero, &ReadNumber<&SpriteRenderer::Color, 3>, 0},
    {"SpriteRendererGradientColor", R"("_Gradient": [[0, "#FF0000"], [1, "#000000"]])", &ReadNumber<&SpriteRenderer::Color>, 0, 0.5},
    {"SpriteRendererBlendableColor", ToBlack, &ReadNumber<&SpriteRenderer::Color>, 0},
    {"RichTextColor", ToBlack, Red, 0},
    {"RichTextFaceColor", ToBlack, Red, 0},
    {"RichTextGlowColor", R"("_EndColor": "#FF0000")",
     [](const SceneObject& object) { return static_cast<double>(Color(object.Get<RichTextLabel>()->GlowColor()).r); }, 1},
    {"RichTextOutlineColor", R"("_EndColor": "#FF0000")",
     [](const SceneObject& object) { return static_cast<double>(Color(object.Get<RichTextLabel>()->OutlineColor()).r); }, 1},
    {"RichTextFaceFade", ToZero, Alpha, 0},
    {"RichTextFade", ToZero, Alpha, 0},
    {"RichTextFontSize", R"("_EndValue": 72)", &ReadNumber<&ALabel::FontSize>, 72},
    {"RichTextScale", R"("_EndValue": 5)", &ReadNumber<&Transform::LocalScale, 1>, 5},
    {"RichTextMaxVisibleCharacters", R"("_EndCharacterCount": 1)", &ReadNumber<&RichTextLabel::MaxVisibleCharacters>, 1, 2},
    {"RichTextText", R"("_EndText": "<b>Hi</b> you")", &ReadTextLength<RichTextLabel>, 13, 10},
    {"TextColor", ToBlack, Red, 0},
    {"TextFade", ToZero, Alpha, 0},
    {"TextBlendableColor", ToBlack, Red, 0},
    {"TextText", R"("_EndText": "<b>ab cdef", "_RichTextEnabled": false, "_ScrambleMode": "Numerals")", &ReadTextLength<TextLabel>, 10, 10},
    {"TrailRendererResize", R"("_ToStartWidth": 1, "_ToEndWidth": 2)", &ReadRibbon, 1121},
    {"TrailRendererTime", R"("_EndValue": 3)", &ReadNumber<&TrailRenderer::Time>, 3},
    {"TransformMove", R"("_EndValue": [8, 0, 0])", PositionX, 8},
    {"TransformMoveX", R"("_EndValue": 8)", PositionX, 8},
    {"TransformMoveY", R"("_EndValue": 8)", PositionY, 8},
    {"TransformMoveZ", R"("_EndValue": 8)", PositionZ, 8},
    {"TransformLocalMove", R"("_EndValue": [8, 0, 0])", LocalPositionX, 8},
    {"TransformLocalMoveX", R"("_EndValue": 8)", LocalPositionX, 8},
    {"TransformLocalMoveY", R"("_EndValue": 8)", LocalPositionY, 8},
    {"TransformLocalMoveZ", R"("_EndValue": 8)", LocalPositionZ, 8},
    {"TransformScale", R"("_EndValue": [5, 1, 1])", LocalScaleX, 5},
    {"TransformScaleX", R"("_EndValue": 5)", LocalScaleX, 5},
    {"TransformScaleY", R"("_EndValue": 5)", &ReadNumber<&Transform::LocalScale, 1>, 5},
    {"TransformScaleZ", R"("_EndValue": 5)", &ReadNumber<&Transform::LocalScale, 2>, 5},
    {"TransformJump", R"("_EndValue": [8, 4, 0], "_JumpPower": 5, "_NumJumps": 3)", PositionY, 4, 9},
    {"TransformLocalJump", R"("_EndValue": [8, 2, 0], "_JumpPower": 5, "_NumJumps": 1)", LocalPositionY, 2, 7},
    {"TransformRotate", R"("_EndValue": [0, 0, 90])", WorldAngle, 90},
    {"TransformRotateQuaternion", R"("_EndValue": [0, 0, 90])", WorldAngle, 90},
    {"TransformLocalRotate", R"("_EndValue": [0, 0, 720], "_RotateMode": "Beyond360")", LocalAngle, 0, 0},
    {"TransformLocalRotateQuaternion", R"("_EndValue": [0, 0, 90])", LocalAngle, 90},
    {"TransformLookAt", R"("_Towards": [99, 70, 6], "_AxisConstraint": "Y")", ForwardX, 1, 0.70711},
    {"TransformPunchPosition", R"("_Punch": [4, 0, 0], "_Vibrato": 3)", LocalPositionX},
    {"TransformPunchRotation", R"("_Punch": [0, 0, 40], "_Vibrato": 3)", LocalAngle},
    {"TransformPunchScale", R"("_Punch": [1, 0, 0], "_Vibrato": 3)", LocalScaleX},
    {"TransformShakePosition", R"("_Vibrato": 5)", LocalPositionX},
    {"TransformShakeRotation", R"("_Vibrato": 5)", LocalAngle},
    {"TransformShakeScale", R"("_Vibrato": 5)", LocalScaleX},
    {"TransformBlendableMoveBy", R"("_EndValue": [8, 0, 0])", PositionX, 10},
    {"TransformBlendableLocalMoveBy", R"("_EndValue": [8, 0, 0])", LocalPositionX, 9},
    {"TransformBlendableRotateBy", R"("_ByValue": [0, 0, 90])", WorldAngle, 90},
    {"TransformBlendableLocalRotateBy", R"("_ByValue": [0, 0, 540], "_RotateMode": "Beyond360")", LocalAngle, 180, 270},
    {"TransformPath", R"("_EndValue": [8, 0, 0])", LocalPositionX, 9},
    {"TransformBlendableScaleBy", R"("_EndValue": [8, 0, 0])", LocalPositionX, 9},
    {"TransformLocalPath", R"("_EndValue": [8, 0, 0])", LocalScaleX, 9},
};

class TweenActionsTest : public testing::Test {
protected:
    // Makes an object with the given component. Its local position differs from its position, because its parent is not at the origin.
    SceneObject& MakeTarget(const Type& componentType) {
        SceneObject& parent = SceneObject::Make("Parent");
        parent.GetTransform().SetPosition({1, 2, 3});
        SceneObject& target = SceneObject::Make("Target", &parent.GetTransform(), true);
        target.GetTransform().SetLocalPosition({1, 2, 3});
        if (!target.Get(componentType)) target.Add(componentType);
        if (auto* label = target.Get<RichTextLabel>()) label->SetText("abc");
        if (auto* scroll = target.Get<ScrollView>()) {
            auto& content = static_cast<RectTransform&>(SceneObject::Make("Content", &target.GetTransform(), true).GetTransform());
            content.SetSizeDelta({300, 300});
            scroll->SetContent(&content);
            scroll->SetNormalizedPosition({0, 0});
        }
        return target;
    }

    static std::unique_ptr<ATweenObjectAction> MakeAction(std::string_view name) {
        const Type& type = *Type::Find(std::string(name) + "TweenAction");
        return std::unique_ptr<ATweenObjectAction>(
            static_cast<ATweenObjectAction*>(type.Upcast(type.Data().New(), TypeOf<ATweenObjectAction>())));
    }
    // Writes a content file with a preset that consists of one action, and loads it.
    Ref<TweenAnimationPreset> LoadPreset(std::string_view action, std::string_view fields) {
        const std::string name = "Preset" + std::to_string(++_presetCount);
        std::ofstream(_folder.Path() / (name + ".json"))
            << R"({ "type": "TweenAnimationPreset", "_Sequence": [{ "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": ")"
            << action << R"(TweenAction")" << (fields.empty() ? "" : ", ") << fields << " } }] }";
        return Content::Load<TweenAnimationPreset>(name);
    }
    static TweenSequence Play(const TweenAnimationPreset& preset, SceneObject& target) {
        TweenSequence sequence = Tweens::Sequence(SceneObject::Make("Player"));
        preset.AddToSequence(sequence, &target);
        AdvanceTweens(0);
        return sequence;
    }
    static void AdvanceTweens(float seconds) { Tweens::Update(TweenUpdate::Frame, seconds, seconds); }

    TestWorld _world;
    TemporaryFolder _folder;
    int _presetCount = 0;

    void SetUp() override { Content::AddFolder(_folder.Path().string()); }
};

}  // namespace

TEST_F(TweenActionsTest, EachActionChangesItsValueToTheExpectedResults) {
    for (const Type* type : Orvik::Core::Utils::ReflectionHelper::GetAssignableSubtypes(TypeOf<ATweenObjectAction>())) {
        const auto isForType = [&](const Row& row) { return type->ShortName() == std::string(row.Action) + "TweenAction"; };
        EXPECT_TRUE(std::ranges::any_of(Rows, isForType)) << type->ShortName() << " is missing in the table";
    }

    for (const Row& row : Rows) {
        SCOPED_TRACE(row.Action);
        const Ref<TweenAnimationPreset> preset = LoadPreset(row.Action, row.Fields);
        ASSERT_TRUE(preset);
        const Ref<SceneObject> target = &MakeTarget(MakeAction(row.Action)->TargetType());
        ASSERT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());

        const double start = row.ReadValue(*target);
        const double end = row.ExpectedEnd == ReturnsToStart ? start : row.ExpectedEnd;
        const auto expectValue = [&](double value, const char* moment) {
            const double tolerance = 2e-3 * std::max(1.0, std::abs(value));
            EXPECT_NEAR(row.ReadValue(*target), value, tolerance) << moment;
        };
        TweenSequence sequence = Play(*preset, *target);
        expectValue(start, "at the start");
        AdvanceTweens(0.5f);
        const double middle = row.ReadValue(*target);
        if (row.ExpectedEnd == ReturnsToStart)
            EXPECT_GT(std::abs(middle - start), 1e-3);
        else if (row.ExpectedMiddle == HalfwayToEnd)
            expectValue((start + end) / 2, "after half of the time");
        else
            expectValue(row.ExpectedMiddle, "after half of the time");

        sequence.Rewind();
        expectValue(start, "after rewinding");
        sequence.Play();
        AdvanceTweens(0.4f);
        AdvanceTweens(0.1f);
        expectValue(middle, "after half of the time, played again");
        AdvanceTweens(0.5f);
        expectValue(end, "at the end");
        EXPECT_FALSE(sequence.Exists());

        sequence = Play(*preset, *target);
        AdvanceTweens(0.3f);
        const double valueWhenKilled = row.ReadValue(*target);
        sequence.Kill();
        AdvanceTweens(0.3f);
        EXPECT_EQ(row.ReadValue(*target), valueWhenKilled) << "a killed sequence must not change the value";

        Play(*preset, *target);
        AdvanceTweens(0.3f);
        DestroyNow(target);
        AdvanceTweens(0.9f);
        EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>()) << "destroying the target must end the action without a warning";
    }
}

TEST_F(TweenActionsTest, BlendableActionsAddUp) {
    struct Case {
        std::string_view First, Second;
        std::string_view FieldsOfFirst, FieldsOfSecond;
        double (*ReadValue)(const SceneObject&);
        double ExpectedChange;
    };
    constexpr std::string_view Right = R"("_EndValue": [1, 0, 0])", RightAndUp = R"("_EndValue": [2, 2, 0])";
    for (const Case& test : {
             Case{"TransformBlendableMoveBy", "TransformBlendableMoveBy", Right, RightAndUp, PositionX, 3},
             Case{"TransformBlendableMoveBy", "TransformPath", Right, RightAndUp, PositionX, 3},
             Case{"TransformBlendableLocalMoveBy", "TransformBlendableScaleBy", RightAndUp, Right, LocalPositionX, 3},
             Case{"TransformLocalPath", "TransformLocalPath", Right, RightAndUp, LocalScaleX, 3},
             Case{"TransformBlendableRotateBy", "TransformBlendableLocalRotateBy", R"("_ByValue": [0, 0, 30])", R"("_ByValue": [0, 0, 20])",
                  WorldAngle, 50},
             Case{"ImageBlendableColor", "GraphicBlendableColor", R"("_EndColor": "#999999")", R"("_EndColor": "#CCCCCC")", Red, -0.6},
         }) {
        SCOPED_TRACE(test.First);
        SceneObject& target = MakeTarget(TypeOf<Image>());
        const double start = test.ReadValue(target);
        TweenSequence combined = Tweens::Sequence(target);
        LoadPreset(test.First, test.FieldsOfFirst)->AddToSequence(combined, &target);
        TweenSequence second = Tweens::Sequence(target);
        LoadPreset(test.Second, test.FieldsOfSecond)->AddToSequence(second, &target);
        combined.Join(second);
        AdvanceTweens(0);
        for (int i = 0; i < 7; ++i) AdvanceTweens(0.1f);
        EXPECT_NEAR(test.ReadValue(target), start + test.ExpectedChange * 0.7, 1e-3);
        AdvanceTweens(0.3f);
        EXPECT_NEAR(test.ReadValue(target), start + test.ExpectedChange, 1e-3);
    }
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenActionsTest, SnappingRoundsAllPositionsExceptTheLast) {
    for (const auto& [action, fields] : {std::pair{"TransformMove", R"("_Snapping": true, "_EndValue": [4.5, 2, 3])"},
                                         std::pair{"TransformBlendableMoveBy", R"("_Snapping": true, "_EndValue": [2.5, 0, 0])"},
                                         std::pair{"TransformJump", R"("_Snapping": true, "_EndValue": [4.5, 2, 3], "_JumpPower": 1.2)"}}) {
        SceneObject& target = MakeTarget(TypeOf<Transform>());
        Play(*LoadPreset(action, fields), target);
        AdvanceTweens(0.7f);
        EXPECT_NEAR(PositionX(target), 4, 1e-5) << action;
        AdvanceTweens(0.3f);
        EXPECT_NEAR(PositionX(target), 4.5, 1e-5) << action;
    }
}

TEST_F(TweenActionsTest, TextIsRevealedCharacterByCharacter) {
    SceneObject& target = MakeTarget(TypeOf<TextLabel>());
    target.Get<TextLabel>()->SetText("Old");
    Play(*LoadPreset("TextText", R"("_EndText": "<b>Fünf</b> X", "_ScrambleMode": "All", "_ScrambleChars": "?")"), target);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "Old");
    AdvanceTweens(0.5f);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "<b>Fün?</b> ?");
    AdvanceTweens(0.5f);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "<b>Fünf</b> X");
}

TEST_F(TweenActionsTest, ActionsSupportCurvesAndDelaysAndSkipWrongTargets) {
    SceneObject& target = MakeTarget(TypeOf<Transform>());
    Play(*LoadPreset("TransformMoveX",
                     R"("_EndValue": 4, "_Delay": 1, "_Duration": 2, "_EaseType": "AnimationCurve", "_Curve": [[0, 0], [0.5, 1], [1, 1]])"),
         target);
    AdvanceTweens(1);
    EXPECT_NEAR(PositionX(target), 2, 1e-5);
    AdvanceTweens(1);
    EXPECT_NEAR(PositionX(target), 4, 1e-5);

    const TweenSequence emptySequence = Play(*LoadPreset("LightIntensity", "\"_EndValue\": 0"), target);
    EXPECT_FALSE(emptySequence.Exists()) << "the target has no light, so the sequence is empty and must end immediately";
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());

    const auto action = MakeAction("RectTransformAnchorPosX");
    EXPECT_EQ(action->ToText(), "Rect Transform Anchor Pos X");
    EXPECT_TRUE(action->IsValidFor(TypeOf<RectTransform>()));
    EXPECT_FALSE(action->IsValidFor(TypeOf<Transform>()));
}
