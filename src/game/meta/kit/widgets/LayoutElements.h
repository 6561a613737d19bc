#pragma once
#include "engine/ui/Layout.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class ALabel;
class RectMask;
class ScrollView;
}  // namespace Engine

namespace Kelmar::UI {

// A layout element whose width is the height multiplied by _AspectRatio.
class HeightDrivenLayoutElement : public Engine::Component, public virtual Engine::ILayoutElement {
public:
    static void Describe(Engine::TypeBuilder<HeightDrivenLayoutElement>& type);
    float MinWidth() const override { return _AspectRatio * _MinHeight; }
    float PreferredWidth() const override;
    float FlexibleWidth() const override { return _AspectRatio * _FlexibleHeight; }
    float MinHeight() const override { return _MinHeight; }
    float PreferredHeight() const override { return _PreferredHeight; }
    float FlexibleHeight() const override { return _FlexibleHeight; }
    int LayoutPriority() const override { return _LayoutPriority; }

protected:
    void OnEnable() override { RequestParentLayout(); }
    void OnDisable() override { RequestParentLayout(); }
    void OnParentChanged() override { RequestParentLayout(); }

private:
    void RequestParentLayout();

    float _MinHeight = -1, _PreferredHeight = -1, _FlexibleHeight = -1;
    float _AspectRatio = 1;
    int _LayoutPriority = 1;
};

// Requests no size, so it has no effect on the layout.
class RichTextLayoutElement : public Engine::Component, public virtual Engine::ILayoutElement {
public:
    static void Describe(Engine::TypeBuilder<RichTextLayoutElement>& type);
    int LayoutPriority() const override;

private:
    Engine::Ref<Engine::ALabel> _TextComponent;
};

// Fades out the edges of a horizontal scroll view. The left edge is not faded at the start of the content, and the right edge is not faded
// at the end.
class ScrollerSoftFade : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ScrollerSoftFade>& type);

protected:
    void OnShow() override;

private:
    void UpdateFade(Engine::Vec2 normalizedPosition);
    void FadeEdges(float leftFadeRatio, float rightFadeRatio);

    Engine::Ref<Engine::ScrollView> _ScrollRect;
    Engine::Ref<Engine::RectMask> _RectMask;
    float _FadeSize = 200;  // maximum width of the faded area at each edge
};

}  // namespace Kelmar::UI
