#pragma once
#include <string>

struct SDL_Window;

// The OpenGL context of the window that the class Window creates.
//
//   GraphicsDevice::SetWindowAttributes(isHidden);   // before SDL_CreateWindow(..., SDL_WINDOW_OPENGL | ...)
//   GraphicsDevice::Open(window);
//   GraphicsDevice::Present();                 // after Loop::Step(), if the frame is shown
//   GraphicsDevice::Close();                   // before SDL_DestroyWindow()
//
// Cameras, textures and materials can also be used while no device is open, but then nothing is drawn, and the screen and all
// RenderTextures count as transparent.
//
// If the device is closed and opened again, meshes and textures are uploaded again, but the contents of RenderTextures are lost. Code that
// does not draw to a RenderTexture in each frame has to check RenderTexture::IsBlank().
namespace Engine::GraphicsDevice {

void SetWindowAttributes(bool isHidden);
bool Open(SDL_Window* window);  // returns false if the context cannot be created
void Present();                 // may wait for the display (vertical synchronisation); does nothing if the window is hidden
void Close();
bool IsOpen();

struct Info {  // has the default values if no device is open
    std::string Name = "none", Vendor = "none", Version = "none";
    int Major = 0, Minor = 0, MaxTextureSize = 0, MaxDrawBuffers = 0;
};
Info ReadInfo();

}  // namespace Engine::GraphicsDevice
