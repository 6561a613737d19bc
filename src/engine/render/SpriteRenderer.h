#pragma once
#include "engine/render/Renderer.h"

namespace Engine {

// Draws a sprite in the xy plane of its object, visible from both sides. Sprites without a material are drawn together in one call.
class SpriteRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SpriteRenderer>& type);

    Ref<Engine::Sprite> Sprite() const { return _Sprite; }
    void SetSprite(Ref<Engine::Sprite> sprite);  // if null, nothing is drawn
    Engine::Color Color() const { return _Color; }
    void SetColor(Engine::Color color) { _Color = color; }
    Bounds LocalBounds() const;
    Bounds WorldBounds() const override;
    void Collect(const Camera& camera, DrawList& list) override;

private:
    Held<Engine::Sprite> _Sprite;
    Engine::Color _Color{1, 1, 1, 1};
    float _Pull = 0;         // units by which it is drawn nearer to the camera, so that it does not sink into a wall
    bool _isHidden = false;  // null was given to SetSprite(), so there is no placeholder
};

}  // namespace Engine
