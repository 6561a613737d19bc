#include "engine/audio/AudioSource.h"
#include "engine/motion/TweenProperty.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/RigidBody2D.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/Ribbon.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/text/TypedText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "framework/ui/tweens/TweenObjectAction.h"

using namespace Engine;

namespace Orvik::Tweens::ObjectActions {
namespace {

// ---- Properties that actions can change

constexpr const TweenProperty& Position = PropertyOf<&Transform::Position, &Transform::SetPosition>;
constexpr const TweenProperty& LocalPosition = PropertyOf<&Transform::LocalPosition, &Transform::SetLocalPosition>;
constexpr const TweenProperty& Rotation = PropertyOf<&Transform::Rotation, &Transform::SetRotation>;
constexpr const TweenProperty& LocalRotation = PropertyOf<&Transform::LocalRotation, &Transform::SetLocalRotation>;
constexpr const TweenProperty& Scale = PropertyOf<&Transform::LocalScale, &Transform::SetLocalScale>;
constexpr const TweenProperty& AnchoredPosition = PropertyOf<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>;
constexpr const TweenProperty& AnchorMin = PropertyOf<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>;
constexpr const TweenProperty& AnchorMax = PropertyOf<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>;
constexpr const TweenProperty& Pivot = PropertyOf<&RectTransform::Pivot, &RectTransform::SetPivot>;
constexpr const TweenProperty& SizeDelta = PropertyOf<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>;
constexpr const TweenProperty& GraphicColor = PropertyOf<&Graphic::Color, &Graphic::SetColor>;
constexpr const TweenProperty& SpriteColor = PropertyOf<&SpriteRenderer::Color, &SpriteRenderer::SetColor>;
constexpr const TweenProperty& LightColor = PropertyOf<&Light::Color, &Light::SetColor>;
constexpr const TweenProperty& ScrollPosition = PropertyOf<&ScrollView::NormalizedPosition, &ScrollView::SetNormalizedPosition>;
constexpr const TweenProperty& Position2D = PropertyOf<&RigidBody2D::Position, &RigidBody2D::SetPosition>;

constexpr TweenProperty UniformScale{
    [](Object& target) { return TweenValue(Scale.ReadWhole(target).Numbers[0]); },
    [](Object& target, const TweenValue& value) { Scale.WriteWhole(target, TweenValue(Vec3(value.As<float>()))); },
};
template <auto Getter, auto Setter> constexpr TweenProperty PackedColor{
    [](Object& label) { return TweenValue(Color(Rgba8((static_cast<RichTextLabel&>(label).*Getter)()))); },
    [](Object& label, const TweenValue& color) { (static_cast<RichTextLabel&>(label).*Setter)(Rgba8(color.As<Color>())); },
};
constexpr const TweenProperty& FaceColor = PackedColor<&Graphic::Color, &Graphic::SetColor>;

// One component of a property, such as x. It is a variable because the table passes it by reference as a template argument.
template <const TweenProperty& Whole, int Index> constexpr TweenProperty Part = Whole[Index];
constexpr int X = 0, Y = 1, Z = 2, Alpha = 3;

// ---- Types of actions, with the fields that content can set

template <std::size_t Size> struct StringLiteral {
    constexpr StringLiteral(const char (&text)[Size]) { std::copy_n(text, Size, Text); }
    constexpr operator std::string_view() const { return {Text, Size - 1}; }
    char Text[Size];
};

class Action : public ATweenObjectAction {
public:
    static void Describe(TypeBuilder<Action>& type) { type.Base<ATweenObjectAction>(); }

protected:
    virtual const TweenProperty& Property() const = 0;
};

template <class TAction> class Snapping : public TAction {
public:
    static void Describe(TypeBuilder<Snapping>& type) { type.template Base<TAction>().template Field<&Snapping::_Snapping>("_Snapping"); }
};

template <class T, StringLiteral Name = "_EndValue"> class WithEnd : public Action {
public:
    static void Describe(TypeBuilder<WithEnd>& type) { type.template Base<Action>().template Field<&WithEnd::_end>(Name); }

protected:
    T _end{};
};

template <class T, StringLiteral Name = "_EndValue"> class To : public WithEnd<T, Name> {
public:
    static void Describe(TypeBuilder<To>& type) { type.template Base<WithEnd<T, Name>>(); }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().To(target, TweenValue(this->_end), this->_Duration, this->_Snapping);
    }
};
template <class T> class By : public WithEnd<T> {
public:
    static void Describe(TypeBuilder<By>& type) { type.template Base<WithEnd<T>>(); }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().By(target, TweenValue(this->_end), this->_Duration, this->_Snapping);
    }
};
class Blend : public WithEnd<Color, "_EndColor"> {
public:
    static void Describe(TypeBuilder<Blend>& type) { type.Base<WithEnd>(); }

protected:
    Tween MakeTween(Object& target) const override { return Property().BlendTo(target, TweenValue(_end), _Duration); }
};

