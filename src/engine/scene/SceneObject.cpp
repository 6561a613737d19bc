#include "engine/scene/SceneObject.h"

#include "engine/core/Error.h"
#include "engine/core/RoutineRun.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/Transform.h"

namespace Engine {

void SceneObject::Describe(TypeBuilder<SceneObject>& type) { type.Callable<&SceneObject::SetActive>("SetActive"); }

SceneObject& SceneObject::Make(std::string name, Ref<Transform> parent, bool withRectTransform) {
    const Origin origin = parent ? SceneInternals::OriginOf(*parent) : Origin::Runtime;
    SceneObject& object = SceneInternals::MakeWithoutHooks(std::move(name), origin, withRectTransform);
    if (parent)
        SceneInternals::SetParentWithoutHooks(object.GetTransform(), parent.Get());
    else
        SceneInternals::MoveToScene(object, &Scenes::GetOrCreateActive());
    SceneInternals::UpdateActiveState(object);
    return object;
}

SceneObject* SceneObject::ParentObject() const {
    Transform* parent = _transform->Parent();
    return parent ? &parent->GetSceneObject() : nullptr;
}
int SceneObject::ChildCount() const { return _transform->ChildCount(); }
SceneObject& SceneObject::ChildAt(int index) const { return _transform->Child(index).GetSceneObject(); }

Ref<Scene> SceneObject::GetScene() const { return SceneInternals::FindRoot(*this)._scene; }

void SceneObject::SetLayer(int layer) {
    if (layer < 0 || layer >= Layers::Count) throw ArgumentRangeError("layer", layer);
    if (layer == _layer) return;
    _layer = static_cast<std::uint8_t>(layer);
    _transform->ReportToWatchers();
}

bool SceneObject::IsActiveInHierarchy() const {
    if (!IsTemplate()) return _isActiveInHierarchy;
    for (const SceneObject* object = this; object; object = object->ParentObject())
        if (!object->_isActive) return false;
    return true;
}

void SceneObject::SetActive(bool active) {
    if (_isActive == active) return;
    _isActive = active;
    SceneInternals::UpdateActiveState(*this);
}

Component& SceneObject::Add(const Type& type) {
    if (!IsAlive()) ThrowNullReference();
    Component& component = SceneInternals::AddWithoutHooks(*this, type, SceneInternals::OriginOf(*this));
    SceneInternals::WakeComponent(component);
    SceneInternals::Enable(component);
    return component;
}

Component* SceneObject::Get(const Type& type) const {
    for (Component* component : _components)
        if (component->GetType().Is(type)) return component;
    return nullptr;
}

// ---- Component

void Component::Describe(TypeBuilder<Component>& type) { type.Callable<&Component::SetEnabled>("SetEnabled"); }

const std::string& Component::Name() const { return _object ? _object->Name() : Object::Name(); }
void Component::SetName(std::string name) { _object->SetName(std::move(name)); }

Transform& Component::GetTransform() const { return _object->GetTransform(); }
bool Component::IsActiveAndEnabled() const { return _isEnabled && _object->IsActiveInHierarchy(); }

void Component::SetEnabled(bool enabled) {
    if (_isEnabled == enabled) return;
    _isEnabled = enabled;
    if (enabled)
        SceneInternals::Enable(*this);
    else
        SceneInternals::Disable(*this);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    _hasRoutines = true;
    return StartRoutineOn(*this, std::move(routine));
}

}  // namespace Engine
