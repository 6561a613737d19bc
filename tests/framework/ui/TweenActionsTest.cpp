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

// ---- What is looked at

template <class T, class V> T* OwnerOf(V (T::*)() const);
template <auto Getter, int Part = 0> double See(const SceneObject& object) {  // one number of a property
    using T = std::remove_pointer_t<decltype(OwnerOf(Getter))>;
    return TweenValue((object.Get<T>()->*Getter)()).Numbers[Part];
}
template <auto Getter, int Axis> double SeeAngle(const SceneObject& object) {
    return Math::ToEuler((object.GetTransform().*Getter)())[Axis];
}
template <class Label> double SeeLength(const SceneObject& object) { return static_cast<double>(object.Get<Label>()->Text().size()); }
double SeeMixer(const SceneObject&) { return AudioManager::MixerValue("Volume"); }
double SeeBoth(const SceneObject& object) {  // ends of a ribbon
    const auto* ribbon = object.Get<Ribbon>();
    return ribbon->StartWidth() + 10 * ribbon->EndWidth() + 100 * ribbon->StartColor().r + 1000 * ribbon->EndColor().r;
}

constexpr auto Place = &See<&Transform::Position>;
constexpr auto Height = &See<&Transform::Position, 1>;
constexpr auto Depth = &See<&Transform::Position, 2>;
constexpr auto LocalPlace = &See<&Transform::LocalPosition>;
constexpr auto LocalHeight = &See<&Transform::LocalPosition, 1>;
constexpr auto LocalDepth = &See<&Transform::LocalPosition, 2>;
constexpr auto Width = &See<&Transform::LocalScale>;
constexpr auto Angle = &SeeAngle<&Transform::Rotation, 2>;
constexpr auto LocalAngle = &SeeAngle<&Transform::LocalRotation, 2>;
constexpr auto View = &See<&Transform::Forward>;
constexpr auto Anchored = &See<&RectTransform::AnchoredPosition>;
constexpr auto AnchoredY = &See<&RectTransform::AnchoredPosition, 1>;
constexpr auto Red = &See<&Graphic::Color>;
constexpr auto Alpha = &See<&Graphic::Color, 3>;

// ---- The table: what stands there in the middle and at the end. The start is what was there before.

constexpr double Mean = -1e6;   // halfway between start and end
constexpr double Moved = -2e6;  // somewhere else, and back at the start in the end