template <class T> class Jump : public WithEnd<T> {
public:
    static void Describe(TypeBuilder<Jump>& type) {
        type.template Base<WithEnd<T>>().template Field<&Jump::_JumpPower>("_JumpPower").template Field<&Jump::_NumJumps>("_NumJumps");
    }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().Jump(target, TweenValue(this->_end).template As<Vec3>(), _JumpPower, _NumJumps, this->_Duration,
                                     this->_Snapping);
    }

private:
    float _JumpPower = 0;
    int _NumJumps = 0;
};

template <class T> class Punch : public Action {
public:
    static void Describe(TypeBuilder<Punch>& type) {
        type.template Base<Action>()
            .template Field<&Punch::_Punch>("_Punch")
            .template Field<&Punch::_Vibrato>("_Vibrato")
            .template Field<&Punch::_Elasticity>("_Elasticity");
    }

protected:
    Tween MakeTween(Object& target) const override {
        const Vec3 punch = TweenValue(_Punch).template As<Vec3>();
        if (Property().Kind == TweenValue::Kind::Rotation) return Property().PunchAngles(target, punch, _Duration, _Vibrato, _Elasticity);
        return Property().Punch(target, punch, _Duration, _Vibrato, _Elasticity, _Snapping);
    }

private:
    T _Punch{};
    int _Vibrato = 10;
    float _Elasticity = 1;
};

class Shake : public Action {
public:
    static void Describe(TypeBuilder<Shake>& type) {
        type.Base<Action>()
            .Field<&Shake::_Strength>("_Strength")
            .Field<&Shake::_Vibrato>("_Vibrato")
            .Field<&Shake::_Randomness>("_Randomness")
            .Field<&Shake::_FadeOut>("_FadeOut");
    }

protected:
    Tween MakeTween(Object& target) const override {
        const Vec3 strength(_Strength);
        if (Property().Kind == TweenValue::Kind::Rotation)
            return Property().ShakeAngles(target, strength, _Duration, _Vibrato, _Randomness, _FadeOut);
        return Property().Shake(target, strength, _Duration, _Vibrato, _Randomness, _FadeOut, _Snapping);
    }

private:
    float _Strength = 3;
    int _Vibrato = 10;
    float _Randomness = 90;
    bool _FadeOut = true;
};

class Turn : public WithEnd<Vec3> {
public:
    static void Describe(TypeBuilder<Turn>& type) { type.Base<WithEnd>().Field<&Turn::_RotateMode>("_RotateMode"); }

protected:
    Tween MakeTween(Object& target) const override { return Property().RotateTo(target, _end, _Duration, _RotateMode); }

private:
    RotateMode _RotateMode{};
};
template <bool AboutOwnAxes> class TurnBy : public WithEnd<Vec3, "_ByValue"> {
public:
    static void Describe(TypeBuilder<TurnBy>& type) {
        type.template Base<WithEnd<Vec3, "_ByValue">>().template Field<&TurnBy::_RotateMode>("_RotateMode");
    }

protected:
    Tween MakeTween(Object& target) const override { return Property().RotateBy(target, _end, _Duration, _RotateMode, AboutOwnAxes); }

private:
    RotateMode _RotateMode{};
};
using TurnAboutWorldAxes = TurnBy<false>;
using TurnAboutOwnAxes = TurnBy<true>;

template <StringLiteral Name> class LookAt : public WithEnd<Vec3, Name> {
public:
    static void Describe(TypeBuilder<LookAt>& type) {
        type.template Base<WithEnd<Vec3, Name>>()
            .template Field<&LookAt::_AxisConstraint>("_AxisConstraint")
            .template Field<&LookAt::_UpVector>("_UpVector");
    }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().LookAt(target, this->_end, _AxisConstraint, _UpVector, this->_Duration);
    }

private:
    AxisConstraint _AxisConstraint{};
    Vec3 _UpVector{0, 1, 0};
};

