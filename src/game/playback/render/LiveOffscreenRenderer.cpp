#include "game/playback/render/LiveOffscreenRenderer.h"

#include <algorithm>

#include "engine/core/Resettable.h"
#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"

using namespace Engine;

namespace Kelmar {

void LiveOffscreenRenderer::Describe(TypeBuilder<LiveOffscreenRenderer>& type) {
    type.Base<AViewBehaviour>()
        .Field<&LiveOffscreenRenderer::outputImage>("outputImage")
        .Field<&LiveOffscreenRenderer::renderCamera>("renderCamera")
        .Field<&LiveOffscreenRenderer::_renderInterval>("framesPerPicture");
}
void LiveOffscreenRenderer::OnWake() {
    AViewBehaviour::OnWake();
    static constinit Resettable<int> nextFrameOffset;
    _frameOffset = (*nextFrameOffset)++;
}
void LiveOffscreenRenderer::OnShow() {
    AViewBehaviour::OnShow();
    Initialize();
}
void LiveOffscreenRenderer::OnHide() {
    Terminate();
    AViewBehaviour::OnHide();
}
void LiveOffscreenRenderer::OnFrame() {
    if (!_renderTexture || !renderCamera || !outputImage) return;
    const Vec2 size = outputImage->Rectangle().Size();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    const bool hasSizeChanged = width != _renderTexture->Width() || height != _renderTexture->Height();
    if (hasSizeChanged) Initialize();  // creates a new texture

    // Render immediately if the texture is still blank, and after Refresh().
    const bool hasContent = _hasRendered && !_renderTexture->IsBlank();
    const bool isRenderingDue = (Time::FrameNumber() + _frameOffset) % std::max(_renderInterval, 1) == 0;
    const bool needsRendering = !hasContent || isRenderingDue;
    if (!needsRendering) return;
    renderCamera->Render();
    _hasRendered = true;
}

void LiveOffscreenRenderer::Initialize() {
    constexpr int DepthBits = 32;
    const Vec2 size = outputImage->Rectangle().Size();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    if (width < 1 || height < 1) return;
    _renderTexture = RenderTexture::Make(width, height, DepthBits);
    renderCamera->SetTarget(_renderTexture);
    outputImage->SetTexture(_renderTexture);
    _hasRendered = false;
}
void LiveOffscreenRenderer::Terminate() {
    if (outputImage) outputImage->SetTexture({});
    if (!_renderTexture) return;
    _renderTexture->DiscardContents();
    _renderTexture->FreeDeviceMemory();
    _renderTexture = {};
}

}  // namespace Kelmar
