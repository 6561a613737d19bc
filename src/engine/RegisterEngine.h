#pragma once

namespace Engine {

// Registers the types of all engine modules, their readers for content files, and the functions that they run in each frame. Call this
// function before loading the first scene. Further calls do nothing.
void RegisterEngine();

// RegisterEngine() calls these functions. Each module defines its own function in its RegisterTypes.cpp.
void RegisterSceneTypes();
void RegisterPhysicsTypes();
void RegisterRenderTypes();
void RegisterUiTypes();
void RegisterTextTypes();
void RegisterMotionTypes();
void RegisterAudioTypes();
void RegisterPlatformTypes();

}  // namespace Engine
