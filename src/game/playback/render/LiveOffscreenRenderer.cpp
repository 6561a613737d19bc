#include "game/playback/render/LiveOffscreenRenderer.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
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
        .Field<&LiveOffscreenRenderer::_framesPerPicture>("framesPerPicture");
}
void LiveOffscreenRenderer::OnWake() {
    AViewBehaviour::OnWake();
    static constinit ProcessState<int> turns;
    _turn = (*turns)++;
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
    if (!_renderTexture || !renderCamera || !outputImage) return;  // a kept window's object stays active
    const Vec2 size = outputImage->Rectangle().Size();
    if (static_cast<int>(size.x) != _renderTexture->Width() || static_cast<int>(size.y) != _renderTexture->Height()) Initialize();
    const bool isThere = _hasPicture && !_renderTexture->IsBlank();  // a new graphics device has none
    if (isThere && (Time::FrameNumber() + _turn) % std::max(_framesPerPicture, 1) != 0) return;
    renderCamera->Render();
    _hasPicture = true;
}

void LiveOffscreenRenderer::Initialize() {
    constexpr int DepthBits = 32;
    const Vec2 size = outputImage->Rectangle().Size();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    if (width < 1 || height < 1) return;
    _renderTexture = RenderTexture::Make(width, height, DepthBits);
    renderCamera->SetTarget(_renderTexture);
    outputImage->SetTexture(_renderTexture);
    _hasPicture = false;
}
void LiveOffscreenRenderer::Terminate() {
    if (outputImage) outputImage->SetTexture({});
    if (!_renderTexture) return;
    _renderTexture->DiscardContents();
    _renderTexture->Release();
    _renderTexture = {};
}

}  // namespace Kelmar
