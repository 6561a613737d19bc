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

struct DeviceContext {
    SDL_Window* Window = nullptr;
    SDL_GLContext GlContext = nullptr;  // null while the device is closed
    int LastGeneration = 0;             // how many times the device has been opened
    bool IsHidden = false;
};
DeviceContext context;

// Software renderers allocate and free much memory in each frame. With higher limits, free() keeps this memory instead of returning it to
// the system, which is slow.
void RaiseMemoryLimits() {
#ifdef __GLIBC__
    constexpr int megabyte = 1 << 20;
    mallopt(M_TRIM_THRESHOLD, 64 * megabyte);
    // glibc no longer adjusts this limit itself after a program has set M_TRIM_THRESHOLD, so set it, too.
    mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
#endif
}

}  // namespace

int Gl::DeviceGeneration() { return context.GlContext ? context.LastGeneration : 0; }

void GraphicsDevice::SetWindowAttributes(bool isHidden) {
    context.IsHidden = isHidden;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
}

bool GraphicsDevice::Open(SDL_Window* window) {
    Close();
    context.GlContext = SDL_GL_CreateContext(window);
    if (!context.GlContext) {
        Log::Warning(std::string("The window has no graphics device: ") + SDL_GetError());
        return false;
    }
    context.Window = window;
    ++context.LastGeneration;  // marks all OpenGL objects of the previous device as lost; see Gl::DeviceGeneration()
    RaiseMemoryLimits();

    // A hidden window needs no vertical synchronisation, and is drawn when code reads the pixels.
    if (!context.IsHidden) SDL_GL_SetSwapInterval(1);
    Graphics::SetDrawingMode(context.IsHidden ? DrawingMode::OnDemand : DrawingMode::Always);
    return true;
}

void GraphicsDevice::Present() {
    if (context.GlContext && !context.IsHidden) SDL_GL_SwapWindow(context.Window);
}

void GraphicsDevice::Close() {
    if (!context.GlContext) return;
    Gl::FreeDrawingObjects();
    Gl::FreeBackdrop();
    Gl::FreeScreenAntiAliasing();
    Gl::FreeTextures();
    SDL_GL_DeleteContext(context.GlContext);
    context.GlContext = nullptr;
    context.Window = nullptr;
}

bool GraphicsDevice::IsOpen() { return context.GlContext != nullptr; }

static std::string ReadText(GLenum name) { return reinterpret_cast<const char*>(glGetString(name)); }
static int ReadInteger(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

GraphicsDevice::Info GraphicsDevice::ReadInfo() {
    if (!context.GlContext) return {};
    Info info;
    info.Name = ReadText(GL_RENDERER);
    info.Vendor = ReadText(GL_VENDOR);
    info.Version = ReadText(GL_VERSION);
    info.Major = ReadInteger(GL_MAJOR_VERSION);
    info.Minor = ReadInteger(GL_MINOR_VERSION);
    info.MaxTextureSize = ReadInteger(GL_MAX_TEXTURE_SIZE);
    info.MaxDrawBuffers = ReadInteger(GL_MAX_DRAW_BUFFERS);
    return info;
}

}  // namespace Engine
