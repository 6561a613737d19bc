#include "engine/render/DrawnTexture.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {

void DrawnTexture::Describe(TypeBuilder<DrawnTexture>& type) {
    type.Base<PixelTexture>()
        .Field<&DrawnTexture::_Size>("_Size")
        .Field<&DrawnTexture::_Shapes>("_Shapes")
        .AfterFill<&DrawnTexture::Draw>();
}

void DrawnTexture::Draw() {
    const Vec2 size = glm::max(glm::floor(_Size), Vec2(1));
    const Bitmap picture = DrawShapes(static_cast<int>(size.x), static_cast<int>(size.y), _Shapes);
    Resize(picture.Width, picture.Height, TextureFormat::Rgba32);
    std::copy(picture.Pixels.begin(), picture.Pixels.end(), PixelData().begin());
    Apply();
}

}  // namespace Engine
