#pragma once

namespace Engine {

// Registers all modules of the engine: their types, content readers and work in the frame. Call this once per process, before loading the
// first scene; further calls do nothing.
void RegisterEngine();

// Each module defines its function in its RegisterTypes.cpp.
void RegisterSceneTypes();
void RegisterPhysicsTypes();
void RegisterRenderTypes();
void RegisterUiTypes();
void RegisterTextTypes();
void RegisterMotionTypes();
void RegisterAudioTypes();
void RegisterPlatformTypes();

}  // namespace Engine
