#pragma once

namespace Kelmar {

void RegisterFactorySkinTypes();  // the game's own skin and its world skins

}  // namespace Kelmar
