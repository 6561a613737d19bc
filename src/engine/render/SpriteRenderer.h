#pragma once
#include "engine/render/Renderer.h"

namespace Engine {

// Draws a sprite in its object's own plane; seen from both sides. Without a material it is joined with its like into one draw.
class SpriteRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SpriteRenderer>& type);

    Ref<Engine::Sprite> Sprite() const { return _Sprite; }
    void SetSprite(Ref<Engine::Sprite> sprite);  // none: nothing is drawn
    Engine::Color Color() const { return _Color; }
    void SetColor(Engine::Color color) { _Color = color; }
    Bounds LocalBounds() const;
    Bounds WorldBounds() const override;
    void Collect(const Camera& camera, DrawList& into) override;

private:
    Held<Engine::Sprite> _Sprite;
    Engine::Color _Color{1, 1, 1, 1};
    float _Pull = 0;         // drawn as if so much nearer, so that it does not sink into a wall
    bool _isHidden = false;  // taken away on purpose
};

}  // namespace Engine
