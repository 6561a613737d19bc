#pragma once

namespace Kelmar {

void RegisterSaveDataTypes();  // the game's own save objects and their loader

}  // namespace Kelmar
