#include "engine/motion/Ease.h"

namespace Engine {
namespace {

float Quad(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
float Quint(float t) { return t * t * t * t * t; }
float Back(float t) { return t * t * (2.70158f * t - 1.70158f); }  // first moves back by 10 %

// The functions above start slowly. Out() mirrors them, so that they end slowly; InOut() makes them slow at both ends.
template <float (*In)(float)> float Out(float t) { return 1 - In(1 - t); }
template <float (*In)(float)> float InOut(float t) { return t < 0.5f ? In(2 * t) / 2 : 1 - In(2 - 2 * t) / 2; }

}  // namespace

float Evaluate(Ease ease, float t) {
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InQuad:
            return Quad(t);
        case Ease::OutQuad:
            return Out<Quad>(t);
        case Ease::InOutQuad:
            return InOut<Quad>(t);
        case Ease::InCubic:
            return Cubic(t);
        case Ease::OutCubic:
            return Out<Cubic>(t);
        case Ease::InOutCubic:
            return InOut<Cubic>(t);
        case Ease::InQuint:
            return Quint(t);
        case Ease::OutQuint:
            return Out<Quint>(t);
        case Ease::InOutQuint:
            return InOut<Quint>(t);
        case Ease::InBack:
            return Back(t);
        case Ease::OutBack:
            return Out<Back>(t);
        case Ease::InOutBack:
            return InOut<Back>(t);
    }
    return t;
}

}  // namespace Engine
