#pragma once
#include <string>

struct SDL_Window;

// The OpenGL context of the window. The Host creates the window; these functions create and own the context.
//
//   GraphicsDevice::PrepareWindow(hidden);             // before SDL_CreateWindow(..., SDL_WINDOW_OPENGL | ...)
//   GraphicsDevice::Open(window);                      // false: nothing is drawn, but everything else works
//   every frame: Loop::Step, then GraphicsDevice::Present()
//   GraphicsDevice::Close();                           // before SDL_DestroyWindow
//
// Without an open device, cameras, textures and materials can be used as well, but all pictures are transparent. If a phone loses the
// context, call Close and Open again: meshes and textures are uploaded again from memory. Render textures have lost their contents then;
// code that draws into one only once has to check RenderTexture::IsBlank.
namespace Engine::GraphicsDevice {

void PrepareWindow(bool hidden);  // sets the attributes of the context; a hidden window shows nothing and draws on demand
bool Open(SDL_Window* window);
void Present();  // shows the picture; may wait for the display (vertical synchronisation)
void Close();
bool IsOpen();

struct Info {  // without a device: "none" and 0
    std::string Name = "none", Vendor = "none", Version = "none";
    int Major = 0, Minor = 0, MaxTextureSize = 0, MaxDrawBuffers = 0;
};
Info ReadInfo();

}  // namespace Engine::GraphicsDevice
