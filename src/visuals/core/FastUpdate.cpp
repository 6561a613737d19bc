#include "visuals/core/FastUpdate.h"

#include "engine/core/ProcessState.h"
#include "engine/core/Time.h"
#include "engine/core/TryOrLog.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Brindle::Framework::Core::Utilities {
namespace {

struct Dispatcher {
    Ref<SceneObject> Object;
    CallbackList<> OnBeforeUpdate, OnUpdate, OnAfterUpdate;
};
Dispatcher& Shared() {
    static constinit ProcessState<Dispatcher> dispatcher;
    return *dispatcher;
}

void Inicilize() {
    SceneObject& object = SceneObject::Make("~FastUpdate");
    Shared().Object = &object;
    object.Add<FastUpdateComponent>();
}

void Add(CallbackList<>& list, FastUpdate::Step step) {
    if (!Shared().Object) Inicilize();
    list.Add(std::move(step));
}

}  // namespace

void FastUpdate::AddOnBeforeUpdate(Step step) { Add(Shared().OnBeforeUpdate, std::move(step)); }
void FastUpdate::AddOnUpdate(Step step) { Add(Shared().OnUpdate, std::move(step)); }
void FastUpdate::AddOnAfterUpdate(Step step) { Add(Shared().OnAfterUpdate, std::move(step)); }
void FastUpdate::RemoveOnBeforeUpdate(const Step& step) { Shared().OnBeforeUpdate.Remove(step); }
void FastUpdate::RemoveOnUpdate(const Step& step) { Shared().OnUpdate.Remove(step); }
void FastUpdate::RemoveOnAfterUpdate(const Step& step) { Shared().OnAfterUpdate.Remove(step); }

void FastUpdate::UpdateFromComponent() {
    Shared().OnBeforeUpdate();
    Shared().OnUpdate();
    Shared().OnAfterUpdate();
}

void FastUpdate::RecreateIfDestroyed() {
    const Dispatcher& dispatcher = Shared();
    const bool isNeeded = !dispatcher.OnBeforeUpdate.IsEmpty() || !dispatcher.OnUpdate.IsEmpty() || !dispatcher.OnAfterUpdate.IsEmpty();
    if (isNeeded && !dispatcher.Object) Inicilize();
}

void FastUpdateComponent::Describe(TypeBuilder<FastUpdateComponent>& type) { type.Base<Component>(); }

void UpdateInEditorCore::Describe(TypeBuilder<UpdateInEditorCore>& type) { type.Base<Component>(); }

template <void (UpdateInEditorCore::*Hook)()> void UpdateInEditorCore::Call() {
    TryOrLog([this] { (this->*Hook)(); }, this);
}

void UpdateInEditorCore::OnEnable() {
    const FastUpdate::Step before(this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnBeforeUpdate>);
    const FastUpdate::Step update(this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnUpdate>);
    const FastUpdate::Step after(this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnAfterUpdate>);
    if (RegisterOnBeforeUpdate()) {
        FastUpdate::RemoveOnBeforeUpdate(before);
        FastUpdate::AddOnBeforeUpdate(before);
    }
    if (RegisterOnUpdate()) {
        switch (OnUpdateExecutionOrder()) {
            case UpdateExecutionOrder::OnUpdate:
                FastUpdate::RemoveOnUpdate(update);
                FastUpdate::AddOnUpdate(update);
                break;
            case UpdateExecutionOrder::OnBeforeUpdate:
                FastUpdate::RemoveOnBeforeUpdate(update);
                FastUpdate::AddOnBeforeUpdate(update);
                break;
            default:
                FastUpdate::RemoveOnAfterUpdate(update);
                FastUpdate::AddOnAfterUpdate(update);
        }
    }
    if (RegisterOnAfterUpdate()) {
        FastUpdate::RemoveOnAfterUpdate(after);
        FastUpdate::AddOnAfterUpdate(after);
    }
}

void UpdateInEditorCore::Unregister() {
    const FastUpdate::Step update(this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnUpdate>);
    FastUpdate::RemoveOnBeforeUpdate({this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnBeforeUpdate>});
    FastUpdate::RemoveOnAfterUpdate({this, &UpdateInEditorCore::Call<&UpdateInEditorCore::OnAfterUpdate>});
    FastUpdate::RemoveOnUpdate(update);
    FastUpdate::RemoveOnBeforeUpdate(update);
    FastUpdate::RemoveOnAfterUpdate(update);
}
void UpdateInEditorCore::OnDisable() { Unregister(); }
void UpdateInEditorCore::OnDestroy() { Unregister(); }

float UpdateInEditorCore::GetTime() const { return static_cast<float>(Time::Now()); }
float UpdateInEditorCore::GetDeltaTime() const { return Time::Delta(); }

}  // namespace Brindle::Framework::Core::Utilities
