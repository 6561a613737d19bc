#include "framework/core/LoadOrderConstraints.h"

#include <algorithm>
#include <unordered_map>

#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/LoadOrder.h"
#include "framework/core/ServiceBases.h"
#include "framework/core/TextExtensions.h"

using namespace Engine;

namespace Orvik::Core {
namespace {

struct Declarations {
    std::unordered_map<const Type*, std::vector<LoadOrderConstraintAttribute>> Constraints;
    std::unordered_map<const Type*, std::vector<DependencyRepresentativeAttribute>> Representatives;
};
Declarations& All() {
    static auto* declarations = new Declarations;  // never destroyed, like the types
    return *declarations;
}

std::vector<Component*> ManagersIn(const SceneObject& root) {
    std::vector<Component*> managers;
    root.GetAllInTree(managers, true);
    return managers;
}

// Returns true if the manager was declared to create the service.
bool Represents(const Component& manager, const ServiceType& service) {
    for (const auto& [type, attributes] : All().Representatives) {
        if (!manager.GetType().Is(*type)) continue;
        for (const DependencyRepresentativeAttribute& attribute : attributes)
            if (attribute.RepresentedType.Key == service.Key) return true;
    }
    return false;
}

bool IsServedBy(const ServiceType& service, const SceneObject& root) {
    return std::ranges::any_of(ManagersIn(root),
                               [&](Component* manager) { return service.IsImplementedBy(*manager) || Represents(*manager, service); });
}

std::vector<Ref<SceneObject>> TemplatesOf(LoadOrderDefinition& order) {
    std::vector<Ref<SceneObject>> templates;
    for (LoadOrderSection& section : order.LoadSections())
        if (!section.Disabled())
            for (const LoadOrderItem& item : section.LoadList()) templates.push_back(item.Template());
    return templates;
}

// Reports components that the loader will not find: it searches the root of a template and its direct children, after they have woken.
void CheckLoadables(const SceneObject& root, std::vector<std::string>& faults) {
    const std::vector<Ref<Component>> found = LoadOrderUtility::GetLoadableBehaviours(root);
    for (const Component* loadable : ManagersIn(root)) {
        if (!Cast<IHasLoadingRoutine>(loadable)) continue;
        const std::string fault = "'" + Loop::PathOf(*loadable) + "' is never loaded";
        if (std::ranges::none_of(found, [&](const Ref<Component>& each) { return each.Get() == loadable; })) {
            faults.push_back(fault + "; it must stand on the template's own object or a child of it");
            continue;
        }
        if (&loadable->GetSceneObject() == &root) continue;
        std::vector<ABaseService*> services;
        loadable->GetSceneObject().GetAll(services);
        const auto mover = std::ranges::find_if(services, &ABaseService::MovesUnderGlobalManagerOnWake);
        if (mover != services.end())
            faults.push_back(fault + ", for " + std::string((*mover)->GetType().ShortName()) +
                             " moves its object away as it wakes; put both on the template's own object");
    }
}

}  // namespace

void DeclareRequiredServices(const Type& manager, LoadOrderConstraintAttribute attribute) {
    All().Constraints[&manager].push_back(std::move(attribute));
}
void DeclareProvidedService(const Type& manager, DependencyRepresentativeAttribute attribute) {
    All().Representatives[&manager].push_back(std::move(attribute));
}

LoadOrderConstraint ConstraintOf(const Type& manager) {
    LoadOrderConstraint constraint;
    for (const auto& [type, attributes] : All().Constraints) {
        if (!manager.Is(*type)) continue;
        for (const LoadOrderConstraintAttribute& attribute : attributes)
            for (const ServiceType& service : attribute.RequiredServices) {
                constraint.RequiredServices.push_back(service);
                constraint.Hints.push_back(attribute.Hint);
            }
    }
    return constraint;
}

DependencyState DependencyStateOf(const ServiceType& service, LoadOrderDefinition& order, int item) {
    const std::vector<Ref<SceneObject>> templates = TemplatesOf(order);
    bool isAnyUnknown = false;
    for (int i = 0; i < item; ++i) {
        const Ref<SceneObject>& earlier = templates[static_cast<std::size_t>(i)];
        if (earlier && IsServedBy(service, *earlier)) return DependencyState::Satisfied;
        isAnyUnknown |= !earlier;
    }
    const Ref<SceneObject>& current = templates[static_cast<std::size_t>(item)];
    if (current && IsServedBy(service, *current)) return DependencyState::Inconclusive;
    return isAnyUnknown ? DependencyState::Undecidable : DependencyState::NotSatisfied;
}

void CheckLoadOrder(const Object& object, std::vector<std::string>& faults) {
    auto* order = Cast<LoadOrderDefinition>(const_cast<Object*>(&object));
    if (!order) return;
    const std::vector<Ref<SceneObject>> templates = TemplatesOf(*order);
    for (int item = 0; item < static_cast<int>(templates.size()); ++item) {
        const Ref<SceneObject>& root = templates[static_cast<std::size_t>(item)];
        if (!root) continue;
        CheckLoadables(*root, faults);
        for (const Component* manager : ManagersIn(*root)) {
            const LoadOrderConstraint constraint = ConstraintOf(manager->GetType());
            for (std::size_t i = 0; i < constraint.RequiredServices.size(); ++i)
                if (DependencyStateOf(constraint.RequiredServices[i], *order, item) == DependencyState::NotSatisfied)
                    faults.push_back("'" + root->Name() + "' needs an item before it that brings " +
                                     Utils::TypeExtensions::GetFriendlyName(constraint.RequiredServices[i].Name) + ", for " +
                                     constraint.Hints[i]);
        }
    }
}

}  // namespace Orvik::Core
