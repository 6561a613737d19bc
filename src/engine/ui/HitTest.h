#pragma once
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
class Canvas;
class Graphic;
class PointerRaycaster;

// A raycast target that the pointer hits at a screen point.
struct GraphicHit {
    Engine::Graphic* Graphic;
    PointerRaycaster* Raycaster;  // the nearest raycaster on the graphic's object or above
    int SortingLayer;
};
// Both functions append the hits, front-most object first.
void HitTestCanvas(Canvas& root, Vec2 screenPoint, std::vector<GraphicHit>& hits);
void HitTestAllCanvases(Vec2 screenPoint, std::vector<GraphicHit>& hits);

// Each outermost canvas registers itself with these functions, so that HitTestAllCanvases() and UpdateCanvasLayout() include it.
void AddRootCanvas(Canvas& canvas);
void RemoveRootCanvas(Canvas& canvas);
// Calls FitToView() of all enabled outermost canvases, then LayOutMarkedGroups(). Runs in every frame.
void UpdateCanvasLayout();

}  // namespace Engine