class Gradient : public Action {
public:
    static void Describe(TypeBuilder<Gradient>& type) { type.Base<Action>().Field<&Gradient::_Gradient>("_Gradient"); }

protected:
    Tween MakeTween(Object& target) const override { return Property().FollowGradient(target, _Gradient, _Duration); }

private:
    ColorGradient _Gradient;
};

// ---- Special types of actions

class MixerValue : public WithEnd<float, "_Value"> {
public:
    static void Describe(TypeBuilder<MixerValue>& type) { type.Base<WithEnd>().Field<&MixerValue::_Name>("_Name"); }

protected:
    Tween MakeTween(Object& target) const override {
        return Engine::Tweens::To(
            target, [name = _Name] { return AudioManager::MixerValue(name); },
            [name = _Name](float value) { AudioManager::SetMixerValue(name, value); }, _end, _Duration);
    }

private:
    std::string _Name;
};

class LineColors : public Action {
public:
    static void Describe(TypeBuilder<LineColors>& type) {
        type.Base<Action>()
            .Field<&LineColors::_StartColorA>("_StartColorA")
            .Field<&LineColors::_StartColorB>("_StartColorB")
            .Field<&LineColors::_EndColorA>("_EndColorA")
            .Field<&LineColors::_EndColorB>("_EndColorB");
    }

protected:
    Tween MakeTween(Object& target) const override {
        auto& line = static_cast<LineRenderer&>(target);
        const auto step = [&line, from = std::array<Vec4, 2>{_StartColorA, _StartColorB},
                           to = std::array<Vec4, 2>{_EndColorA, _EndColorB}](float ratio) {
            line.SetStartColor(glm::mix(from[0], to[0], ratio));
            line.SetEndColor(glm::mix(from[1], to[1], ratio));
        };
        return Engine::Tweens::Run(line, 0.f, 1, _Duration, step);
    }

private:
    Color _StartColorA, _StartColorB, _EndColorA, _EndColorB;
};

class TrailWidths : public Action {
public:
    static void Describe(TypeBuilder<TrailWidths>& type) {
        type.Base<Action>().Field<&TrailWidths::_ToStartWidth>("_ToStartWidth").Field<&TrailWidths::_ToEndWidth>("_ToEndWidth");
    }

protected:
    Tween MakeTween(Object& target) const override {
        auto& trail = static_cast<TrailRenderer&>(target);
        const auto set = [&trail](Vec2 widths) {
            trail.SetStartWidth(widths.x);
            trail.SetEndWidth(widths.y);
        };
        return Engine::Tweens::To(
            trail, [&trail] { return Vec2(trail.StartWidth(), trail.EndWidth()); }, set, {_ToStartWidth, _ToEndWidth}, _Duration);
    }

private:
    float _ToStartWidth = 0, _ToEndWidth = 0;
};

class VisibleCharacters : public WithEnd<int, "_EndCharacterCount"> {
public:
    static void Describe(TypeBuilder<VisibleCharacters>& type) { type.Base<WithEnd>(); }

protected:
    Tween MakeTween(Object& target) const override {
        auto& label = static_cast<RichTextLabel&>(target);
        const auto step = [&label, end = static_cast<float>(_end)](int start, float ratio) {
            if (ratio == 0) {
                label.SetMaxVisibleCharacters(start);
                return;
            }
            const int startCount = start < 0 ? label.CharacterCount() : start;  // a negative start means that all are visible
            label.SetMaxVisibleCharacters(static_cast<int>(std::lround(glm::mix(static_cast<float>(startCount), end, ratio))));
        };
        return Engine::Tweens::Custom(
            label, [&label] { return label.MaxVisibleCharacters(); }, step, _Duration);
    }
};

class Write : public WithEnd<std::string, "_EndText"> {
public:
    static void Describe(TypeBuilder<Write>& type) {
        type.Base<WithEnd>()
            .Field<&Write::_RichTextEnabled>("_RichTextEnabled")
            .Field<&Write::_ScrambleMode>("_ScrambleMode")
            .Field<&Write::_ScrambleChars>("_ScrambleChars");
    }

protected:
    Tween MakeTween(Object& target) const override {
        constexpr float ChangesPerSecond = 20;
        auto& label = static_cast<ALabel&>(target);
        const auto step = [&label, typed = TypedText(_end, _RichTextEnabled, _ScrambleMode, _ScrambleChars),
                           changeCount = _Duration * ChangesPerSecond](const std::string& start, float ratio) {
            label.SetText(ratio == 0 ? start : typed.At(ratio, static_cast<int>(ratio * changeCount)));
        };
        return Engine::Tweens::Custom(
            label, [&label] { return label.Text(); }, step, _Duration);
    }

private:
    bool _RichTextEnabled = true;
    ScrambleMode _ScrambleMode{};
    std::string _ScrambleChars;
};

