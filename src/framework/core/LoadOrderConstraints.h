#pragma once
#include <string>
#include <vector>

#include "engine/core/Type.h"

// Declares the services that a manager waits for while it loads. They must come earlier in the load order, otherwise the start-up never
// ends; scripts/check verifies this. The declaration stands where the manager's type is registered:
//
//     DeclareRequiredServices<QuestManager>({"quests renew themselves by timers", {ServiceType::Of<ITimerManager>()}});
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
    std::string Hint;  // what the manager needs them for
    std::vector<ServiceType> RequiredServices;
};
struct DependencyRepresentativeAttribute {  // for a manager that creates the service instead of implementing it
    ServiceType RepresentedType;
};
struct LoadOrderConstraint {  // everything that a manager and its base classes require
    std::vector<ServiceType> RequiredServices;
    std::vector<std::string> Hints;  // one for each of RequiredServices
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
    Inconclusive = 2,  // the service is in the same template as the manager
    Undecidable = 3    // not found, but an earlier item has no template to search
};
class LoadOrderDefinition;
// `item` is the index of the manager's item among those of all enabled sections.
DependencyState DependencyStateOf(const ServiceType& service, LoadOrderDefinition& order, int item);

void CheckLoadOrder(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Orvik::Core
