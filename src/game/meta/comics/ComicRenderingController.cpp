#include "game/meta/comics/ComicRenderingController.h"

#include "engine/render/Camera.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/SceneExtensions.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicPageController.h"

using namespace Engine;
using Orvik::Core::ExtensionMethods::TransformExtensions;

namespace Kelmar::Comics {

void ComicRenderingController::Describe(TypeBuilder<ComicRenderingController>& type) {
    type.Base<Component>().Field<&ComicRenderingController::_PageRoot>("_PageRoot").Field<&ComicRenderingController::_Camera>("_Camera");
}
void ComicRenderingController::Initialize(const ComicDefinition& comicDefinition, int width, int height) {
    constexpr int DepthBits = 32;
    TransformExtensions::DestroyChildren(*_PageRoot);
    if (width < 1 || height < 1) return;
    _comicPageController = Instantiate(comicDefinition.PageTemplate(), _PageRoot);
    _renderTexture = RenderTexture::Make(width, height, DepthBits);
    _Camera->SetTarget(_renderTexture);
}
void ComicRenderingController::Terminate() {
    TransformExtensions::DestroyChildren(*_PageRoot);
    _Camera->SetTarget({});
    if (!_renderTexture) return;
    _renderTexture->DiscardContents();
    _renderTexture->FreeDeviceMemory();
    _renderTexture = {};
}
void ComicRenderingController::OnFrame() {
    if (_renderTexture) _Camera->Render();
}

}  // namespace Kelmar::Comics
