#pragma once

namespace Engine {

// Trails and particles, which move on once a frame, just before the cameras draw. Add them in OnEnable and remove them in OnDisable.
class FrameEffect {
public:
    virtual void Advance(float delta, float realDelta) = 0;

protected:
    ~FrameEffect() = default;
};
void AddFrameEffect(FrameEffect& effect);
void RemoveFrameEffect(FrameEffect& effect);
void AdvanceFrameEffects(float delta, float realDelta);  // called by the loop, before Graphics::DrawFrame

}  // namespace Engine
