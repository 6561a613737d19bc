#pragma once
#include "engine/render/Renderer.h"

namespace Engine {

class SpriteRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<SpriteRenderer>& type);

    Ref<Engine::Sprite> Sprite() const;
    void SetSprite(Ref<Engine::Sprite> sprite);
    Engine::Color Color() const;
    void SetColor(Engine::Color color);
    Bounds LocalBounds() const;
    Bounds WorldBounds() const override;
    void Collect(const Camera& camera, DrawList& into) override;
};

}  // namespace Engine
