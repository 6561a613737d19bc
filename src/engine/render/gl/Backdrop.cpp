#include <algorithm>

#include "engine/render/gl/Gl.h"

namespace Engine {

namespace {

struct BackdropCopies {
    GLuint ScreenCopy = 0;  // texture that contains a copy of the screen

    // Texture that contains a copy of any other framebuffer. glBlitFramebuffer() copies to DestinationFramebuffer, which consists of this
    // texture. This also works if the source has multisampling.
    GLuint FramebufferCopy = 0, DestinationFramebuffer = 0;
    GLint FramebufferCopyWidth = 0, FramebufferCopyHeight = 0;
};
BackdropCopies backdropCopies;

// Binds the texture to the texture unit from which shaders read "Backdrop". Creates the texture if there is none yet.
void BindBackdropTexture(GLuint& texture) {
    const bool isNew = texture == 0;
    if (isNew) glGenTextures(1, &texture);
    Gl::BindAndActivateTexture(Gl::BackdropUnit, texture);
    if (!isNew) return;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

void CopyScreenToTexture(GLint width, GLint height) {
    BindBackdropTexture(backdropCopies.ScreenCopy);
    glCopyTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, 0, 0, width, height, 0);  // not GL_RGBA, which fails if the window has no alpha
}

// Enlarges the bound texture FramebufferCopy if it is smaller than the framebuffer that will be copied.
void EnsureFramebufferCopySize(GLint width, GLint height) {
    GLint &copyWidth = backdropCopies.FramebufferCopyWidth, &copyHeight = backdropCopies.FramebufferCopyHeight;
    const bool isLargeEnough = width <= copyWidth && height <= copyHeight;
    if (isLargeEnough) return;

    copyWidth = std::max(width, copyWidth);
    copyHeight = std::max(height, copyHeight);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, copyWidth, copyHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, backdropCopies.FramebufferCopy, 0);
}

// The source is the framebuffer that is bound. It is still bound afterwards.
void CopyFramebufferToTexture(GLuint sourceFramebuffer, GLint width, GLint height) {
    // Bind the destination for drawing. The source stays bound for reading.
    BindBackdropTexture(backdropCopies.FramebufferCopy);
    if (!backdropCopies.DestinationFramebuffer) glGenFramebuffers(1, &backdropCopies.DestinationFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, backdropCopies.DestinationFramebuffer);
    EnsureFramebufferCopySize(width, height);

    // Turn off the scissor test. Otherwise, glBlitFramebuffer() would leave out the pixels outside of the scissor rectangle.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);

    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, sourceFramebuffer);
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
        CopyScreenToTexture(width, height);
    } else {
        CopyFramebufferToTexture(static_cast<GLuint>(framebuffer), width, height);
    }
}

void Gl::FreeBackdrop() { backdropCopies = {}; }

}  // namespace Engine
