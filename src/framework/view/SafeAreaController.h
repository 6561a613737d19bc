#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
}

namespace Orvik::View {

class SafeAreaController : public Engine::Component {  // keeps a rectangle off the notches and round corners of the screen
public:
    static void Describe(Engine::TypeBuilder<SafeAreaController>& type);
    void Refresh();

protected:
    void OnWake() override { Refresh(); }
    void OnRectSizeChanged() override { Refresh(); }  // also when a phone is folded
    virtual Engine::Rect GetSafeArea() const;         // pixels

private:
    Engine::Ref<Engine::RectTransform> TargetRect;                // null: the RectTransform of the same object
    bool Left = false, Right = false, Top = true, Bottom = true;  // the sides that stay within the safe area
};

}  // namespace Orvik::View
