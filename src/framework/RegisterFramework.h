#pragma once

namespace Orvik {

// Registers all modules of the engine and the framework. Call this once per process, before loading the first scene; further calls do
// nothing.
void RegisterFramework();

// Each module defines its function in its RegisterTypes.cpp.
void RegisterCoreTypes();
void RegisterDataTypes();
void RegisterSavingTypes();
void RegisterViewTypes();
void RegisterUiTypes();
void RegisterSequencingTypes();
void RegisterCurrencyTypes();
void RegisterRewardTypes();

}  // namespace Orvik
