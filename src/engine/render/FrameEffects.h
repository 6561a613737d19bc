#pragma once

namespace Engine {

// Base class of trails and particle systems. From AddFrameEffect() until RemoveFrameEffect(), Advance() is called once in each frame.
class FrameEffect {
public:
    virtual void Advance(float scaledDelta, float unscaledDelta) = 0;

protected:
    ~FrameEffect() = default;
};
void AddFrameEffect(FrameEffect& effect);
void RemoveFrameEffect(FrameEffect& effect);
void AdvanceFrameEffects(float scaledDelta, float unscaledDelta);  // called by the loop before Graphics::DrawFrame()

}  // namespace Engine
