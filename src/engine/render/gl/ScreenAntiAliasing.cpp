#include "engine/core/Resettable.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

// After BeginScreenAntiAliasing(), the camera draws to this framebuffer instead of the screen, so that a shader can smooth the edges
// afterwards.
struct ScreenFramebuffer {
    GLuint Id = 0, ColorTexture = 0, DepthBuffer = 0;
    GLsizei Width = 0, Height = 0;
};
ScreenFramebuffer screenFramebuffer;

GLuint CreateColorTexture(GLsizei width, GLsizei height) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    Gl::BindAndActivateTexture(Gl::AntiAliasingUnit, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

void CreateFramebuffer(GLsizei width, GLsizei height) {
    Gl::FreeScreenAntiAliasing();  // deletes the framebuffer of the previous size
    screenFramebuffer.Width = width;
    screenFramebuffer.Height = height;
    glGenFramebuffers(1, &screenFramebuffer.Id);
    glBindFramebuffer(GL_FRAMEBUFFER, screenFramebuffer.Id);

    // A shader reads the colours to smooth the edges, so the colours are stored in a texture.
    screenFramebuffer.ColorTexture = CreateColorTexture(width, height);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, screenFramebuffer.ColorTexture, 0);

    // No shader reads the depth, so a renderbuffer is enough.
    glGenRenderbuffers(1, &screenFramebuffer.DepthBuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, screenFramebuffer.DepthBuffer);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, screenFramebuffer.DepthBuffer);
}

}  // namespace

void Gl::BeginScreenAntiAliasing(GLsizei width, GLsizei height) {
    const bool hasSameSize = screenFramebuffer.Width == width && screenFramebuffer.Height == height;
    if (!screenFramebuffer.Id || !hasSameSize) CreateFramebuffer(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, screenFramebuffer.Id);
}

void Gl::FinishScreenAntiAliasing() {
    const GLenum depth = GL_DEPTH_STENCIL_ATTACHMENT;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &depth);  // the depth is not needed any more

    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    BindTexture(AntiAliasingUnit, screenFramebuffer.ColorTexture);
    static constinit Resettable<StrongRef<Material>> material;
    if (!*material) *material = Material::Make(Shader::Find("Screen/Soften"));
    FillWithMaterial(**material);
}

void Gl::FreeScreenAntiAliasing() {
    if (!screenFramebuffer.Id) return;
    glDeleteFramebuffers(1, &screenFramebuffer.Id);
    glDeleteRenderbuffers(1, &screenFramebuffer.DepthBuffer);
    DeleteTexture(screenFramebuffer.ColorTexture);
    screenFramebuffer = {};
}

}  // namespace Engine
