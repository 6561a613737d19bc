#include <algorithm>

#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct BackdropCopies {
    GLuint ScreenTexture = 0;  // copy of the screen

    // Copy of any other framebuffer, made by glBlitFramebuffer(), which also works with multisampling.
    GLuint TargetTexture = 0, TargetFramebuffer = 0;
    GLint TargetWidth = 0, TargetHeight = 0;
};
BackdropCopies backdropCopies;

// Binds the texture to the texture unit from which shaders read "Backdrop". Creates the texture if there is none yet.
void BindBackdrop(GLuint& texture) {
    const bool isNew = texture == 0;
    if (isNew) glGenTextures(1, &texture);
    Gl::BindAndActivateTexture(Gl::BackdropUnit, texture);
    if (!isNew) return;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

void CopyScreen(GLint width, GLint height) {
    BindBackdrop(backdropCopies.ScreenTexture);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, 0, 0, width, height, 0);  // not GL_RGBA, which fails if the window has no alpha
}

// The texture grows with the largest framebuffer that is copied.
void GrowTargetTexture(GLint width, GLint height) {
    const bool isTooSmall = width > backdropCopies.TargetWidth || height > backdropCopies.TargetHeight;
    if (isTooSmall) {
        backdropCopies.TargetWidth = std::max(width, backdropCopies.TargetWidth);
        backdropCopies.TargetHeight = std::max(height, backdropCopies.TargetHeight);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, backdropCopies.TargetWidth, backdropCopies.TargetHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     nullptr);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, backdropCopies.TargetTexture, 0);
    }
}

void CopyTarget(GLuint boundFramebuffer, GLint width, GLint height) {
    BindBackdrop(backdropCopies.TargetTexture);
    if (!backdropCopies.TargetFramebuffer) glGenFramebuffers(1, &backdropCopies.TargetFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, backdropCopies.TargetFramebuffer);

    GrowTargetTexture(width, height);

    // Turn off the scissor test. Otherwise, glBlitFramebuffer() would leave out the pixels outside of the scissor rectangle.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, boundFramebuffer);
}

}  // namespace

void Gl::CopyBackdrop() {
    GLint framebuffer = 0, viewport[4] = {};
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    glGetIntegerv(GL_VIEWPORT, viewport);

    // Copy the area from (0, 0) to the upper right corner of the viewport. Each pixel then has the same position in the copy as in the
    // framebuffer.
    const GLint width = viewport[0] + viewport[2], height = viewport[1] + viewport[3];
    const bool isScreen = framebuffer == 0;
    if (isScreen) {
        CopyScreen(width, height);
    } else {
        CopyTarget(static_cast<GLuint>(framebuffer), width, height);
    }
}

void Gl::FreeBackdrop() { backdropCopies = {}; }

}  // namespace Engine
