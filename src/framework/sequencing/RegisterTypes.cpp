#include "framework/RegisterFramework.h"

namespace Orvik {

void RegisterSequencingTypes() {}

}  // namespace Orvik
