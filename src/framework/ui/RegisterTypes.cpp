#include "framework/RegisterFramework.h"

namespace Orvik {

void RegisterUiTypes() {}

}  // namespace Orvik
