#include "engine/ui/CanvasClip.h"

namespace Engine {

void CanvasClip::Intersect(const CanvasClip& other) {
    // On each side, keep the border that lies further inside, and its fading width.
    for (int axis = 0; axis < 2; ++axis) {
        if (other.Min[axis] > Min[axis]) {
            Min[axis] = other.Min[axis];
            FadeMin[axis] = other.FadeMin[axis];
        }
        if (other.Max[axis] < Max[axis]) {
            Max[axis] = other.Max[axis];
            FadeMax[axis] = other.FadeMax[axis];
        }
    }
}

float CanvasClip::Visibility(Vec2 point) const {
    float visibility = 1;
    for (int axis = 0; axis < 2; ++axis) {
        if (FadeMin[axis] > 0) visibility *= std::clamp((point[axis] - Min[axis]) / FadeMin[axis], 0.f, 1.f);
        if (FadeMax[axis] > 0) visibility *= std::clamp((Max[axis] - point[axis]) / FadeMax[axis], 0.f, 1.f);
    }
    return visibility;
}

void CanvasClip::GetBorderEdges(int axis, float (&edges)[4]) const {
    const float minBorderEnd = std::min(Min[axis] + FadeMin[axis], Max[axis]);
    const float maxBorderStart = std::max(Max[axis] - FadeMax[axis], Min[axis]);
    edges[0] = Min[axis];
    edges[1] = std::min(minBorderEnd, maxBorderStart);  // the borders overlap if they are together wider than the area
    edges[2] = std::max(minBorderEnd, maxBorderStart);
    edges[3] = Max[axis];
}

}  // namespace Engine
