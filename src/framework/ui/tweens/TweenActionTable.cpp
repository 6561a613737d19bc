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

// The scale as one number for all three axes.
constexpr TweenProperty UniformScale{
    [](Object& target) { return TweenValue(Scale.ReadAllNumbers(target).Numbers[0]); },
    [](Object& target, const TweenValue& value) { Scale.WriteAllNumbers(target, TweenValue(Vec3(value.As<float>()))); },
};
// A colour of a RichTextLabel. It is rounded to 8 bits per channel, because the label's functions for the outline and the glow use Rgba8.
template <auto Getter, auto Setter> constexpr TweenProperty LabelColor{
    [](Object& label) { return TweenValue(Color(Rgba8((static_cast<RichTextLabel&>(label).*Getter)()))); },
    [](Object& label, const TweenValue& color) { (static_cast<RichTextLabel&>(label).*Setter)(Rgba8(color.As<Color>())); },
};
constexpr const TweenProperty& FaceColor = LabelColor<&Graphic::Color, &Graphic::SetColor>;

// One number of a property, such as the x of a position. The table below cannot use Property[Index] directly, because a temporary object
// cannot be a template argument.
template <const TweenProperty& Property, int Index> constexpr TweenProperty Element = Property[Index];
constexpr int X = 0, Y = 1, Z = 2, Alpha = 3;

// ---- Types of actions, with the fields that content can set

// A string that can be a template argument.
template <std::size_t Size> struct StringLiteral {
    constexpr StringLiteral(const char (&text)[Size]) { std::copy_n(text, Size, Text); }
    constexpr operator std::string_view() const { return {Text, Size - 1}; }
    char Text[Size];
};

// Base class of all actions below.
class Action : public ATweenObjectAction {
public:
    static void Describe(TypeBuilder<Action>& type) { type.Base<ATweenObjectAction>(); }

protected:
    virtual const TweenProperty& Property() const = 0;
};

// Adds the field "_Snapping", with which content can round the changing value to whole numbers.
template <class TAction> class Snapping : public TAction {
public:
    static void Describe(TypeBuilder<Snapping>& type) { type.template Base<TAction>().template Field<&Snapping::_Snapping>("_Snapping"); }
};

// Base class of actions with an end value or an amount. FieldName is the name of this value in content.
template <class T, StringLiteral FieldName = "_EndValue"> class ActionWithEnd : public Action {
public:
    static void Describe(TypeBuilder<ActionWithEnd>& type) { type.template Base<Action>().template Field<&ActionWithEnd::_end>(FieldName); }

protected:
    T _end{};
};

// Changes the property to the end value.
template <class T, StringLiteral FieldName = "_EndValue"> class To : public ActionWithEnd<T, FieldName> {
public:
    static void Describe(TypeBuilder<To>& type) { type.template Base<ActionWithEnd<T, FieldName>>(); }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().To(target, TweenValue(this->_end), this->_Duration, this->_Snapping);
    }
};
// Changes the property by an amount. Several of these actions can change the same property at the same time; the changes add up.
template <class T> class By : public ActionWithEnd<T> {
public:
    static void Describe(TypeBuilder<By>& type) { type.template Base<ActionWithEnd<T>>(); }

protected:
    Tween MakeTween(Object& target) const override {
        return this->Property().By(target, TweenValue(this->_end), this->_Duration, this->_Snapping);
    }
};
// Moves a colour to the end value in small steps that are added to the current colour. Several of these actions can therefore change the
// same colour at the same time.
class BlendTo : public ActionWithEnd<Color, "_EndColor"> {
public:
    static void Describe(TypeBuilder<BlendTo>& type) { type.Base<ActionWithEnd>(); }

protected:
    Tween MakeTween(Object& target) const override { return Property().BlendTo(target, TweenValue(_end), _Duration); }
};

template <class T> class Jump : public ActionWithEnd<T> {
public:
    static void Describe(TypeBuilder<Jump>& type) {
        type.template Base<ActionWithEnd<T>>()
            .template Field<&Jump::_JumpPower>("_JumpPower")
            .template Field<&Jump::_NumJumps>("_NumJumps");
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

// Swings the property around the start value, less and less, until the property rests at the start value.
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
        const Vec3 punch = TweenValue(_Punch).template As<Vec3>();  // with z = 0 if T is a Vec2
        const bool isRotation = Property().Kind == TweenValue::Kind::Rotation;
        if (isRotation) return Property().PunchAngles(target, punch, _Duration, _Vibrato, _Elasticity);
        return Property().Punch(target, punch, _Duration, _Vibrato, _Elasticity, _Snapping);
    }

private:
    T _Punch{};
    int _Vibrato = 10;
    float _Elasticity = 1;
};

