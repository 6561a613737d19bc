#include <algorithm>

#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct PictureBehind {
    GLuint ScreenCopy = 0;
    GLuint TargetCopy = 0, TargetFramebuffer = 0;  // copying to this framebuffer resolves the samples of a multisampled target
    GLint Width = 0, Height = 0;                   // of TargetCopy
};
PictureBehind behind;

void BindCopy(GLuint& texture) {
    const bool isNew = texture == 0;
    if (isNew) glGenTextures(1, &texture);
    Gl::BindTexture(Gl::BackdropUnit, texture);
    glActiveTexture(GL_TEXTURE0 + Gl::BackdropUnit);
    if (!isNew) return;
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
}

void CopyTarget(GLuint target, GLint width, GLint height) {
    BindCopy(behind.TargetCopy);
    if (!behind.TargetFramebuffer) glGenFramebuffers(1, &behind.TargetFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, behind.TargetFramebuffer);
    if (width > behind.Width || height > behind.Height) {
        behind.Width = std::max(width, behind.Width);
        behind.Height = std::max(height, behind.Height);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, behind.Width, behind.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, behind.TargetCopy, 0);
    }
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
}

}  // namespace

void Gl::CopyBackdrop() {
    GLint framebuffer = 0, viewport[4] = {};
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    glGetIntegerv(GL_VIEWPORT, viewport);
    const GLint width = viewport[0] + viewport[2], height = viewport[1] + viewport[3];
    if (framebuffer != 0) return CopyTarget(static_cast<GLuint>(framebuffer), width, height);
    BindCopy(behind.ScreenCopy);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, 0, 0, width, height, 0);  // without alpha, because a window may have none
}

void Gl::FreeBackdrop() { behind = {}; }

}  // namespace Engine
