#include "engine/ui/Pointer.h"

#include "engine/core/Resettable.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/Type.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/HitTest.h"

namespace Engine::Pointer {
namespace {

constexpr float MinDragDistance = 0.02f;  // fraction of the screen's width

struct PointerState {
    PointerEvent Event;
    bool IsPressed = false, IsDragging = false;
    bool WasPrimaryButtonPressed = false;  // true if the latest press in this frame used the primary button

    // The object on which the pointer was pressed, and the objects that receive the events of this press. Null if there is no such object.
    Ref<SceneObject> Target, DownReceiver, ClickReceiver, DragReceiver;

    Ref<SceneObject> Selected;
    std::vector<GraphicHit> Hits;  // temporary list in TargetAt(), kept to avoid allocations
};
PointerState& SharedPointerState() {
    static constinit Resettable<PointerState> state;
    return *state;
}

// Calls a function of the interface T on all enabled components of the object that have this interface.
template <class T> bool CallReceivers(SceneObject& object, void (T::*function)(PointerEvent&), PointerEvent& event) {
    if (!object.IsActiveInHierarchy()) return false;
    std::vector<Ref<Component>> receivers;  // a copy, which stays valid if a call changes or destroys the object
    for (Component* component : object.Components())
        if (component->IsEnabled() && Cast<T>(component)) receivers.emplace_back(component);

    for (const Ref<Component>& receiver : receivers) {
        const bool canReceive = receiver && receiver->IsActiveAndEnabled();
        if (canReceive) (Cast<T>(receiver.Get())->*function)(event);
    }
    return !receivers.empty();
}

// Returns the target or its nearest ancestor that has a component of type T, even a disabled one. A disabled button thus keeps clicks from
// its parents.
template <class T> Ref<SceneObject> FindReceiver(const Ref<SceneObject>& target) {
    if (!target) return {};
    for (Transform* ancestor = &target->GetTransform(); ancestor; ancestor = ancestor->Parent())
        if (ancestor->GetSceneObject().Get<T>()) return &ancestor->GetSceneObject();
    return {};
}

Ref<SceneObject> TargetAt(Vec2 position) {
    std::vector<GraphicHit>& hits = SharedPointerState().Hits;
    hits.clear();
    HitTestAllCanvases(position, hits);
    if (hits.empty()) return {};
    return &hits.front().Graphic->GetSceneObject();
}

void SendCurrentEvent(const Ref<SceneObject>& receiver, Kind kind) {
    if (!receiver) return;
    PointerEvent event = SharedPointerState().Event;  // a copy, which the receiver may change
    TryOrLog([&] { Send(*receiver, kind, event); }, receiver);
}

void NotifySelection(const Ref<SceneObject>& object, bool isSelected) {
    auto* receiver = object ? object->Get<SelectionReceiver>() : nullptr;
    if (!receiver) return;
    TryOrLog([&] { receiver->OnFocusChange(isSelected); }, object);
}

void Select(const Ref<SceneObject>& object) {
    const Ref<SceneObject> previous = SharedPointerState().Selected;
    SharedPointerState().Selected = object;
    if (previous != object) NotifySelection(previous, false);
    // Notify the object even if it is already selected. A text field that was disabled at the previous press can now start the input.
    NotifySelection(object, true);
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

bool WasPressedThisFrame() { return SharedPointerState().WasPrimaryButtonPressed; }

void EndFrame() { SharedPointerState().WasPrimaryButtonPressed = false; }

static void EndPressWithoutClick(PointerState& pointer) {
    pointer.ClickReceiver = {};
    Release(pointer.Event.Position, pointer.Event.Button);
}

static PointerEvent MakePressEvent(Vec2 position, PointerButton button, const Ref<SceneObject>& target) {
    PointerEvent event;
    event.Position = position;
    event.PressPosition = position;
    event.Button = button;
    if (target) event.Hovered.push_back(target);
    return event;
}

static void ClearReceivers(PointerState& pointer) {
    pointer.Target = {};
    pointer.DownReceiver = {};
    pointer.ClickReceiver = {};
    pointer.DragReceiver = {};
}

void Press(Vec2 position, PointerButton button) {
    PointerState& pointer = SharedPointerState();
    if (pointer.IsPressed) EndPressWithoutClick(pointer);  // for example, the other mouse button is still down

    pointer.IsPressed = true;
    pointer.IsDragging = false;
    pointer.WasPrimaryButtonPressed = button == PointerButton::Primary;

    pointer.Target = TargetAt(position);
    pointer.DownReceiver = FindReceiver<PointerDownReceiver>(pointer.Target);
    pointer.ClickReceiver = FindReceiver<PointerClickReceiver>(pointer.Target);
    pointer.DragReceiver = {};  // set when a drag begins
    pointer.Event = MakePressEvent(position, button, pointer.Target);

    Select(FindReceiver<SelectionReceiver>(pointer.Target));
    SendCurrentEvent(pointer.DownReceiver, Kind::Down);
}

static bool HasReachedDragDistance(const PointerEvent& event) {
    const Vec2 offset = event.Position - event.PressPosition;
    const float squaredDistance = offset.x * offset.x + offset.y * offset.y;
    const float minDistance = MinDragDistance * static_cast<float>(Screen().Width);
    return squaredDistance > minDistance * minDistance;
}

static void BeginDrag(PointerState& pointer) {
    pointer.IsDragging = true;
    pointer.DragReceiver = FindReceiver<PointerDragReceiver>(pointer.Target);
    const bool isRefused = pointer.DragReceiver && !pointer.DragReceiver->Get<PointerDragReceiver>()->WantsDrag();
    if (isRefused) pointer.DragReceiver = {};
    if (pointer.DragReceiver) pointer.ClickReceiver = {};  // a drag must not end with a click
    SendCurrentEvent(pointer.DragReceiver, Kind::BeginDrag);
}

void Move(Vec2 position) {
    PointerState& pointer = SharedPointerState();
    pointer.Event.Delta = position - pointer.Event.Position;
    pointer.Event.Position = position;
    if (!pointer.IsPressed || pointer.Event.Delta == Vec2(0)) return;

    // A drag begins after some distance. A tap with a slightly moving finger remains a click.
    if (!pointer.IsDragging) {
        if (!HasReachedDragDistance(pointer.Event)) return;
        BeginDrag(pointer);
    }
    SendCurrentEvent(pointer.DragReceiver, Kind::Drag);
}

// Returns true if the pointer is over its ClickReceiver. Returns false if there is none, for example after a drag.
static bool IsOverClickReceiver(const PointerState& pointer, Vec2 position) {
    if (!pointer.ClickReceiver) return false;
    return FindReceiver<PointerClickReceiver>(TargetAt(position)) == pointer.ClickReceiver;
}

void Release(Vec2 position, PointerButton button) {
    PointerState& pointer = SharedPointerState();
    if (!pointer.IsPressed || pointer.Event.Button != button) return;
    if (position != pointer.Event.Position) Move(position);  // the pointer has moved since the last event

    pointer.IsPressed = false;
    SendCurrentEvent(pointer.DownReceiver, Kind::Up);

    // ClickReceiver is null if a receiver has accepted a drag. Otherwise, DragReceiver is null, and the second call does nothing.
    if (IsOverClickReceiver(pointer, position)) SendCurrentEvent(pointer.ClickReceiver, Kind::Click);
    SendCurrentEvent(pointer.DragReceiver, Kind::EndDrag);
    ClearReceivers(pointer);
}

}  // namespace Engine::Pointer
