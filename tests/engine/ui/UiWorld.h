#pragma once
#include <string>

#include "engine/platform/Device.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/TestWorld.h"

namespace Engine {

// A screen of 1080 x 1920 with the camera of the user interface and a canvas in front of it: a pixel is a canvas unit, and the
// screen's middle is (0, 0) in the canvas.
struct UiWorld : TestWorld {
    UiWorld() {
        SetScreen({.Width = 1080, .Height = 1920});
        Eye = &SceneObject::Make("Eye").Add<Camera>();
        Eye->SetOrthographic(true);
        Eye->SetOrthographicSize(9.6f);
        Root = &MakeCanvas("Screen", 0);
    }

    Canvas& MakeCanvas(std::string name, int layer) {
        SceneObject& object = SceneObject::Make(std::move(name), {}, true);
        auto& canvas = object.Add<Canvas>();
        canvas.SetWorldCamera(Eye);
        canvas.SetMode(Canvas::RenderMode::Camera);
        canvas.SetSortingLayer(layer);
        object.Add<PointerRaycaster>();
        return canvas;
    }

    RectTransform& MakeRect(std::string name, const Component& parent, Rect place) {
        auto& rectangle = static_cast<RectTransform&>(SceneObject::Make(std::move(name), &parent.GetTransform(), true).GetTransform());
        rectangle.SetSizeDelta(place.Size());
        rectangle.SetAnchoredPosition(place.Min() + place.Size() * 0.5f);
        return rectangle;
    }

    Image& MakeImage(std::string name, const Component& parent, Rect place) {
        return MakeRect(std::move(name), parent, place).GetSceneObject().Add<Image>();
    }

    static Vec2 OnScreen(Vec2 canvasPoint) { return canvasPoint + Vec2(540, 960); }

    Camera* Eye;
    Canvas* Root;
};

}  // namespace Engine
