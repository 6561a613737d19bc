#pragma once
#include <vector>

#include "engine/core/MathTypes.h"

namespace Engine {
class Canvas;
class Graphic;
class PointerRaycaster;

// One graphic under a screen point: active, enabled, a raycast target, inside its rectangle and every mask above, all groups above
// block, and the nearest raycaster on its object or above is enabled.
struct GraphicHit {
    Engine::Graphic* Graphic;
    PointerRaycaster* Raycaster;
    int SortingLayer;
};
void HitCanvas(Canvas& root, Vec2 screen, std::vector<GraphicHit>& into);  // appends, front-most first
void HitAll(Vec2 screen, std::vector<GraphicHit>& into);                   // over all canvases; the last one drawn is the first

void AddRootCanvas(Canvas& canvas);
void RemoveRootCanvas(Canvas& canvas);
void FitCanvases();  // to their cameras and the screen, with the layout below them; also in frames that nobody draws

}  // namespace Engine