struct Row {
    std::string_view Action, Fields;
    double (*Seen)(const SceneObject&);
    double End = Moved, Middle = Mean;
};
constexpr std::string_view Black = R"("_EndColor": "#000000")", Clear = R"("_EndValue": 0)";
constexpr Row Rows[] = {
    {"AudioMixerSetFloat", R"("_Name": "Volume", "_Value": 0.5)", &SeeMixer, 0.5},
    {"AudioSourceFade", Clear, &See<&AudioSource::Volume>, 0},
    {"AudioSourcePitch", R"("_EndValue": 2)", &See<&AudioSource::Pitch>, 2},
    {"CameraAspect", R"("_EndValue": 3)", &See<&Camera::Aspect>, 3},
    {"CameraFarClipPlane", R"("_EndValue": 50)", &See<&Camera::Far>, 50},
    {"CameraFieldOfView", R"("_EndValue": 30)", &See<&Camera::FieldOfView>, 30},
    {"CameraNearClipPlane", R"("_EndValue": 1)", &See<&Camera::Near>, 1},
    {"CameraOrthoSize", R"("_EndValue": 9)", &See<&Camera::OrthographicSize>, 9},
    {"CameraColor", Black, &See<&Camera::Background>, 0},
    {"CameraPixelRect", R"("_Rect": [0, 0, 20, 40])", &See<&Camera::PixelViewport, 2>, 20},
    {"CameraRect", R"("_Rect": [0.5, 0, 0.5, 1])", &See<&Camera::Viewport>, 0.5},
    {"CameraShakePosition", "", Place},
    {"CameraShakeRotation", "", Angle},
    {"CanvasGroupFade", Clear, &See<&CanvasGroup::Alpha>, 0},
    {"GraphicFade", Clear, Alpha, 0},
    {"GraphicColor", Black, Red, 0},
    {"GraphicBlendableColor", Black, Red, 0},
    {"ImageFade", Clear, Alpha, 0},
    {"ImageFillAmount", Clear, &See<&Image::FillAmount>, 0},
    {"ImageGradientColor", R"("_Gradient": [[0, "#FF0000"], [0.5, "#330000"], [1, "#000000"]])", Red, 0, 0.2},
    {"ImageColor", Black, Red, 0},
    {"ImageBlendableColor", Black, Red, 0},
    {"LayoutElementFlexibleSize", R"("_EndValue": [5, 0])", &See<&LayoutElement::FlexibleSize>, 5},
    {"LayoutElementMinSize", R"("_EndValue": [5, 0])", &See<&LayoutElement::MinSize>, 5},
    {"LayoutElementPreferredSize", R"("_EndValue": [5, 0])", &See<&LayoutElement::PreferredSize>, 5},
    {"LightColor", Black, &See<&Light::Color>, 0},
    {"LightBlendableColor", Black, &See<&Light::Color>, 0},
    {"LightIntensity", Clear, &See<&Light::Intensity>, 0},
    {"LightShadowStrength", Clear, &See<&Light::ShadowStrength>, 0},
    {"LineRendererColor", R"("_StartColorA": "#FFFFFF", "_StartColorB": "#FFFFFF", "_EndColorA": "#000000", "_EndColorB": "#000000")",
     &SeeBoth, 1.1},
    {"RectTransformAnchorPos", R"("_EndValue": [8, 0])", Anchored, 8},
    {"RectTransformAnchorPosX", R"("_EndXValue": 8)", Anchored, 8},
    {"RectTransformAnchorPosY", R"("_EndYValue": 8)", AnchoredY, 8},
    {"RectTransformAnchorMin", R"("_EndValue": [0, 0])", &See<&RectTransform::AnchorMin>, 0},
    {"RectTransformAnchorMax", R"("_EndValue": [1, 1])", &See<&RectTransform::AnchorMax>, 1},
    {"RectTransformJumpAnchorPos", R"("_EndValue": [8, 0], "_JumpPower": 5, "_NumJumps": 1)", AnchoredY, 0, 6},
    {"RectTransformPivot", R"("_EndValue": [0, 0])", &See<&RectTransform::Pivot>, 0},
    {"RectTransformPivotX", Clear, &See<&RectTransform::Pivot>, 0},
    {"RectTransformPivotY", Clear, &See<&RectTransform::Pivot, 1>, 0},
    {"RectTransformPunchAnchorPos", R"("_Punch": [40, 0], "_Vibrato": 3)", Anchored},
    {"RectTransformShakeAnchorPos", R"("_Vibrato": 5)", Anchored},
    {"RectTransformSizeDelta", R"("_EndValue": [8, 0])", &See<&RectTransform::SizeDelta>, 8},
    {"Rigidbody2DMove", R"("_EndValue": [8, 0])", Place, 8},
    {"Rigidbody2DMoveX", R"("_EndValue": 8)", Place, 8},
    {"Rigidbody2DMoveY", R"("_EndValue": 8)", Height, 8},
    {"Rigidbody2DJump", R"("_EndValue": [8, 4], "_JumpPower": 5, "_NumJumps": 1)", Height, 4, 9},
    {"Rigidbody2DRotate", R"("_EndValue": 90)", Angle, 90},
    {"RigidbodyMove", R"("_EndValue": [8, 0, 0])", Place, 8},
    {"RigidbodyMoveX", R"("_EndValue": 8)", Place, 8},
    {"RigidbodyMoveY", R"("_EndValue": 8)", Height, 8},
    {"RigidbodyMoveZ", R"("_EndValue": 8)", Depth, 8},
    {"RigidbodyJump", R"("_EndValue": [8, 4, 0], "_JumpPower": 5, "_NumJumps": 1)", Height, 4, 9},
    {"RigidbodyRotate", R"("_EndValue": [0, 0, 90])", Angle, 90},
    {"RigidbodyLookAt", R"("_EndValue": [99, 4, 6])", View, 1, 0.70711},
    {"ScrollRectNormalizedPos", R"("_EndValue": [1, 0])", &See<&ScrollView::NormalizedPosition>, 1},
    {"ScrollRectHorizontalNormalizedPos", R"("_EndValue": 1)", &See<&ScrollView::NormalizedPosition>, 1},
    {"ScrollRectVerticalNormalizedPos", R"("_EndValue": 1)", &See<&ScrollView::NormalizedPosition, 1>, 1},
    {"SliderValue", R"("_EndValue": 1)", &See<&Slider::Value>, 1},
    {"SpriteRendererColor", Black, &See<&SpriteRenderer::Color>, 0},
    {"SpriteRendererFade", Clear, &See<&SpriteRenderer::Color, 3>, 0},
    {"SpriteRendererGradientColor", R"("_Gradient": [[0, "#FF0000"], [1, "#000000"]])", &See<&SpriteRenderer::Color>, 0, 0.5},
    {"SpriteRendererBlendableColor", Black, &See<&SpriteRenderer::Color>, 0},
    {"RichTextColor", Black, Red, 0},
    {"RichTextFaceColor", Black, Red, 0},
    {"RichTextGlowColor", R"("_EndColor": "#FF0000")",
     [](const SceneObject& o) { return Color(o.Get<RichTextLabel>()->GlowColor()).r * 1.0; }, 1},
    {"RichTextOutlineColor", R"("_EndColor": "#FF0000")",
     [](const SceneObject& o) { return Color(o.Get<RichTextLabel>()->OutlineColor()).r * 1.0; }, 1},
    {"RichTextFaceFade", Clear, Alpha, 0},
    {"RichTextFade", Clear, Alpha, 0},
    {"RichTextFontSize", R"("_EndValue": 72)", &See<&ALabel::FontSize>, 72},
    {"RichTextScale", R"("_EndValue": 5)", &See<&Transform::LocalScale, 1>, 5},
    {"RichTextMaxVisibleCharacters", R"("_EndCharacterCount": 1)", &See<&RichTextLabel::MaxVisibleCharacters>, 1, 2},
    {"RichTextText", R"("_EndText": "<b>Hi</b> you")", &SeeLength<RichTextLabel>, 13, 10},
    {"TextColor", Black, Red, 0},
    {"TextFade", Clear, Alpha, 0},
    {"TextBlendableColor", Black, Red, 0},
    {"TextText", R"("_EndText": "<b>ab cdef", "_RichTextEnabled": false, "_ScrambleMode": "Numerals")", &SeeLength<TextLabel>, 10, 10},
    {"TrailRendererResize", R"("_ToStartWidth": 1, "_ToEndWidth": 2)", &SeeBoth, 1121},
    {"TrailRendererTime", R"("_EndValue": 3)", &See<&TrailRenderer::Time>, 3},
    {"TransformMove", R"("_EndValue": [8, 0, 0])", Place, 8},
    {"TransformMoveX", R"("_EndValue": 8)", Place, 8},
    {"TransformMoveY", R"("_EndValue": 8)", Height, 8},
    {"TransformMoveZ", R"("_EndValue": 8)", Depth, 8},
    {"TransformLocalMove", R"("_EndValue": [8, 0, 0])", LocalPlace, 8},
    {"TransformLocalMoveX", R"("_EndValue": 8)", LocalPlace, 8},
    {"TransformLocalMoveY", R"("_EndValue": 8)", LocalHeight, 8},
    {"TransformLocalMoveZ", R"("_EndValue": 8)", LocalDepth, 8},
    {"TransformScale", R"("_EndValue": [5, 1, 1])", Width, 5},
    {"TransformScaleX", R"("_EndValue": 5)", Width, 5},
    {"TransformScaleY", R"("_EndValue": 5)", &See<&Transform::LocalScale, 1>, 5},
    {"TransformScaleZ", R"("_EndValue": 5)", &See<&Transform::LocalScale, 2>, 5},
    {"TransformJump", R"("_EndValue": [8, 4, 0], "_JumpPower": 5, "_NumJumps": 3)", Height, 4, 9},
    {"TransformLocalJump", R"("_EndValue": [8, 2, 0], "_JumpPower": 5, "_NumJumps": 1)", LocalHeight, 2, 7},
    {"TransformRotate", R"("_EndValue": [0, 0, 90])", Angle, 90},
    {"TransformRotateQuaternion", R"("_EndValue": [0, 0, 90])", Angle, 90},
    {"TransformLocalRotate", R"("_EndValue": [0, 0, 720], "_RotateMode": "Beyond360")", LocalAngle, 0, 0},
    {"TransformLocalRotateQuaternion", R"("_EndValue": [0, 0, 90])", LocalAngle, 90},
    {"TransformLookAt", R"("_Towards": [99, 70, 6], "_AxisConstraint": "Y")", View, 1, 0.70711},
    {"TransformPunchPosition", R"("_Punch": [4, 0, 0], "_Vibrato": 3)", LocalPlace},
    {"TransformPunchRotation", R"("_Punch": [0, 0, 40], "_Vibrato": 3)", LocalAngle},
    {"TransformPunchScale", R"("_Punch": [1, 0, 0], "_Vibrato": 3)", Width},
    {"TransformShakePosition", R"("_Vibrato": 5)", LocalPlace},
    {"TransformShakeRotation", R"("_Vibrato": 5)", LocalAngle},
    {"TransformShakeScale", R"("_Vibrato": 5)", Width},
    {"TransformBlendableMoveBy", R"("_EndValue": [8, 0, 0])", Place, 10},
    {"TransformBlendableLocalMoveBy", R"("_EndValue": [8, 0, 0])", LocalPlace, 9},
    {"TransformBlendableRotateBy", R"("_ByValue": [0, 0, 90])", Angle, 90},
    {"TransformBlendableLocalRotateBy", R"("_ByValue": [0, 0, 540], "_RotateMode": "Beyond360")", LocalAngle, 180, 270},
    {"TransformPath", R"("_EndValue": [8, 0, 0])", LocalPlace, 9},
    {"TransformBlendableScaleBy", R"("_EndValue": [8, 0, 0])", LocalPlace, 9},
    {"TransformLocalPath", R"("_EndValue": [8, 0, 0])", Width, 9},
};

class TweenActionsTest : public testing::Test {
protected:
    // An object with what the action needs, one unit off its parent, which stands one unit off the middle.
    SceneObject& MakeTarget(const Type& kind) {
        SceneObject& above = SceneObject::Make("Above");
        above.GetTransform().SetPosition({1, 2, 3});
        SceneObject& target = SceneObject::Make("Target", &above.GetTransform(), true);
        target.GetTransform().SetLocalPosition({1, 2, 3});
        if (!target.Get(kind)) target.Add(kind);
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
    // The action as content has it, in a preset of its own.
    Ref<TweenAnimationPreset> Author(std::string_view action, std::string_view fields) {
        const std::string name = "Preset" + std::to_string(++_presets);
        std::ofstream(_folder.Path() / (name + ".json"))
            << R"({ "type": "TweenAnimationPreset", "_Sequence": [{ "type": "TweenPresetSequenceSegment", "_ObjectAction": { "type": ")"
            << action << R"(TweenAction")" << (fields.empty() ? "" : ", ") << fields << " } }] }";
        return Content::Load<TweenAnimationPreset>(name);
    }
    static TweenSequence Play(const TweenAnimationPreset& preset, SceneObject& target) {
        TweenSequence sequence = Tweens::Sequence(SceneObject::Make("Player"));
        preset.AddToSequence(sequence, &target);
        Pass(0);
        return sequence;
    }
    static void Pass(float seconds) { Tweens::Update(TweenUpdate::Frame, seconds, seconds); }

    TestWorld _world;
    TemporaryFolder _folder;
    int _presets = 0;

    void SetUp() override { Content::AddFolder(_folder.Path().string()); }
};

}  // namespace