// Varies the property randomly around the start value, then returns to the start value.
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
        const bool isRotation = Property().Kind == TweenValue::Kind::Rotation;
        if (isRotation) return Property().ShakeAngles(target, strength, _Duration, _Vibrato, _Randomness, _FadeOut);
        return Property().Shake(target, strength, _Duration, _Vibrato, _Randomness, _FadeOut, _Snapping);
    }

private:
    float _Strength = 3;
    int _Vibrato = 10;
    float _Randomness = 90;
    bool _FadeOut = true;
};

class RotateTo : public ActionWithEnd<Vec3> {
public:
    static void Describe(TypeBuilder<RotateTo>& type) { type.Base<ActionWithEnd>().Field<&RotateTo::_RotateMode>("_RotateMode"); }

protected:
    Tween MakeTween(Object& target) const override { return Property().RotateTo(target, _end, _Duration, _RotateMode); }

private:
    RotateMode _RotateMode{};
};
template <bool AboutLocalAxes> class RotateBy : public ActionWithEnd<Vec3, "_ByValue"> {
public:
    static void Describe(TypeBuilder<RotateBy>& type) {
        type.template Base<ActionWithEnd<Vec3, "_ByValue">>().template Field<&RotateBy::_RotateMode>("_RotateMode");
    }

protected:
    Tween MakeTween(Object& target) const override { return Property().RotateBy(target, _end, _Duration, _RotateMode, AboutLocalAxes); }

private:
    RotateMode _RotateMode{};
};
using RotateAboutWorldAxes = RotateBy<false>;
using RotateAboutLocalAxes = RotateBy<true>;

