#pragma once
#include <string>
#include <vector>

#include "engine/core/Type.h"

// Which services a manager's start waits for. They must come before it in the load order, or the start waits for good; scripts/check
// reads the order against this. It is said where the manager's type is registered:
//
//     RequireServices<QuestManager>({"quests renew themselves by timers", {ServiceType::Of<ITimerManager>()}});
namespace Orvik::Core {

struct ServiceType {
    template <class T> static ServiceType Of() {
        return {Engine::TypeKey<T>(), Engine::DottedName(Engine::RawTypeName<T>()),
                [](Engine::Object& manager) { return Engine::Cast<T>(&manager) != nullptr; }};
    }
    const void* Key;
    std::string Name;
    bool (*IsServedBy)(Engine::Object& manager);
};

struct LoadOrderConstraintAttribute {
    std::string Hint;  // why
    std::vector<ServiceType> RequiredServices;
};
struct DependencyRepresentativeAttribute {  // a manager that makes the service instead of being it
    ServiceType RepresentedType;
};
struct LoadOrderConstraint {  // all of a manager and its bases
    std::vector<ServiceType> RequiredServices;
    std::vector<std::string> Hints;  // one a service
};

void RequireServices(const Engine::Type& manager, LoadOrderConstraintAttribute attribute);
void RepresentService(const Engine::Type& manager, DependencyRepresentativeAttribute attribute);
template <class T> void RequireServices(LoadOrderConstraintAttribute attribute) { RequireServices(Engine::TypeOf<T>(), attribute); }
template <class T> void RepresentService(DependencyRepresentativeAttribute attribute) { RepresentService(Engine::TypeOf<T>(), attribute); }
LoadOrderConstraint ConstraintOf(const Engine::Type& manager);

enum class DependencyState {
    Satisfied = 0,
    NotSatisfied = 1,  // it comes later, or not at all
    Inconclusive = 2,  // it is in the same template
    Undecidable = 3    // a template before it is unknown
};
class LoadOrderDefinition;
DependencyState StateOf(const ServiceType& service, LoadOrderDefinition& order, int item);  // items count over all sections that are on

void CheckLoadOrder(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Orvik::Core