TEST_F(TweenActionsTest, EveryKindMovesWhatItIsCalledBy) {
    for (const Type* type : Orvik::Core::Utils::ReflectionHelper::GetAssignableSubtypes(TypeOf<ATweenObjectAction>()))
        if (std::ranges::none_of(Rows, [&](const Row& row) { return type->ShortName() == std::string(row.Action) + "TweenAction"; }))
            ADD_FAILURE() << type->ShortName() << " is missing in the table";

    for (const Row& row : Rows) {
        SCOPED_TRACE(row.Action);
        const Ref<TweenAnimationPreset> preset = Author(row.Action, row.Fields);
        ASSERT_TRUE(preset);
        const Ref<SceneObject> target = &MakeTarget(MakeAction(row.Action)->TargetType());
        ASSERT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());

        const double start = row.Seen(*target), end = row.End == Moved ? start : row.End;
        const auto expect = [&](double value, const char* when) {
            EXPECT_NEAR(row.Seen(*target), value, 2e-3 * std::max(1.0, std::abs(value))) << when;
        };
        TweenSequence sequence = Play(*preset, *target);
        expect(start, "at the start");
        Pass(0.5f);
        const double middle = row.Seen(*target);
        if (row.End == Moved)
            EXPECT_GT(std::abs(middle - start), 1e-3);
        else
            expect(row.Middle == Mean ? (start + end) / 2 : row.Middle, "in the middle");
        sequence.Rewind();
        expect(start, "rewound");
        sequence.Play();
        Pass(0.4f);
        Pass(0.1f);
        expect(middle, "in the middle again");
        Pass(0.5f);
        expect(end, "at the end");
        EXPECT_FALSE(sequence.Exists());

        sequence = Play(*preset, *target);
        Pass(0.3f);
        const double killed = row.Seen(*target);
        sequence.Kill();
        Pass(0.3f);
        EXPECT_EQ(row.Seen(*target), killed) << "killed";

        Play(*preset, *target);
        Pass(0.3f);
        DestroyNow(target);
        Pass(0.9f);
        EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>()) << "its target was destroyed on the way";
    }
}