// Rotates the target until it looks at a point in the world.
template <StringLiteral FieldName> class LookAt : public ActionWithEnd<Vec3, FieldName> {
public:
    static void Describe(TypeBuilder<LookAt>& type) {
        type.template Base<ActionWithEnd<Vec3, FieldName>>()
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

class FollowGradient : public Action {
public:
    static void Describe(TypeBuilder<FollowGradient>& type) { type.Base<Action>().Field<&FollowGradient::_Gradient>("_Gradient"); }

protected:
    Tween MakeTween(Object& target) const override { return Property().FollowGradient(target, _Gradient, _Duration); }

private:
    ColorGradient _Gradient;
};

// ---- Special types of actions

class MixerParameter : public ActionWithEnd<float, "_Value"> {
public:
    static void Describe(TypeBuilder<MixerParameter>& type) { type.Base<ActionWithEnd>().Field<&MixerParameter::_Name>("_Name"); }

protected:
    Tween MakeTween(Object& target) const override {
        const auto getValue = [name = _Name] { return AudioManager::MixerValue(name); };
        const auto setValue = [name = _Name](float value) { AudioManager::SetMixerValue(name, value); };
        return Engine::Tweens::To(target, getValue, setValue, _end, _Duration);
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
        const auto setColors = [&line, fromA = Vec4(_StartColorA), toA = Vec4(_EndColorA), fromB = Vec4(_StartColorB),
                                toB = Vec4(_EndColorB)](float progress) {
            line.SetStartColor(glm::mix(fromA, toA, progress));
            line.SetEndColor(glm::mix(fromB, toB, progress));
        };
        return Engine::Tweens::Run(line, 0.f, 1, _Duration, setColors);
    }

private:
    // The start of the line changes from _StartColorA to _EndColorA, the end of the line from _StartColorB to _EndColorB.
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
        const auto getWidths = [&trail] { return Vec2(trail.StartWidth(), trail.EndWidth()); };
        const auto setWidths = [&trail](Vec2 widths) {
            trail.SetStartWidth(widths.x);
            trail.SetEndWidth(widths.y);
        };
        return Engine::Tweens::To(trail, getWidths, setWidths, {_ToStartWidth, _ToEndWidth}, _Duration);
    }

private:
    float _ToStartWidth = 0, _ToEndWidth = 0;
};

class VisibleCharacters : public ActionWithEnd<int, "_EndCharacterCount"> {
public:
    static void Describe(TypeBuilder<VisibleCharacters>& type) { type.Base<ActionWithEnd>(); }

protected:
    Tween MakeTween(Object& target) const override {
        auto& label = static_cast<RichTextLabel&>(target);
        const auto getMaximum = [&label] { return label.MaxVisibleCharacters(); };
        const auto update = [&label, endCount = static_cast<float>(_end)](int startMaximum, float progress) {
            if (progress == 0) {
                label.SetMaxVisibleCharacters(startMaximum);
                return;
            }
            const int startCount = startMaximum < 0 ? label.CharacterCount() : startMaximum;  // a maximum of -1 shows all characters
            const float count = glm::mix(static_cast<float>(startCount), endCount, progress);
            label.SetMaxVisibleCharacters(static_cast<int>(std::lround(count)));
        };
        return Engine::Tweens::Custom(label, getMaximum, update, _Duration);
    }
};

// Replaces the text of a label with a text that appears character by character.
class WriteText : public ActionWithEnd<std::string, "_EndText"> {
public:
    static void Describe(TypeBuilder<WriteText>& type) {
        type.Base<ActionWithEnd>()
            .Field<&WriteText::_RichTextEnabled>("_RichTextEnabled")
            .Field<&WriteText::_ScrambleMode>("_ScrambleMode")
            .Field<&WriteText::_ScrambleChars>("_ScrambleChars");
    }

protected:
    Tween MakeTween(Object& target) const override {
        constexpr float ScramblesPerSecond = 20;
        auto& label = static_cast<ALabel&>(target);
        const auto getText = [&label] { return label.Text(); };
        const auto update = [&label, typedText = TypedText(_end, _RichTextEnabled, _ScrambleMode, _ScrambleChars),
                             scrambleCount = _Duration * ScramblesPerSecond](const std::string& startText, float progress) {
            if (progress == 0) {
                label.SetText(startText);
                return;
            }
            const int randomSeed = static_cast<int>(progress * scrambleCount);
            label.SetText(typedText.TextAt(progress, randomSeed));
        };
        return Engine::Tweens::Custom(label, getText, update, _Duration);
    }

private:
    bool _RichTextEnabled = true;
    ScrambleMode _ScrambleMode{};
    std::string _ScrambleChars;
};

// ---- The table

// An action with its name in content, the type of its targets and the property that it changes.
template <StringLiteral Name, class Target, class TAction, const TweenProperty& ChangedProperty> class NamedAction final : public TAction {
public:
    static void Describe(TypeBuilder<NamedAction>& type) {
        type.Name("Orvik.Tweens.ObjectActions." + std::string(Name) + "TweenAction").template Base<TAction>();
    }
    const Type& TargetType() const override { return TypeOf<Target>(); }

protected:
    const TweenProperty& Property() const override { return ChangedProperty; }
};

constexpr TweenProperty NoProperty{};  // for actions such as LineColors, which do not use Property()

template <StringLiteral Name, class Target, class TAction, const TweenProperty& ChangedProperty = NoProperty> void Add() {
    RegisterType<NamedAction<Name, Target, TAction, ChangedProperty>>();
}

}  // namespace
}  // namespace Orvik::Tweens::ObjectActions

