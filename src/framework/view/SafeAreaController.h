#pragma once
#include "engine/core/MathTypes.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
}

namespace Orvik::View {

class SafeAreaController : public Engine::Component {  // keeps the selected sides of a rectangle within the safe area of the screen
public:
    static void Describe(Engine::TypeBuilder<SafeAreaController>& type);
    void Refresh();

protected:
    void OnWake() override { Refresh(); }
    void OnRectSizeChanged() override { Refresh(); }
    virtual Engine::Rect GetSafeArea() const;  // in pixels

private:
    Engine::Ref<Engine::RectTransform> TargetRect;                // if null, the RectTransform of the same object is used
    bool Left = false, Right = false, Top = true, Bottom = true;  // true for each side that must stay within the safe area
};

}  // namespace Orvik::View
