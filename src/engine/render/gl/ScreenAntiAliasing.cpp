#include "engine/core/ProcessState.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct SoftFramebuffer {
    GLuint Framebuffer = 0, Color = 0, Depth = 0;
    GLsizei Width = 0, Height = 0;
};
SoftFramebuffer soft;

void CreateFramebuffer(GLsizei width, GLsizei height) {
    Gl::FreeScreenAntiAliasing();
    soft.Width = width;
    soft.Height = height;
    glGenFramebuffers(1, &soft.Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, soft.Framebuffer);
    glGenTextures(1, &soft.Color);
    Gl::BindTexture(Gl::AntiAliasingUnit, soft.Color);
    glActiveTexture(GL_TEXTURE0 + Gl::AntiAliasingUnit);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, soft.Color, 0);
    glGenRenderbuffers(1, &soft.Depth);
    glBindRenderbuffer(GL_RENDERBUFFER, soft.Depth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, soft.Depth);
}

}  // namespace

void Gl::BeginScreenAntiAliasing(GLsizei width, GLsizei height) {
    if (!soft.Framebuffer || soft.Width != width || soft.Height != height) CreateFramebuffer(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, soft.Framebuffer);
}

void Gl::FinishScreenAntiAliasing() {
    const GLenum depth = GL_DEPTH_ATTACHMENT;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &depth);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    BindTexture(AntiAliasingUnit, soft.Color);
    static constinit ProcessState<Held<Material>> material;
    if (!*material) *material = Material::Make(Shader::Find("Screen/Soften"));
    FillWithMaterial(**material);
}

void Gl::FreeScreenAntiAliasing() {
    if (!soft.Framebuffer) return;
    glDeleteFramebuffers(1, &soft.Framebuffer);
    glDeleteRenderbuffers(1, &soft.Depth);
    DeleteTexture(soft.Color);
    soft = {};
}

}  // namespace Engine
