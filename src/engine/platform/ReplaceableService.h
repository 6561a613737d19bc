#pragma once
#include <memory>
#include <utility>

#include "engine/core/Resettable.h"

namespace Engine {

// Holds the current implementation of a platform service: a BuiltIn object by default, or the object that was passed to Use(). Use(nullptr)
// restores the default.
template <class Service, class BuiltIn> class ReplaceableService {
public:
    static Service& Current() { return *Instance()._service; }
    static void Use(std::unique_ptr<Service> service) { Instance()._service = service ? std::move(service) : std::make_unique<BuiltIn>(); }

private:
    static ReplaceableService& Instance() {
        static constinit Resettable<ReplaceableService> instance;
        return *instance;
    }
    std::unique_ptr<Service> _service = std::make_unique<BuiltIn>();
};

}  // namespace Engine
