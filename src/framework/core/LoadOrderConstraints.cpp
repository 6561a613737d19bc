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
Declarations& GetDeclarations() {
    // Classes are only registered once, so the declarations must survive ResetStaticState(). A plain static variable is not reset.
    static auto* declarations = new Declarations;
    return *declarations;
}

std::vector<Component*> ComponentsInTree(const SceneObject& root) {
    constexpr bool inactiveToo = true;
    std::vector<Component*> components;
    root.GetAllInTree(components, inactiveToo);
    return components;
}

// Returns true if DeclareProvidedService() was called for this service and the manager's class or one of its base classes.
bool IsDeclaredToProvide(const Component& manager, const ServiceType& service) {
    for (const auto& [type, attributes] : GetDeclarations().Representatives) {
        if (!manager.GetType().Is(*type)) continue;
        for (const DependencyRepresentativeAttribute& attribute : attributes)
            if (attribute.RepresentedType.Key == service.Key) return true;
    }
    return false;
}

bool ProvidesService(const SceneObject& root, const ServiceType& service) {
    return std::ranges::any_of(ComponentsInTree(root), [&](Component* component) {
        return service.IsImplementedBy(*component) || IsDeclaredToProvide(*component, service);
    });
}

std::vector<Ref<SceneObject>> TemplatesOf(const LoadOrderDefinition& order) {
    std::vector<Ref<SceneObject>> templates;
    for (const LoadOrderSection& section : order.LoadSections()) {
        if (section.Disabled()) continue;
        for (const LoadOrderItem& item : section.LoadList()) templates.push_back(item.Template());
    }
    return templates;
}

// Returns a manager that moves this object out of its template when it wakes, or null.
const ABaseService* FindMovingManager(const SceneObject& object) {
    std::vector<ABaseService*> managers;
    object.GetAll(managers);
    const auto found = std::ranges::find_if(managers, &ABaseService::MovesUnderGlobalManagerOnWake);
    return found == managers.end() ? nullptr : *found;
}

// When the game starts, the loader instantiates each template, and then searches the new objects for components with a loading routine.
// Reports the component if a manager moves their common object away before this search.
void CheckStaysInTemplate(const Component& component, const SceneObject& templateRoot, std::vector<std::string>& errors) {
    const SceneObject& owner = component.GetSceneObject();
    if (&owner == &templateRoot) return;  // the search starts at this object, even if it has been moved

    const ABaseService* movingManager = FindMovingManager(owner);
    if (!movingManager) return;
    const std::string managerName(movingManager->GetType().ShortName());
    errors.push_back("'" + Loop::PathOf(component) + "' is never loaded, because " + managerName +
                     " moves their common object out of the template when it wakes; put both on the root object of the template");
}

// Reports components with a loading routine that the loader would not find.
void CheckLoadables(const SceneObject& templateRoot, std::vector<std::string>& errors) {
    // The loader only searches the root object of the template and its direct children.
    const std::vector<Ref<Component>> foundByLoader = LoadOrderUtility::GetLoadableBehaviours(templateRoot);
    for (const Component* component : ComponentsInTree(templateRoot)) {
        if (!Cast<IHasLoadingRoutine>(component)) continue;

        const bool isFound = std::ranges::find(foundByLoader, component, &Ref<Component>::Get) != foundByLoader.end();
        if (isFound)
            CheckStaysInTemplate(*component, templateRoot, errors);
        else
            errors.push_back("'" + Loop::PathOf(*component) +
                             "' is never loaded; put it on the root object of the template or on a direct child of that object");
    }
}

}  // namespace

void DeclareRequiredServices(const Type& manager, LoadOrderConstraintAttribute attribute) {
    GetDeclarations().Constraints[&manager].push_back(std::move(attribute));
}
void DeclareProvidedService(const Type& manager, DependencyRepresentativeAttribute attribute) {
    GetDeclarations().Representatives[&manager].push_back(std::move(attribute));
}

LoadOrderConstraint ConstraintOf(const Type& manager) {
    // Combine the constraints that are declared for this class and for its base classes.
    LoadOrderConstraint constraint;
    for (const auto& [type, attributes] : GetDeclarations().Constraints) {
        if (!manager.Is(*type)) continue;

        // Each required service has its hint at the same index.
        for (const LoadOrderConstraintAttribute& attribute : attributes) {
            for (const ServiceType& service : attribute.RequiredServices) {
                constraint.RequiredServices.push_back(service);
                constraint.Hints.push_back(attribute.Hint);
            }
        }
    }
    return constraint;
}

DependencyState DependencyStateOf(const ServiceType& service, const LoadOrderDefinition& order, int itemIndex) {
    const std::vector<Ref<SceneObject>> templates = TemplatesOf(order);

    // Search the templates that are loaded before this item.
    bool isTemplateMissing = false;
    for (int i = 0; i < itemIndex; ++i) {
        const Ref<SceneObject>& earlierTemplate = templates[static_cast<std::size_t>(i)];
        if (!earlierTemplate)
            isTemplateMissing = true;
        else if (ProvidesService(*earlierTemplate, service))
            return DependencyState::Satisfied;
    }

    // If the item itself provides the service, the result depends on the order within its template.
    const Ref<SceneObject>& itemTemplate = templates[static_cast<std::size_t>(itemIndex)];
    if (itemTemplate && ProvidesService(*itemTemplate, service)) return DependencyState::Inconclusive;

    // No earlier template provides the service, but a missing one might.
    return isTemplateMissing ? DependencyState::Undecidable : DependencyState::NotSatisfied;
}

// Reports each service that the manager requires, if the state of the service is NotSatisfied. `itemIndex` is the index of the manager's
// item.
static void CheckRequiredServices(const Component& manager, const std::string& itemName, const LoadOrderDefinition& order, int itemIndex,
                                  std::vector<std::string>& errors) {
    const LoadOrderConstraint constraint = ConstraintOf(manager.GetType());
    for (std::size_t i = 0; i < constraint.RequiredServices.size(); ++i) {
        const ServiceType& service = constraint.RequiredServices[i];
        if (DependencyStateOf(service, order, itemIndex) != DependencyState::NotSatisfied) continue;
        errors.push_back("'" + itemName + "' requires the service " + Utils::TypeExtensions::GetFriendlyName(service.Name) + " for " +
                         constraint.Hints[i] + ", but no earlier item of the load order provides it");
    }
}

void CheckLoadOrder(const Object& object, std::vector<std::string>& errors) {
    const auto* order = Cast<LoadOrderDefinition>(&object);
    if (!order) return;

    int itemIndex = -1;
    for (const Ref<SceneObject>& itemTemplate : TemplatesOf(*order)) {
        ++itemIndex;
        if (!itemTemplate) continue;

        // Will the loader find all components that have a loading routine?
        CheckLoadables(*itemTemplate, errors);

        // Do earlier items provide the services that the managers of this item require?
        for (const Component* manager : ComponentsInTree(*itemTemplate))
            CheckRequiredServices(*manager, itemTemplate->Name(), *order, itemIndex, errors);
    }
}

}  // namespace Orvik::Core
