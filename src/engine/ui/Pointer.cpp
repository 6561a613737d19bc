#include "engine/ui/Pointer.h"

#include <utility>

#include "engine/core/ProcessState.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/Type.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/HitTest.h"

namespace Engine::Pointer {
namespace {

constexpr float DragDistance = 0.02f;  // fraction of the screen's width

struct State {
    PointerEvent Event;
    bool IsPressed = false, WentDown = false, IsDragging = false;
    Ref<SceneObject> Target, DownReceiver, ClickReceiver, DragReceiver, Selected;
    std::vector<GraphicHit> Hits;
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

template <class T> bool CallReceivers(SceneObject& target, void (T::*operation)(PointerEvent&), PointerEvent& event) {
    if (!target.IsActiveInHierarchy()) return false;
    std::vector<Ref<Component>> receivers;  // a copy, because a call may change the components or destroy the object
    for (Component* component : target.Components())
        if (component->IsEnabled() && Cast<T>(component)) receivers.emplace_back(component);
    for (const Ref<Component>& receiver : receivers)
        if (receiver && receiver->IsActiveAndEnabled()) (Cast<T>(receiver.Get())->*operation)(event);
    return !receivers.empty();
}

// Finds the first object, from the target upwards, with a component of type T. Disabled components count: a disabled button still swallows
// its clicks.
template <class T> Ref<SceneObject> FindReceiver(Ref<SceneObject> target) {
    for (Transform* object = target ? &target->GetTransform() : nullptr; object; object = object->Parent())
        if (object->GetSceneObject().Get<T>()) return &object->GetSceneObject();
    return {};
}

Ref<SceneObject> TargetAt(Vec2 position) {
    std::vector<GraphicHit>& hits = Shared().Hits;
    hits.clear();
    HitTestAllCanvases(position, hits);
    if (hits.empty()) return {};
    return &hits.front().Graphic->GetSceneObject();
}

void Deliver(const Ref<SceneObject>& target, Kind kind) {
    if (!target) return;
    PointerEvent event = Shared().Event;  // a copy, so that changes by a receiver do not affect later events
    TryOrLog([&] { Send(*target, kind, event); }, target);
}

void NotifySelection(const Ref<SceneObject>& object, bool isSelected) {
    auto* receiver = object ? object->Get<SelectionReceiver>() : nullptr;
    if (!receiver) return;
    TryOrLog([&] { receiver->OnSelectionChange(isSelected); }, object);
}
void Select(const Ref<SceneObject>& object) {
    const Ref<SceneObject> previous = std::exchange(Shared().Selected, object);
    if (previous != object) NotifySelection(previous, false);
    NotifySelection(object, true);  // even if it was selected already, because it may have refused the selection then
}

}  // namespace

bool Send(SceneObject& target, Kind kind, PointerEvent& event) {
    switch (kind) {
        case Kind::Down:
            return CallReceivers(target, &PointerDownReceiver::OnPointerDown, event);
        case Kind::Up:
            return CallReceivers(target, &PointerUpReceiver::OnPointerUp, event);
        case Kind::Click:
            return CallReceivers(target, &PointerClickReceiver::OnPointerClick, event);
        case Kind::BeginDrag:
            return CallReceivers(target, &PointerDragReceiver::OnBeginDrag, event);
        case Kind::Drag:
            return CallReceivers(target, &PointerDragReceiver::OnDrag, event);
        case Kind::EndDrag:
            return CallReceivers(target, &PointerDragReceiver::OnEndDrag, event);
    }
    return false;
}

void ClearSelection() { Select({}); }

bool WentDown() { return Shared().WentDown; }

void EndFrame() { Shared().WentDown = false; }

void Press(Vec2 position, PointerButton button) {
    State& state = Shared();
    if (state.IsPressed) {  // another finger still rests on the screen: its press ends without a click
        state.ClickReceiver = {};
        Release(state.Event.Position, state.Event.Button);
    }
    state.IsPressed = true;
    state.IsDragging = false;
    state.WentDown = button == PointerButton::Primary;
    state.Target = TargetAt(position);
    state.DownReceiver = FindReceiver<PointerDownReceiver>(state.Target);
    state.ClickReceiver = FindReceiver<PointerClickReceiver>(state.Target);
    state.DragReceiver = {};

    state.Event = {};
    state.Event.Position = state.Event.PressPosition = position;
    state.Event.Button = button;
    if (state.Target) state.Event.Hovered.push_back(state.Target);
    Select(FindReceiver<SelectionReceiver>(state.Target));
    Deliver(state.DownReceiver, Kind::Down);
}

void Move(Vec2 position) {
    State& state = Shared();
    state.Event.Delta = position - state.Event.Position;
    state.Event.Position = position;
    if (!state.IsPressed || state.Event.Delta == Vec2(0)) return;
    if (!state.IsDragging) {
        const Vec2 offset = position - state.Event.PressPosition;
        const float minOffset = DragDistance * static_cast<float>(Screen().Width);
        if (offset.x * offset.x + offset.y * offset.y <= minOffset * minOffset) return;
        state.IsDragging = true;
        state.DragReceiver = FindReceiver<PointerDragReceiver>(state.Target);
        if (state.DragReceiver && !state.DragReceiver->Get<PointerDragReceiver>()->WantsDrag()) state.DragReceiver = {};
        if (state.DragReceiver) state.ClickReceiver = {};
        Deliver(state.DragReceiver, Kind::BeginDrag);
    }
    Deliver(state.DragReceiver, Kind::Drag);
}

void Release(Vec2 position, PointerButton button) {
    State& state = Shared();
    if (!state.IsPressed || state.Event.Button != button) return;
    if (position != state.Event.Position) Move(position);
    state.IsPressed = false;
    Deliver(state.DownReceiver, Kind::Up);
    if (state.ClickReceiver && FindReceiver<PointerClickReceiver>(TargetAt(position)) == state.ClickReceiver)
        Deliver(state.ClickReceiver, Kind::Click);
    Deliver(state.DragReceiver, Kind::EndDrag);
    state.Target = state.DownReceiver = state.ClickReceiver = state.DragReceiver = {};
}

}  // namespace Engine::Pointer
