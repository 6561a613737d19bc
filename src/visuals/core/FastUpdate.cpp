#include "visuals/core/FastUpdate.h"

#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Brindle::Framework::Core::Utilities {
namespace {

struct Dispatcher {
    Ref<SceneObject> Object;  // has the FastUpdateComponent
    CallbackList<> OnBeforeUpdate, OnUpdate, OnAfterUpdate;
};
Dispatcher& GetDispatcher() {
    static constinit Resettable<Dispatcher> dispatcher;
    return *dispatcher;
}

void Inicilize() {
    SceneObject& object = SceneObject::Make("~FastUpdate");
    GetDispatcher().Object = &object;
    object.Add<FastUpdateComponent>();
}

void AddTo(CallbackList<>& list, FastUpdate::UpdateCallback callback) {
    if (!GetDispatcher().Object) Inicilize();
    list.Add(std::move(callback));
}
// Adds the callback to the end of the list. A callback that is already in the list is moved to the end.
void AddOnce(CallbackList<>& list, const FastUpdate::UpdateCallback& callback) {
    list.Remove(callback);
    AddTo(list, callback);
}

CallbackList<>& CallbacksFor(UpdateInEditorCore::UpdateExecutionOrder order) {
    using Order = UpdateInEditorCore::UpdateExecutionOrder;
    if (order == Order::OnBeforeUpdate) return GetDispatcher().OnBeforeUpdate;
    return order == Order::OnUpdate ? GetDispatcher().OnUpdate : GetDispatcher().OnAfterUpdate;
}

}  // namespace

void FastUpdate::AddOnBeforeUpdate(UpdateCallback callback) { AddTo(GetDispatcher().OnBeforeUpdate, std::move(callback)); }
void FastUpdate::AddOnUpdate(UpdateCallback callback) { AddTo(GetDispatcher().OnUpdate, std::move(callback)); }
void FastUpdate::AddOnAfterUpdate(UpdateCallback callback) { AddTo(GetDispatcher().OnAfterUpdate, std::move(callback)); }
void FastUpdate::RemoveOnBeforeUpdate(const UpdateCallback& callback) { GetDispatcher().OnBeforeUpdate.Remove(callback); }
void FastUpdate::RemoveOnUpdate(const UpdateCallback& callback) { GetDispatcher().OnUpdate.Remove(callback); }
void FastUpdate::RemoveOnAfterUpdate(const UpdateCallback& callback) { GetDispatcher().OnAfterUpdate.Remove(callback); }

void FastUpdate::UpdateFromComponent() {
    GetDispatcher().OnBeforeUpdate();
    GetDispatcher().OnUpdate();
    GetDispatcher().OnAfterUpdate();
}

void FastUpdate::RecreateIfDestroyed() {
    const Dispatcher& dispatcher = GetDispatcher();
    const bool hasCallbacks = !dispatcher.OnBeforeUpdate.IsEmpty() || !dispatcher.OnUpdate.IsEmpty() || !dispatcher.OnAfterUpdate.IsEmpty();
    if (hasCallbacks && !dispatcher.Object) Inicilize();
}

void FastUpdateComponent::Describe(TypeBuilder<FastUpdateComponent>& type) { type.Base<Component>(); }

void UpdateInEditorCore::Describe(TypeBuilder<UpdateInEditorCore>& type) { type.Base<Component>(); }

template <void (UpdateInEditorCore::*Hook)()> void UpdateInEditorCore::CallAndLogErrors() {
    TryOrLog([this] { (this->*Hook)(); }, this);
}
template <void (UpdateInEditorCore::*Hook)()> FastUpdate::UpdateCallback UpdateInEditorCore::MakeCallback() {
    return {this, &UpdateInEditorCore::CallAndLogErrors<Hook>};
}

void UpdateInEditorCore::OnEnable() {
    if (RegisterOnBeforeUpdate()) AddOnce(GetDispatcher().OnBeforeUpdate, MakeCallback<&UpdateInEditorCore::OnBeforeUpdate>());
    if (RegisterOnUpdate()) AddOnce(CallbacksFor(OnUpdateExecutionOrder()), MakeCallback<&UpdateInEditorCore::OnUpdate>());
    if (RegisterOnAfterUpdate()) AddOnce(GetDispatcher().OnAfterUpdate, MakeCallback<&UpdateInEditorCore::OnAfterUpdate>());
}

void UpdateInEditorCore::Unregister() {
    FastUpdate::RemoveOnBeforeUpdate(MakeCallback<&UpdateInEditorCore::OnBeforeUpdate>());
    FastUpdate::RemoveOnAfterUpdate(MakeCallback<&UpdateInEditorCore::OnAfterUpdate>());

    // The result of OnUpdateExecutionOrder() may have changed since OnEnable(), so remove OnUpdate from all three lists.
    const FastUpdate::UpdateCallback onUpdate = MakeCallback<&UpdateInEditorCore::OnUpdate>();
    FastUpdate::RemoveOnUpdate(onUpdate);
    FastUpdate::RemoveOnBeforeUpdate(onUpdate);
    FastUpdate::RemoveOnAfterUpdate(onUpdate);
}
void UpdateInEditorCore::OnDisable() { Unregister(); }
void UpdateInEditorCore::OnDestroy() { Unregister(); }

float UpdateInEditorCore::GetTime() const { return static_cast<float>(Time::Now()); }
float UpdateInEditorCore::GetDeltaTime() const { return Time::Delta(); }

}  // namespace Brindle::Framework::Core::Utilities
