#include <SDL.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/core/Log.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct Context {
    SDL_Window* Window = nullptr;
    SDL_GLContext Handle = nullptr;
    int Openings = 0;
    bool IsHidden = false;
};
Context context;

// A software renderer allocates and frees many megabytes in each frame. Without these limits, free() returns them to the system every time,
// which takes a third of the time of the renderer's main thread.
void KeepMemoryBetweenFrames() {
#ifdef __GLIBC__
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);  // the highest value that glibc would choose itself; the call above has stopped it from doing so
#endif
}

}  // namespace

int Gl::DeviceGeneration() { return context.Handle ? context.Openings : 0; }

void GraphicsDevice::PrepareWindow(bool hidden) {
    context.IsHidden = hidden;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
}

bool GraphicsDevice::Open(SDL_Window* window) {
    Close();
    context.Handle = SDL_GL_CreateContext(window);
    if (!context.Handle) {
        Log::Warning(std::string("The window has no graphics device: ") + SDL_GetError());
        return false;
    }
    context.Window = window;
    ++context.Openings;
    KeepMemoryBetweenFrames();
    if (!context.IsHidden) SDL_GL_SetSwapInterval(1);
    Graphics::SetDrawingMode(context.IsHidden ? DrawingMode::OnDemand : DrawingMode::Always);
    return true;
}

void GraphicsDevice::Present() {
    if (context.Handle && !context.IsHidden) SDL_GL_SwapWindow(context.Window);
}

void GraphicsDevice::Close() {
    if (!context.Handle) return;
    Gl::FreeDrawingObjects();
    Gl::FreeBackdrop();
    Gl::FreeScreenAntiAliasing();
    Gl::FreeTextures();
    SDL_GL_DeleteContext(context.Handle);
    context.Handle = nullptr;
    context.Window = nullptr;
}

bool GraphicsDevice::IsOpen() { return context.Handle != nullptr; }

GraphicsDevice::Info GraphicsDevice::ReadInfo() {
    Info facts;
    if (!context.Handle) return facts;
    const auto text = [](GLenum name) { return std::string(reinterpret_cast<const char*>(glGetString(name))); };
    const auto number = [](GLenum name) {
        GLint value = 0;
        glGetIntegerv(name, &value);
        return static_cast<int>(value);
    };
    facts.Name = text(GL_RENDERER);
    facts.Vendor = text(GL_VENDOR);
    facts.Version = text(GL_VERSION);
    facts.Major = number(GL_MAJOR_VERSION);
    facts.Minor = number(GL_MINOR_VERSION);
    facts.MaxTextureSize = number(GL_MAX_TEXTURE_SIZE);
    facts.MaxDrawBuffers = number(GL_MAX_DRAW_BUFFERS);
    return facts;
}

}  // namespace Engine