namespace Orvik::Tweens {

// Each call of Add() registers one action: its name in content without the suffix "TweenAction", the type of its targets, the type of the
// action and the property that it changes.
void RegisterTweenActions() {
    using namespace ObjectActions;

    Add<"AudioMixerSetFloat", AudioManager, MixerParameter>();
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
    Add<"GraphicFade", Graphic, To<float>, Element<GraphicColor, Alpha>>();
    Add<"GraphicColor", Graphic, To<Color, "_EndColor">, GraphicColor>();
    Add<"GraphicBlendableColor", Graphic, BlendTo, GraphicColor>();
    Add<"ImageFade", Image, To<float>, Element<GraphicColor, Alpha>>();
    Add<"ImageFillAmount", Image, To<float>, PropertyOf<&Image::FillAmount, &Image::SetFillAmount>>();
    Add<"ImageGradientColor", Image, FollowGradient, GraphicColor>();
    Add<"ImageColor", Image, To<Color, "_EndColor">, GraphicColor>();
    Add<"ImageBlendableColor", Image, BlendTo, GraphicColor>();

    using ToSize = Snapping<To<Vec2>>;
    Add<"LayoutElementFlexibleSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::FlexibleSize, &LayoutElement::SetFlexibleSize>>();
    Add<"LayoutElementMinSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::MinSize, &LayoutElement::SetMinSize>>();
    Add<"LayoutElementPreferredSize", LayoutElement, ToSize, PropertyOf<&LayoutElement::PreferredSize, &LayoutElement::SetPreferredSize>>();

    Add<"LightColor", Light, To<Color, "_EndColor">, LightColor>();
    Add<"LightBlendableColor", Light, BlendTo, LightColor>();
    Add<"LightIntensity", Light, To<float>, PropertyOf<&Light::Intensity, &Light::SetIntensity>>();
    Add<"LightShadowStrength", Light, To<float>, PropertyOf<&Light::ShadowStrength, &Light::SetShadowStrength>>();
    Add<"LineRendererColor", LineRenderer, LineColors>();

    Add<"RectTransformAnchorPos", RectTransform, Snapping<To<Vec2>>, AnchoredPosition>();
    Add<"RectTransformAnchorPosX", RectTransform, Snapping<To<float, "_EndXValue">>, Element<AnchoredPosition, X>>();
    Add<"RectTransformAnchorPosY", RectTransform, Snapping<To<float, "_EndYValue">>, Element<AnchoredPosition, Y>>();
    Add<"RectTransformAnchorMin", RectTransform, Snapping<To<Vec2>>, AnchorMin>();
    Add<"RectTransformAnchorMax", RectTransform, Snapping<To<Vec2>>, AnchorMax>();
    Add<"RectTransformJumpAnchorPos", RectTransform, Snapping<Jump<Vec2>>, AnchoredPosition>();
    Add<"RectTransformPivot", RectTransform, To<Vec2>, Pivot>();
    Add<"RectTransformPivotX", RectTransform, To<float>, Element<Pivot, X>>();
    Add<"RectTransformPivotY", RectTransform, To<float>, Element<Pivot, Y>>();
    Add<"RectTransformPunchAnchorPos", RectTransform, Snapping<Punch<Vec2>>, AnchoredPosition>();
    Add<"RectTransformShakeAnchorPos", RectTransform, Snapping<Shake>, AnchoredPosition>();
    Add<"RectTransformSizeDelta", RectTransform, Snapping<To<Vec2>>, SizeDelta>();

    Add<"Rigidbody2DMove", RigidBody2D, Snapping<To<Vec2>>, Position2D>();
    Add<"Rigidbody2DMoveX", RigidBody2D, Snapping<To<float>>, Element<Position2D, X>>();
    Add<"Rigidbody2DMoveY", RigidBody2D, Snapping<To<float>>, Element<Position2D, Y>>();
    Add<"Rigidbody2DJump", RigidBody2D, Snapping<Jump<Vec2>>, Position2D>();
    Add<"Rigidbody2DRotate", RigidBody2D, To<float>, PropertyOf<&RigidBody2D::Rotation, &RigidBody2D::SetRotation>>();
    Add<"RigidbodyMove", RigidBody, Snapping<To<Vec3>>, Position>();
    Add<"RigidbodyMoveX", RigidBody, Snapping<To<float>>, Element<Position, X>>();
    Add<"RigidbodyMoveY", RigidBody, Snapping<To<float>>, Element<Position, Y>>();
    Add<"RigidbodyMoveZ", RigidBody, Snapping<To<float>>, Element<Position, Z>>();
    Add<"RigidbodyJump", RigidBody, Snapping<Jump<Vec3>>, Position>();
    Add<"RigidbodyRotate", RigidBody, RotateTo, Rotation>();
    Add<"RigidbodyLookAt", RigidBody, LookAt<"_EndValue">, Rotation>();

    Add<"ScrollRectNormalizedPos", ScrollView, Snapping<To<Vec2>>, ScrollPosition>();
    Add<"ScrollRectHorizontalNormalizedPos", ScrollView, Snapping<To<float>>, Element<ScrollPosition, X>>();
    Add<"ScrollRectVerticalNormalizedPos", ScrollView, Snapping<To<float>>, Element<ScrollPosition, Y>>();
    Add<"SliderValue", Slider, Snapping<To<float>>, PropertyOf<&Slider::Value, &Slider::SetValue>>();

    Add<"SpriteRendererColor", SpriteRenderer, To<Color, "_EndColor">, SpriteColor>();
    Add<"SpriteRendererFade", SpriteRenderer, To<float>, Element<SpriteColor, Alpha>>();
    Add<"SpriteRendererGradientColor", SpriteRenderer, FollowGradient, SpriteColor>();
    Add<"SpriteRendererBlendableColor", SpriteRenderer, BlendTo, SpriteColor>();

    Add<"RichTextColor", RichTextLabel, To<Color, "_EndColor">, GraphicColor>();
    Add<"RichTextFaceColor", RichTextLabel, To<Color, "_EndColor">, FaceColor>();
    Add<"RichTextGlowColor", RichTextLabel, To<Color, "_EndColor">, LabelColor<&RichTextLabel::GlowColor, &RichTextLabel::SetGlowColor>>();
    Add<"RichTextOutlineColor", RichTextLabel, To<Color, "_EndColor">,
        LabelColor<&RichTextLabel::OutlineColor, &RichTextLabel::SetOutlineColor>>();
    Add<"RichTextFaceFade", RichTextLabel, To<float>, Element<FaceColor, Alpha>>();
    Add<"RichTextFade", RichTextLabel, To<float>, Element<GraphicColor, Alpha>>();
    Add<"RichTextFontSize", RichTextLabel, To<float>, PropertyOf<&ALabel::FontSize, &ALabel::SetFontSize>>();
    Add<"RichTextScale", RichTextLabel, To<float>, UniformScale>();
    Add<"RichTextMaxVisibleCharacters", RichTextLabel, VisibleCharacters>();
    Add<"RichTextText", RichTextLabel, WriteText>();
    Add<"TextColor", TextLabel, To<Color, "_EndColor">, GraphicColor>();
    Add<"TextFade", TextLabel, To<float>, Element<GraphicColor, Alpha>>();
    Add<"TextBlendableColor", TextLabel, BlendTo, GraphicColor>();
    Add<"TextText", TextLabel, WriteText>();

    Add<"TrailRendererResize", TrailRenderer, TrailWidths>();
    Add<"TrailRendererTime", TrailRenderer, To<float>, PropertyOf<&TrailRenderer::Time, &TrailRenderer::SetTime>>();

    Add<"TransformMove", Transform, Snapping<To<Vec3>>, Position>();
    Add<"TransformMoveX", Transform, Snapping<To<float>>, Element<Position, X>>();
    Add<"TransformMoveY", Transform, Snapping<To<float>>, Element<Position, Y>>();
    Add<"TransformMoveZ", Transform, Snapping<To<float>>, Element<Position, Z>>();
    Add<"TransformLocalMove", Transform, Snapping<To<Vec3>>, LocalPosition>();
    Add<"TransformLocalMoveX", Transform, Snapping<To<float>>, Element<LocalPosition, X>>();
    Add<"TransformLocalMoveY", Transform, Snapping<To<float>>, Element<LocalPosition, Y>>();
    Add<"TransformLocalMoveZ", Transform, Snapping<To<float>>, Element<LocalPosition, Z>>();
    Add<"TransformScale", Transform, To<Vec3>, Scale>();
    Add<"TransformScaleX", Transform, To<float>, Element<Scale, X>>();
    Add<"TransformScaleY", Transform, To<float>, Element<Scale, Y>>();
    Add<"TransformScaleZ", Transform, To<float>, Element<Scale, Z>>();
    Add<"TransformJump", Transform, Snapping<Jump<Vec3>>, Position>();
    Add<"TransformLocalJump", Transform, Snapping<Jump<Vec3>>, LocalPosition>();
    Add<"TransformRotate", Transform, RotateTo, Rotation>();
    Add<"TransformRotateQuaternion", Transform, To<Quat>, Rotation>();
    Add<"TransformLocalRotate", Transform, RotateTo, LocalRotation>();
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
    Add<"TransformBlendableRotateBy", Transform, RotateAboutWorldAxes, Rotation>();
    Add<"TransformBlendableLocalRotateBy", Transform, RotateAboutLocalAxes, LocalRotation>();

    // These three actions do not do what their names say: the first two move the target, the third changes the scale. Do not correct the
    // actions, because content may rely on the actual behaviour.
    Add<"TransformPath", Transform, Snapping<By<Vec3>>, LocalPosition>();
    Add<"TransformBlendableScaleBy", Transform, Snapping<By<Vec3>>, LocalPosition>();
    Add<"TransformLocalPath", Transform, By<Vec3>, Scale>();
}

}  // namespace Orvik::Tweens
