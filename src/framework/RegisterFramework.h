#pragma once

namespace Orvik {

// Makes every room of the framework known, the engine's first. Once per process, before the first scene; calling it again does
// nothing.
void RegisterFramework();

// One for each room, in its RegisterTypes.cpp.
void RegisterCoreTypes();
void RegisterDataTypes();
void RegisterSavingTypes();
void RegisterViewTypes();
void RegisterUiTypes();
void RegisterSequencingTypes();
void RegisterCurrencyTypes();
void RegisterRewardTypes();

}  // namespace Orvik
