#pragma once

namespace Engine {

// Makes every room of the engine known: its types, its content readers, its work in the frame. Once per process, before the
// first scene; calling it again does nothing.
void RegisterEngine();

// One for each room, in its RegisterTypes.cpp.
void RegisterSceneTypes();
void RegisterPhysicsTypes();
void RegisterRenderTypes();
void RegisterUiTypes();
void RegisterTextTypes();
void RegisterMotionTypes();
void RegisterAudioTypes();
void RegisterPlatformTypes();

}  // namespace Engine
