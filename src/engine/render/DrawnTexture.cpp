#include "engine/render/DrawnTexture.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

void DrawnTexture::Describe(TypeBuilder<DrawnTexture>& type) {
    type.Base<PixelTexture>()
        .Field<&DrawnTexture::_Size>("_Size")
        .Field<&DrawnTexture::_Shapes>("_Shapes")
        .AfterFieldsLoaded<&DrawnTexture::Draw>();
}

void DrawnTexture::Draw() {
    const int width = std::max(static_cast<int>(_Size.x), 1), height = std::max(static_cast<int>(_Size.y), 1);
    const Bitmap bitmap = DrawShapes(width, height, _Shapes);
    Resize(bitmap.Width, bitmap.Height, TextureFormat::Rgba32);
    std::copy(bitmap.Pixels.begin(), bitmap.Pixels.end(), PixelData().begin());
    Apply();
}

}  // namespace Engine
