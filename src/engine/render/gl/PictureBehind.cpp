#include <algorithm>

#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct PictureBehind {
    GLuint OfScreen = 0;
    GLuint OfTarget = 0, Frame = 0;  // a camera's samples are joined in it
    GLint Width = 0, Height = 0;
};
PictureBehind behind;

void BindPlain(GLuint& texture) {
    const bool isNew = texture == 0;
    if (isNew) glGenTextures(1, &texture);
    Gl::BindTexture(Gl::BehindUnit, texture);
    glActiveTexture(GL_TEXTURE0 + Gl::BehindUnit);
    if (!isNew) return;
    for (const GLenum which : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, which, GL_NEAREST);
}

void CopyTarget(GLuint from, GLint width, GLint height) {
    BindPlain(behind.OfTarget);
    if (!behind.Frame) glGenFramebuffers(1, &behind.Frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, behind.Frame);
    if (width > behind.Width || height > behind.Height) {
        behind.Width = std::max(width, behind.Width);
        behind.Height = std::max(height, behind.Height);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, behind.Width, behind.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, behind.OfTarget, 0);
    }
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, from);
}

}  // namespace

void Gl::CopyPictureBehind() {
    GLint frame = 0, view[4] = {};
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
    glGetIntegerv(GL_VIEWPORT, view);
    const GLint width = view[0] + view[2], height = view[1] + view[3];
    if (frame != 0) return CopyTarget(static_cast<GLuint>(frame), width, height);
    BindPlain(behind.OfScreen);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, 0, 0, width, height, 0);  // a window may have no alpha
}

void Gl::ForgetPictureBehind() { behind = {}; }

}  // namespace Engine
