#pragma once
#include "engine/core/Value.h"

namespace Orvik::DataStructures {

struct EventArgs : public virtual Engine::AnyObject {  // what an event tells beside its sender; most tell nothing
    static const EventArgs& Empty() {
        static const EventArgs empty;
        return empty;
    }
};

}  // namespace Orvik::DataStructures
