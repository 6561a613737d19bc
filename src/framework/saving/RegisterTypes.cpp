#include "framework/RegisterFramework.h"

namespace Orvik {

void RegisterSavingTypes() {}

}  // namespace Orvik
