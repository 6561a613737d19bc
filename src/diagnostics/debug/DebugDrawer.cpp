#include "diagnostics/debug/DebugDrawer.h"

#include "engine/render/Graphics.h"

namespace Kelmar::Utils::DebugDrawing {

namespace {

class DebugDrawerRuntime final : public DebugDrawer {
public:
    Engine::Color Color() const override { return _color; }
    void SetColor(Engine::Color color) override { _color = color; }
    void DrawLine(Engine::Vec3 from, Engine::Vec3 to) override { Engine::Graphics::DrawDebugLine(from, to, _color); }

private:
    Engine::Color _color;
};

}  // namespace

DebugDrawer& DebugDrawer::Runtime() {
    static DebugDrawerRuntime drawer;
    return drawer;
}

}  // namespace Kelmar::Utils::DebugDrawing
