#pragma once
#include "engine/core/Value.h"

namespace Orvik::DataStructures {

// Base class for the data that an event passes to its listeners.
struct EventArgs : public virtual Engine::AnyObject {
    static const EventArgs& Empty() {
        static const EventArgs empty;
        return empty;
    }
};

}  // namespace Orvik::DataStructures
