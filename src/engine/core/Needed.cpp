#include "engine/core/Needed.h"

#include "engine/core/Error.h"

namespace Engine {

void ThrowMissingPart(std::string_view field) { throw InvalidOperationError("'" + std::string(field) + "' is missing in the content"); }

}  // namespace Engine
