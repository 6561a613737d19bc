#pragma once
#include "engine/render/Renderer.h"

namespace Engine {

// Draws a sprite, which is visible from both sides. It lies in the xy plane of its object. Without a material, it can also turn with the
// camera; see _FacesCamera.
class SpriteRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SpriteRenderer>& type);

    Ref<Engine::Sprite> Sprite() const { return _Sprite; }
    void SetSprite(Ref<Engine::Sprite> sprite);  // null: nothing is drawn
    Engine::Color Color() const { return _Color; }
    void SetColor(Engine::Color color) { _Color = color; }
    Bounds LocalBounds() const;
    Bounds WorldBounds() const override;
    void AddToDrawList(const Camera& camera, DrawList& list) override;

private:
    StrongRef<Engine::Sprite> _Sprite;
    Engine::Color _Color{1, 1, 1, 1};
    // Moves a sprite without a material towards the camera by this distance, so that walls do not cut through the sprite.
    float _DepthOffset = 0;
    bool _FacesCamera = false;  // whether a sprite without a material turns with the camera, like a speech bubble
    bool _recedes = false;      // whether RenderSettings::FocusFog darkens the sprite
    bool _isHidden = false;     // whether SetSprite() was last called with null; otherwise, a missing sprite is replaced by a placeholder
};

}  // namespace Engine
