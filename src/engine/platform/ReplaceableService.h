#pragma once
#include <memory>
#include <utility>

#include "engine/core/ProcessState.h"

namespace Engine {

// Holds the implementation of a platform service: the one that was passed to Use() or, by default, a BuiltIn.
template <class Service, class BuiltIn> class ReplaceableService {
public:
    static Service& Current() { return *Instance()._service; }
    static void Use(std::unique_ptr<Service> service) { Instance()._service = service ? std::move(service) : std::make_unique<BuiltIn>(); }

private:
    static ReplaceableService& Instance() {
        static constinit ProcessState<ReplaceableService> provided;
        return *provided;
    }
    std::unique_ptr<Service> _service = std::make_unique<BuiltIn>();
};

}  // namespace Engine
