#pragma once

namespace Engine {

// What moves on by itself once a frame, just before the cameras draw: trails and particles, from OnEnable to OnDisable.
class FrameEffect {
public:
    virtual void Advance(float delta, float realDelta) = 0;

protected:
    ~FrameEffect() = default;
};
void AddFrameEffect(FrameEffect& effect);
void RemoveFrameEffect(FrameEffect& effect);
void AdvanceFrameEffects(float delta, float realDelta);  // the loop, before Graphics::DrawFrame

}  // namespace Engine
