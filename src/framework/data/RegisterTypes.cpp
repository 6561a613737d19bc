#include "framework/RegisterFramework.h"

namespace Orvik {

void RegisterDataTypes() {}

}  // namespace Orvik
