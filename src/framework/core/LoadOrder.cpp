#include "framework/core/LoadOrder.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;

namespace Orvik::Core {

void ScriptingDefineCondition::Describe(TypeBuilder<ScriptingDefineCondition>& type) {
    type.Field<&ScriptingDefineCondition::_Define>("_Define").Field<&ScriptingDefineCondition::_Invert>("_Invert");
}

void LoadOrderItem::Describe(TypeBuilder<LoadOrderItem>& type) {
    type.Field<&LoadOrderItem::_SwitchTemplateByFactory>("_SwitchTemplateByFactory")
        .Field<&LoadOrderItem::_FactoryTemplateReference>("_FactoryTemplateReference")
        .Field<&LoadOrderItem::_Template>("_Template")
        .Field<&LoadOrderItem::_TemplateLoadWeight>("_TemplateLoadWeight")
        .Field<&LoadOrderItem::_RoutineLoadWeights>("_RoutineLoadWeights");
}
Ref<SceneObject> LoadOrderItem::Template() const {
    if (!_SwitchTemplateByFactory) return _Template;
    return _FactoryTemplateReference ? _FactoryTemplateReference->Current() : Ref<SceneObject>();
}
float LoadOrderItem::GetRoutineLoadWeight(Ref<Component> loadable) {
    const float* weight = loadable ? _RoutineLoadWeights.Find(loadable) : nullptr;
    return weight ? *weight : 1;
}

void LoadOrderSection::Describe(TypeBuilder<LoadOrderSection>& type) {
    type.Field<&LoadOrderSection::_SectionName>("_SectionName")
        .Field<&LoadOrderSection::_Disabled>("_Disabled")
        .Field<&LoadOrderSection::_IsCurrentlyDisabledByDefines>("_IsCurrentlyDisabledByDefines")
        .Field<&LoadOrderSection::_RequiredDefines>("_RequiredDefines")
        .Field<&LoadOrderSection::_RequireAllAsyncServicesLoaded>("_RequireAllAsyncServicesLoaded")
        .Field<&LoadOrderSection::_RequiredAsyncServices>("_RequiredAsyncServices")
        .Field<&LoadOrderSection::_LoadList>("_LoadList");
}
std::vector<const Type*> LoadOrderSection::RequiredAsyncServices() const {
    std::vector<const Type*> types;
    for (const DataStructures::UType& service : _RequiredAsyncServices) types.push_back(service.Type());
    return types;
}

void LoadOrderDefinition::Describe(TypeBuilder<LoadOrderDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&LoadOrderDefinition::_ManagersSceneName>("_ManagersSceneName")
        .Field<&LoadOrderDefinition::_LoadSections>("_LoadSections");
}
void LoaderSettings::Describe(TypeBuilder<LoaderSettings>& type) {
    type.Base<Data::Settings<LoaderSettings>>()
        .Field<&LoaderSettings::_MasterScene>("_MasterScene")
        .Field<&LoaderSettings::_LoadOrderDefinition>("_LoadOrderDefinition");
}

std::vector<Ref<Component>> LoadOrderUtility::GetLoadableBehaviours(const SceneObject& object) {
    std::vector<Ref<Component>> loadables;
    const auto addLoadablesOf = [&](const SceneObject& owner) {
        for (Component* component : owner.Components())
            if (Cast<IHasLoadingRoutine>(component)) loadables.push_back(component);
    };
    addLoadablesOf(object);
    for (const Transform& child : object.GetTransform().Children()) addLoadablesOf(child.GetSceneObject());
    return loadables;
}

}  // namespace Orvik::Core