TEST_F(TweenActionsTest, WhatIsBlendableAddsUp) {
    struct Case {
        std::string_view First, Second;
        std::string_view FieldsOfFirst, FieldsOfSecond;
        double (*Seen)(const SceneObject&);
        double Change;
    };
    constexpr std::string_view Right = R"("_EndValue": [1, 0, 0])", RightAndUp = R"("_EndValue": [2, 2, 0])";
    for (const Case& each : {
             Case{"TransformBlendableMoveBy", "TransformBlendableMoveBy", Right, RightAndUp, Place, 3},
             Case{"TransformBlendableMoveBy", "TransformPath", Right, RightAndUp, Place, 3},
             Case{"TransformBlendableLocalMoveBy", "TransformBlendableScaleBy", RightAndUp, Right, LocalPlace, 3},
             Case{"TransformLocalPath", "TransformLocalPath", Right, RightAndUp, Width, 3},
             Case{"TransformBlendableRotateBy", "TransformBlendableLocalRotateBy", R"("_ByValue": [0, 0, 30])", R"("_ByValue": [0, 0, 20])",
                  Angle, 50},
             Case{"ImageBlendableColor", "GraphicBlendableColor", R"("_EndColor": "#999999")", R"("_EndColor": "#CCCCCC")", Red, -0.6},
         }) {
        SCOPED_TRACE(each.First);
        SceneObject& target = MakeTarget(TypeOf<Image>());
        const double start = each.Seen(target);
        TweenSequence both = Tweens::Sequence(target);
        Author(each.First, each.FieldsOfFirst)->AddToSequence(both, &target);
        TweenSequence second = Tweens::Sequence(target);
        Author(each.Second, each.FieldsOfSecond)->AddToSequence(second, &target);
        both.Join(second);
        Pass(0);
        for (int i = 0; i < 7; ++i) Pass(0.1f);
        EXPECT_NEAR(each.Seen(target), start + each.Change * 0.7, 1e-3);
        Pass(0.3f);
        EXPECT_NEAR(each.Seen(target), start + each.Change, 1e-3);
    }
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(TweenActionsTest, SnapsToWholeUnitsOnTheWayOnly) {
    for (const auto& [action, fields] : {std::pair{"TransformMove", R"("_Snapping": true, "_EndValue": [4.5, 2, 3])"},
                                         std::pair{"TransformBlendableMoveBy", R"("_Snapping": true, "_EndValue": [2.5, 0, 0])"},
                                         std::pair{"TransformJump", R"("_Snapping": true, "_EndValue": [4.5, 2, 3], "_JumpPower": 1.2)"}}) {
        SceneObject& target = MakeTarget(TypeOf<Transform>());
        Play(*Author(action, fields), target);
        Pass(0.7f);
        EXPECT_NEAR(Place(target), 4, 1e-5) << action;
        Pass(0.3f);
        EXPECT_NEAR(Place(target), 4.5, 1e-5) << action;
    }
}

TEST_F(TweenActionsTest, WritesTextBitByBit) {
    SceneObject& target = MakeTarget(TypeOf<TextLabel>());
    target.Get<TextLabel>()->SetText("Old");
    Play(*Author("TextText", R"("_EndText": "<b>Fünf</b> X", "_ScrambleMode": "All", "_ScrambleChars": "?")"), target);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "Old");
    Pass(0.5f);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "<b>Fün?</b> ?");
    Pass(0.5f);
    EXPECT_EQ(target.Get<TextLabel>()->Text(), "<b>Fünf</b> X");
}

TEST_F(TweenActionsTest, EasesDelaysAndPassesByWhatDoesNotFit) {
    SceneObject& target = MakeTarget(TypeOf<Transform>());
    Play(*Author("TransformMoveX",
                 R"("_EndValue": 4, "_Delay": 1, "_Duration": 2, "_EaseType": "AnimationCurve", "_Curve": [[0, 0], [0.5, 1], [1, 1]])"),
         target);
    Pass(1);
    EXPECT_NEAR(Place(target), 2, 1e-5);
    Pass(1);
    EXPECT_NEAR(Place(target), 4, 1e-5);

    const TweenSequence nothing = Play(*Author("LightIntensity", "\"_EndValue\": 0"), target);
    EXPECT_FALSE(nothing.Exists()) << "there is no light: an empty sequence is over at once";
    EXPECT_EQ(_world.ConsumeWarnings(), std::vector<std::string>());

    const auto action = MakeAction("RectTransformAnchorPosX");
    EXPECT_EQ(action->ToText(), "Rect Transform Anchor Pos X");
    EXPECT_TRUE(action->IsValidFor(TypeOf<RectTransform>()));
    EXPECT_FALSE(action->IsValidFor(TypeOf<Transform>()));
}
