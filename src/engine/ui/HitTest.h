#pragma once
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
class Canvas;
class Graphic;
class PointerRaycaster;

// A graphic under a screen point. The graphic is active, enabled and a raycast target, and the point lies in its rectangle and in all masks
// above it. All groups above it block raycasts, and the nearest raycaster on its object or above is enabled.
struct GraphicHit {
    Engine::Graphic* Graphic;
    PointerRaycaster* Raycaster;
    int SortingLayer;
};
void HitTestCanvas(Canvas& root, Vec2 screenPoint, std::vector<GraphicHit>& hits);  // appends the hits, front-most first
void HitTestAllCanvases(Vec2 screenPoint, std::vector<GraphicHit>& hits);           // the same for all canvases

void AddRootCanvas(Canvas& canvas);
void RemoveRootCanvas(Canvas& canvas);
void UpdateCanvasLayout();  // Fits all canvases to their cameras and updates their layout. Runs in every frame, even if nothing is drawn.

}  // namespace Engine
