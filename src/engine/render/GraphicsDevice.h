#pragma once
#include <string>

struct SDL_Window;

// The way to the graphics card, for the Host: it makes the window, this makes and owns what draws into it.
//
//   GraphicsDevice::PrepareWindow(hidden);             // before SDL_CreateWindow(..., SDL_WINDOW_OPENGL | ...)
//   GraphicsDevice::Open(window);                      // false: nothing can be drawn, all else goes on
//   every frame: Loop::Step, then GraphicsDevice::Present()
//   GraphicsDevice::Close();                           // before SDL_DestroyWindow
//
// Never opened, every camera, texture and material still answers; the pictures are clear. A phone that loses its context calls
// Close and Open again: everything is made anew from memory. Who draws into a render texture only once asks whether it IsBlank.
namespace Engine::GraphicsDevice {

void PrepareWindow(bool hidden);  // depth and the kind of context; hidden: draws on demand, shows nothing
bool Open(SDL_Window* window);
void Present();  // shows the picture; waits for the display if it wants that
void Close();
bool IsOpen();

struct Facts {  // without a device: "none" and 0
    std::string Name = "none", Vendor = "none", Version = "none";
    int Major = 0, Minor = 0, MaxTextureSize = 0, MaxDrawBuffers = 0;
};
Facts ReadFacts();

}  // namespace Engine::GraphicsDevice
