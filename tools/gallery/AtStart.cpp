#include "tools/gallery/AtStart.h"

using namespace Engine;

void AtStart::Describe(TypeBuilder<AtStart>& type) { type.Base<Component>().Field<&AtStart::_Calls>("_Calls"); }
