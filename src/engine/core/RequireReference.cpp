#include "engine/core/RequireReference.h"

#include "engine/core/Error.h"

namespace Engine {

void ThrowMissingField(std::string_view field) { throw InvalidOperationError("'" + std::string(field) + "' is missing in the content"); }

}  // namespace Engine