// ---- The table

// An action with a name for content, the type of its targets and the property that it changes.
template <StringLiteral Name, class Target, class TAction, const TweenProperty& Changed> class NamedAction final : public TAction {
public:
    static void Describe(TypeBuilder<NamedAction>& type) {
        type.Name("Orvik.Tweens.ObjectActions." + std::string(Name) + "TweenAction").template Base<TAction>();
    }
    const Type& TargetType() const override { return TypeOf<Target>(); }

protected:
    const TweenProperty& Property() const override { return Changed; }
};

constexpr TweenProperty NoProperty{};

template <StringLiteral Name, class Target, class TAction, const TweenProperty& Changed = NoProperty> void Add() {
    RegisterType<NamedAction<Name, Target, TAction, Changed>>();
}

}  // namespace
}  // namespace Orvik::Tweens::ObjectActions

namespace Orvik::Tweens {

// Each action is one line: its name in content, the type of its targets, the type of action and the property that it changes.
void RegisterTweenActions() {
    using namespace ObjectActions;

    Add<"AudioMixerSetFloat", AudioManager, MixerValue>();
    Add<"AudioSourceFade", AudioSource, To<float>, PropertyOf<&AudioSource::Volume, &AudioSource::SetVolume>>();
    Add<"AudioSourcePitch", AudioSource, To<float>, PropertyOf<&AudioSource::Pitch, &AudioSource::SetPitch>>();

    Add<"CameraAspect", Camera, To<float>, PropertyOf<&Camera::Aspect, &Camera::SetAspect>>();
    Add<"CameraFarClipPlane", Camera, To<float>, PropertyOf<&Camera::Far, &Camera::SetFar>>();
    Add<"CameraFieldOfView", Camera, To<float>, PropertyOf<&Camera::FieldOfView, &Camera::SetFieldOfView>>();
    Add<"CameraNearClipPlane", Camera, To<float>, PropertyOf<&Camera::Near, &Camera::SetNear>>();
    Add<"CameraOrthoSize", Camera, To<float>, PropertyOf<&Camera::OrthographicSize, &Camera::SetOrthographicSize>>();
    Add<"CameraColor", Camera, To<Color, "_EndColor">, PropertyOf<&Camera::Background, &Camera::SetBackground>>();
    Add<"CameraPixelRect", Camera, To<Rect, "_Rect">, PropertyOf<&Camera::PixelViewport, &Camera::SetPixelViewport>>();
    Add<"CameraRect", Camera, To<Rect, "_Rect">, PropertyOf<&Camera::Viewport, &Camera::SetViewport>>();
    Add<"CameraShakePosition", Camera, Shake, LocalPosition>();
    Add<"CameraShakeRotation", Camera, Shake, LocalRotation>();

    Add<"CanvasGroupFade", CanvasGroup, To<float>, PropertyOf<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>>();
    Add<"GraphicFade", Graphic, To<float>, Part<GraphicColor, Alpha>>();
    Add<"GraphicColor", Graphic, To<Color, "_EndColor">, GraphicColor>();
    Add<"GraphicBlendableColor", Graphic, Blend, GraphicColor>();
    Add<"ImageFade", Image, To<float>, Part<GraphicColor, Alpha>>();
    Add<"ImageFillAmount", Image, To<float>, PropertyOf<&Image::FillAmount, &Image::SetFillAmount>>();
    Add<"ImageGradientColor", Image, Gradient, GraphicColor>();
    Add<"ImageColor", Image, To<Color, "_EndColor">, GraphicColor>();
    Add<"ImageBlendableColor", Image, Blend, GraphicColor>();

    using ToSize = Snapping<To<Vec2>>;
    Add<"LayoutElementFlexibleSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::FlexibleSize, &LayoutElement::SetFlexibleSize>>();
    Add<"LayoutElementMinSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::MinSize, &LayoutElement::SetMinSize>>();
    Add<"LayoutElementPreferredSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize>>();

    Add<"LightColor", Light, To<Color, "_EndColor">, LightColor>();
    Add<"LightBlendableColor", Light, Blend, LightColor>();
    Add<"LightIntensity", Light, To<float>, PropertyOf<&Light::Intensity, &Light::SetIntensity>>();
    Add<"LightShadowStrength", Light, To<float>, PropertyOf<&Light::ShadowStrength, &Light::SetShadowStrength>>();
    Add<"LineRendererColor", LineRenderer, LineColors>();

    Add<"RectTransformAnchorPos", RectTransform, Snapping<To<Vec2>>, AnchoredPosition>();
    Add<"RectTransformAnchorPosX", RectTransform, Snapping<To<float, "_EndXValue">>, Part<AnchoredPosition, X>>();
    Add<"RectTransformAnchorPosY", RectTransform, Snapping<To<float, "_EndYValue">>, Part<AnchoredPosition, Y>>();
    Add<"RectTransformAnchorMin", RectTransform, Snapping<To<Vec2>>, AnchorMin>();
    Add<"RectTransformAnchorMax", RectTransform, Snapping<To<Vec2>>, AnchorMax>();
    Add<"RectTransformJumpAnchorPos", RectTransform, Snapping<Jump<Vec2>>, AnchoredPosition>();
    Add<"RectTransformPivot", RectTransform, To<Vec2>, Pivot>();
    Add<"RectTransformPivotX", RectTransform, To<float>, Part<Pivot, X>>();
    Add<"RectTransformPivotY", RectTransform, To<float>, Part<Pivot, Y>>();
    Add<"RectTransformPunchAnchorPos", RectTransform, Snapping<Punch<Vec2>>, AnchoredPosition>();
    Add<"RectTransformShakeAnchorPos", RectTransform, Snapping<Shake>, AnchoredPosition>();
    Add<"RectTransformSizeDelta", RectTransform, Snapping<To<Vec2>>, SizeDelta>();

    Add<"Rigidbody2DMove", RigidBody2D, Snapping<To<Vec2>>, Position2D>();
    Add<"Rigidbody2DMoveX", RigidBody2D, Snapping<To<float>>, Part<Position2D, X>>();
    Add<"Rigidbody2DMoveY", RigidBody2D, Snapping<To<float>>, Part<Position2D, Y>>();
    Add<"Rigidbody2DJump", RigidBody2D, Snapping<Jump<Vec2>>, Position2D>();
    Add<"Rigidbody2DRotate", RigidBody2D, To<float>, PropertyOf<&RigidBody2D::Rotation, &RigidBody2D::SetRotation>>();
    Add<"RigidbodyMove", RigidBody, Snapping<To<Vec3>>, Position>();
    Add<"RigidbodyMoveX", RigidBody, Snapping<To<float>>, Part<Position, X>>();
    Add<"RigidbodyMoveY", RigidBody, Snapping<To<float>>, Part<Position, Y>>();
    Add<"RigidbodyMoveZ", RigidBody, Snapping<To<float>>, Part<Position, Z>>();
    Add<"RigidbodyJump", RigidBody, Snapping<Jump<Vec3>>, Position>();
    Add<"RigidbodyRotate", RigidBody, Turn, Rotation>();
    Add<"RigidbodyLookAt", RigidBody, LookAt<"_EndValue">, Rotation>();

    Add<"ScrollRectNormalizedPos", ScrollView, Snapping<To<Vec2>>, ScrollPosition>();
    Add<"ScrollRectHorizontalNormalizedPos", ScrollView, Snapping<To<float>>, Part<ScrollPosition, X>>();
    Add<"ScrollRectVerticalNormalizedPos", ScrollView, Snapping<To<float>>, Part<ScrollPosition, Y>>();
    Add<"SliderValue", Slider, Snapping<To<float>>, PropertyOf<&Slider::Value, &Slider::SetValue>>();

    Add<"SpriteRendererColor", SpriteRenderer, To<Color, "_EndColor">, SpriteColor>();
    Add<"SpriteRendererFade", SpriteRenderer, To<float>, Part<SpriteColor, Alpha>>();
    Add<"SpriteRendererGradientColor", SpriteRenderer, Gradient, SpriteColor>();
    Add<"SpriteRendererBlendableColor", SpriteRenderer, Blend, SpriteColor>();

    Add<"RichTextColor", RichTextLabel, To<Color, "_EndColor">, GraphicColor>();
    Add<"RichTextFaceColor", RichTextLabel, To<Color, "_EndColor">, FaceColor>();
    Add<"RichTextGlowColor", RichTextLabel, To<Color, "_EndColor">, PackedColor<&RichTextLabel::GlowColor, &RichTextLabel::SetGlowColor>>();
    Add<"RichTextOutlineColor", RichTextLabel, To<Color, "_EndColor">,
        PackedColor<&RichTextLabel::OutlineColor, &RichTextLabel::SetOutlineColor>>();
    Add<"RichTextFaceFade", RichTextLabel, To<float>, Part<FaceColor, Alpha>>();
    Add<"RichTextFade", RichTextLabel, To<float>, Part<GraphicColor, Alpha>>();
    Add<"RichTextFontSize", RichTextLabel, To<float>, PropertyOf<&ALabel::FontSize, &ALabel::SetFontSize>>();
    Add<"RichTextScale", RichTextLabel, To<float>, UniformScale>();
    Add<"RichTextMaxVisibleCharacters", RichTextLabel, VisibleCharacters>();
    Add<"RichTextText", RichTextLabel, Write>();
    Add<"TextColor", TextLabel, To<Color, "_EndColor">, GraphicColor>();
    Add<"TextFade", TextLabel, To<float>, Part<GraphicColor, Alpha>>();
    Add<"TextBlendableColor", TextLabel, Blend, GraphicColor>();
    Add<"TextText", TextLabel, Write>();

    Add<"TrailRendererResize", TrailRenderer, TrailWidths>();
    Add<"TrailRendererTime", TrailRenderer, To<float>, PropertyOf<&TrailRenderer::Time, &TrailRenderer::SetTime>>();

    Add<"TransformMove", Transform, Snapping<To<Vec3>>, Position>();
    Add<"TransformMoveX", Transform, Snapping<To<float>>, Part<Position, X>>();
    Add<"TransformMoveY", Transform, Snapping<To<float>>, Part<Position, Y>>();
    Add<"TransformMoveZ", Transform, Snapping<To<float>>, Part<Position, Z>>();
    Add<"TransformLocalMove", Transform, Snapping<To<Vec3>>, LocalPosition>();
    Add<"TransformLocalMoveX", Transform, Snapping<To<float>>, Part<LocalPosition, X>>();
    Add<"TransformLocalMoveY", Transform, Snapping<To<float>>, Part<LocalPosition, Y>>();
    Add<"TransformLocalMoveZ", Transform, Snapping<To<float>>, Part<LocalPosition, Z>>();
    Add<"TransformScale", Transform, To<Vec3>, Scale>();
    Add<"TransformScaleX", Transform, To<float>, Part<Scale, X>>();
    Add<"TransformScaleY", Transform, To<float>, Part<Scale, Y>>();
    Add<"TransformScaleZ", Transform, To<float>, Part<Scale, Z>>();
    Add<"TransformJump", Transform, Snapping<Jump<Vec3>>, Position>();
    Add<"TransformLocalJump", Transform, Snapping<Jump<Vec3>>, LocalPosition>();
    Add<"TransformRotate", Transform, Turn, Rotation>();
    Add<"TransformRotateQuaternion", Transform, To<Quat>, Rotation>();
    Add<"TransformLocalRotate", Transform, Turn, LocalRotation>();
    Add<"TransformLocalRotateQuaternion", Transform, To<Quat>, LocalRotation>();
    Add<"TransformLookAt", Transform, LookAt<"_Towards">, Rotation>();
    Add<"TransformPunchPosition", Transform, Snapping<Punch<Vec3>>, LocalPosition>();
    Add<"TransformPunchRotation", Transform, Punch<Vec3>, LocalRotation>();
    Add<"TransformPunchScale", Transform, Punch<Vec3>, Scale>();
    Add<"TransformShakePosition", Transform, Snapping<Shake>, LocalPosition>();
    Add<"TransformShakeRotation", Transform, Shake, LocalRotation>();
    Add<"TransformShakeScale", Transform, Shake, Scale>();
    Add<"TransformBlendableMoveBy", Transform, Snapping<By<Vec3>>, Position>();
    Add<"TransformBlendableLocalMoveBy", Transform, Snapping<By<Vec3>>, LocalPosition>();
    Add<"TransformBlendableRotateBy", Transform, TurnAboutWorldAxes, Rotation>();
    Add<"TransformBlendableLocalRotateBy", Transform, TurnAboutOwnAxes, LocalRotation>();

    // The names of these three actions do not match what they do. Content relies on what they do, so it stays that way.
    Add<"TransformPath", Transform, Snapping<By<Vec3>>, LocalPosition>();
    Add<"TransformBlendableScaleBy", Transform, Snapping<By<Vec3>>, LocalPosition>();
    Add<"TransformLocalPath", Transform, By<Vec3>, Scale>();
}

}  // namespace Orvik::Tweens
