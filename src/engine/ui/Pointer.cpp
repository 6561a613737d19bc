#include "engine/ui/Pointer.h"

#include <utility>

#include "engine/core/Guarded.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Type.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/HitTest.h"

namespace Engine::Pointer {
namespace {

constexpr float DragDistance = 0.02f;  // of the screen's width

struct State {
    PointerEvent Event;
    bool IsPressed = false, WentDown = false, IsDragging = false;
    Ref<SceneObject> Target, DownTaker, ClickTaker, DragTaker, Selected;
    std::vector<GraphicHit> Hits;
};
State& Shared() {
    static constinit ProcessState<State> state;
    return *state;
}

template <class T> bool Call(SceneObject& target, void (T::*operation)(PointerEvent&), PointerEvent& event) {
    if (!target.IsActiveInHierarchy()) return false;
    std::vector<Ref<Component>> takers;  // the list may change, or the object die, in a call
    for (Component* component : target.Components())
        if (component->IsEnabled() && Cast<T>(component)) takers.emplace_back(component);
    for (const Ref<Component>& taker : takers)
        if (taker && taker->IsActiveAndEnabled()) (Cast<T>(taker.Get())->*operation)(event);
    return !takers.empty();
}

// Whether its components are enabled does not matter: a switched-off button still swallows its click.
template <class T> Ref<SceneObject> FirstTaker(Ref<SceneObject> from) {
    for (Transform* each = from ? &from->GetTransform() : nullptr; each; each = each->Parent())
        if (each->GetSceneObject().Get<T>()) return &each->GetSceneObject();
    return {};
}

Ref<SceneObject> TargetAt(Vec2 position) {
    std::vector<GraphicHit>& hits = Shared().Hits;
    hits.clear();
    HitAll(position, hits);
    if (hits.empty()) return {};
    return &hits.front().Graphic->GetSceneObject();
}

void Deliver(const Ref<SceneObject>& target, Kind kind) {
    if (!target) return;
    PointerEvent event = Shared().Event;  // whatever a receiver writes ends with its event
    Guarded([&] { Send(*target, kind, event); }, target);
}

void TellSelection(const Ref<SceneObject>& object, bool isSelected) {
    auto* taker = object ? object->Get<TakesSelection>() : nullptr;
    if (!taker) return;
    Guarded([&] { taker->OnSelectionChange(isSelected); }, object);
}
void Select(const Ref<SceneObject>& object) {
    const Ref<SceneObject> before = std::exchange(Shared().Selected, object);
    if (before != object) TellSelection(before, false);
    TellSelection(object, true);  // again, too: it may have refused before
}

}  // namespace

bool Send(SceneObject& target, Kind kind, PointerEvent& event) {
    switch (kind) {
        case Kind::Down:
            return Call(target, &TakesPointerDown::OnPointerDown, event);
        case Kind::Up:
            return Call(target, &TakesPointerUp::OnPointerUp, event);
        case Kind::Click:
            return Call(target, &TakesPointerClick::OnPointerClick, event);
        case Kind::BeginDrag:
            return Call(target, &TakesDrag::OnBeginDrag, event);
        case Kind::Drag:
            return Call(target, &TakesDrag::OnDrag, event);
        case Kind::EndDrag:
            return Call(target, &TakesDrag::OnEndDrag, event);
    }
    return false;
}

void ClearSelection() { Select({}); }

bool WentDown() { return Shared().WentDown; }

void EndFrame() { Shared().WentDown = false; }

void Press(Vec2 position, PointerButton button) {
    State& state = Shared();
    if (state.IsPressed) {  // by a finger that rests there
        state.ClickTaker = {};
        Release(state.Event.Position, state.Event.Button);
    }
    state.IsPressed = true;
    state.IsDragging = false;
    state.WentDown = button == PointerButton::Primary;
    state.Target = TargetAt(position);
    state.DownTaker = FirstTaker<TakesPointerDown>(state.Target);
    state.ClickTaker = FirstTaker<TakesPointerClick>(state.Target);
    state.DragTaker = {};

    state.Event = {};
    state.Event.Position = state.Event.PressPosition = position;
    state.Event.Button = button;
    if (state.Target) state.Event.Hovered.push_back(state.Target);
    Select(FirstTaker<TakesSelection>(state.Target));
    Deliver(state.DownTaker, Kind::Down);
}

void Move(Vec2 position) {
    State& state = Shared();
    state.Event.Delta = position - state.Event.Position;
    state.Event.Position = position;
    if (!state.IsPressed || state.Event.Delta == Vec2(0)) return;
    if (!state.IsDragging) {
        const Vec2 way = position - state.Event.PressPosition;
        const float needed = DragDistance * static_cast<float>(Screen().Width);
        if (way.x * way.x + way.y * way.y <= needed * needed) return;
        state.IsDragging = true;
        state.DragTaker = FirstTaker<TakesDrag>(state.Target);
        if (state.DragTaker && !state.DragTaker->Get<TakesDrag>()->WantsDrag()) state.DragTaker = {};
        if (state.DragTaker) state.ClickTaker = {};
        Deliver(state.DragTaker, Kind::BeginDrag);
    }
    Deliver(state.DragTaker, Kind::Drag);
}

void Release(Vec2 position, PointerButton button) {
    State& state = Shared();
    if (!state.IsPressed || state.Event.Button != button) return;
    if (position != state.Event.Position) Move(position);
    state.IsPressed = false;
    Deliver(state.DownTaker, Kind::Up);
    if (state.ClickTaker && FirstTaker<TakesPointerClick>(TargetAt(position)) == state.ClickTaker) Deliver(state.ClickTaker, Kind::Click);
    Deliver(state.DragTaker, Kind::EndDrag);
    state.Target = state.DownTaker = state.ClickTaker = state.DragTaker = {};
}

}  // namespace Engine::Pointer
