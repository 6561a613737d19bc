#pragma once
#include <vector>

#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"

namespace Engine {

// A texture that content files describe as a list of shapes, like a sprite. It is meant for shaders that read a second texture.
class DrawnTexture : public PixelTexture {
public:
    static void Describe(TypeBuilder<DrawnTexture>& type);

private:
    void Draw();

    Vec2 _Size{64};
    std::vector<SpriteShape> _Shapes;
};

}  // namespace Engine
