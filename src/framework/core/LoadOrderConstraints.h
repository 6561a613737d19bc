#pragma once
#include <string>
#include <vector>

#include "engine/core/Type.h"

// Declares which services a manager requires while it loads. CheckLoadOrder() reports required services that come later in the load order
// or not at all. The requirements are declared next to the registration of the manager's type:
//
//     DeclareRequiredServices<QuestManager>({"quests that renew themselves", {ServiceType::Of<ITimerManager>()}});
namespace Orvik::Core {

struct ServiceType {
    template <class T> static ServiceType Of() {
        return {Engine::TypeKey<T>(), Engine::DottedName(Engine::RawTypeName<T>()),
                [](Engine::Object& manager) { return Engine::Cast<T>(&manager) != nullptr; }};
    }
    const void* Key;
    std::string Name;
    bool (*IsImplementedBy)(Engine::Object& manager);
};

struct LoadOrderConstraintAttribute {
    std::string Hint;  // what the manager needs the services for, such as "limited offers"
    std::vector<ServiceType> RequiredServices;
};
struct DependencyRepresentativeAttribute {  // a service that a manager creates, but does not implement itself
    ServiceType RepresentedType;
};
struct LoadOrderConstraint {  // all requirements of a manager and its base classes
    std::vector<ServiceType> RequiredServices;
    std::vector<std::string> Hints;  // the hint for each element of RequiredServices
};

void DeclareRequiredServices(const Engine::Type& manager, LoadOrderConstraintAttribute attribute);
void DeclareProvidedService(const Engine::Type& manager, DependencyRepresentativeAttribute attribute);
template <class T> void DeclareRequiredServices(LoadOrderConstraintAttribute attribute) {
    DeclareRequiredServices(Engine::TypeOf<T>(), attribute);
}
template <class T> void DeclareProvidedService(DependencyRepresentativeAttribute attribute) {
    DeclareProvidedService(Engine::TypeOf<T>(), attribute);
}
LoadOrderConstraint ConstraintOf(const Engine::Type& manager);

enum class DependencyState {
    Satisfied = 0,
    NotSatisfied = 1,  // the service comes later in the load order, or not at all
    Inconclusive = 2,  // the manager's own template provides the service, perhaps too late
    Undecidable = 3    // no earlier template provides the service, but one is missing and might provide it
};
class LoadOrderDefinition;
// Tells whether a manager finds the service when it loads. `itemIndex` is the index of the manager's item, counted through all enabled
// sections.
DependencyState DependencyStateOf(const ServiceType& service, const LoadOrderDefinition& order, int itemIndex);

// If the object is a LoadOrderDefinition, appends an error for each required service that is NotSatisfied, and for each component whose
// loading routine would never run.
void CheckLoadOrder(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Orvik::Core
