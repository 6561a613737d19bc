#include "engine/RegisterEngine.h"
#include "engine/scene/Loop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/HitTest.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Scroller.h"
#include "engine/ui/TextInputField.h"

namespace Engine {

void RegisterUiTypes() {
    RegisterType<Canvas>();
    RegisterType<CanvasGroup>();
    RegisterType<PointerRaycaster>();
    RegisterType<Graphic>();
    RegisterType<Image>();
    RegisterType<RawImage>();
    RegisterType<RectMask>();
    RegisterType<LayoutElement>();
    RegisterType<LayoutGroup>();
    RegisterType<LineLayout>();
    RegisterType<Selectable>();
    RegisterType<Button>();
    RegisterType<Slider>();
    RegisterType<TextInputField>();
    RegisterType<ScrollView>();
    RegisterType<Scroller>();

    Loop::AddBeforeWake(UpdateRectsBeforeWake);
    Loop::AddToPhase(Phase::Draw, [](float, float) { UpdateCanvasLayout(); });
    Loop::AddToPhase(Phase::Release, [](float, float) { Pointer::EndFrame(); });
}

}  // namespace Engine
