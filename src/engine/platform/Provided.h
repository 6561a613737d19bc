#pragma once
#include <memory>
#include <utility>

#include "engine/core/ProcessState.h"

namespace Engine {

// One service of the phone or of an outside party: what was put in its place last, else the machine's own.
template <class Service, class Own> class Provided {
public:
    static Service& Current() { return *Shared()._service; }
    static void Use(std::unique_ptr<Service> service) { Shared()._service = service ? std::move(service) : std::make_unique<Own>(); }

private:
    static Provided& Shared() {
        static constinit ProcessState<Provided> provided;
        return *provided;
    }
    std::unique_ptr<Service> _service = std::make_unique<Own>();
};

}  // namespace Engine
