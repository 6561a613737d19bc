#pragma once
#include <vector>

#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {

// A texture that a content file describes as a list of shapes.
class DrawnTexture : public PixelTexture {
public:
    static void Describe(TypeBuilder<DrawnTexture>& type);

private:
    void Draw();

    Vec2 _Size{64};
    std::vector<SpriteShape> _Shapes;
};

}  // namespace Engine
