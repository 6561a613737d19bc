#include "framework/RegisterFramework.h"

namespace Orvik {

void RegisterViewTypes() {}

}  // namespace Orvik
