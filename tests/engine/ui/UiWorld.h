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

// A world with a screen of 1080 x 1920 pixels and a canvas that fills the screen. One canvas unit is one pixel, and the center of the
// canvas is (0, 0).
struct UiWorld : TestWorld {
    UiWorld() {
        SetScreen({.Width = 1080, .Height = 1920});
        UiCamera = &SceneObject::Make("Eye").Add<Camera>();
        UiCamera->SetOrthographic(true);
        UiCamera->SetOrthographicSize(9.6f);
        RootCanvas = &MakeCanvas("Screen", 0);
    }

    Canvas& MakeCanvas(std::string name, int layer) {
        SceneObject& object = SceneObject::Make(std::move(name), {}, true);
        auto& canvas = object.Add<Canvas>();
        canvas.SetWorldCamera(UiCamera);
        canvas.SetMode(Canvas::RenderMode::Camera);
        canvas.SetSortingLayer(layer);
        object.Add<PointerRaycaster>();
        return canvas;
    }

    // The rectangle is relative to the center of the parent.
    RectTransform& MakeRect(std::string name, const Component& parent, Rect rect) {
        auto& rectangle = static_cast<RectTransform&>(SceneObject::Make(std::move(name), &parent.GetTransform(), true).GetTransform());
        rectangle.SetSizeDelta(rect.Size());
        rectangle.SetAnchoredPosition(rect.Min() + rect.Size() * 0.5f);
        return rectangle;
    }

    Image& MakeImage(std::string name, const Component& parent, Rect rect) {
        return MakeRect(std::move(name), parent, rect).GetSceneObject().Add<Image>();
    }

    static Vec2 CanvasToScreen(Vec2 canvasPoint) { return canvasPoint + Vec2(540, 960); }

    Camera* UiCamera;
    Canvas* RootCanvas;  // fills the screen
};

}  // namespace Engine
