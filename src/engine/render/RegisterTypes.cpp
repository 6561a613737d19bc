#include "engine/RegisterEngine.h"
#include "engine/content/ContentUse.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "engine/render/DebugLines.h"
#include "engine/render/DrawnTexture.h"
#include "engine/render/FrameEffects.h"
#include "engine/render/Graphics.h"
#include "engine/render/Light.h"
#include "engine/render/Material.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/MeshShape.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Ribbon.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"
#include "engine/scene/Loop.h"

namespace Engine {

void RegisterRenderTypes() {
    RegisterType<Texture>();
    RegisterType<PixelTexture>();
    RegisterType<DrawnTexture>();
    RegisterType<RenderTexture>();
    RegisterType<Sprite>();
    RegisterType<Shader>();
    RegisterType<Material>();
    RegisterType<Mesh>();

    RegisterType<MeshHolder>();
    RegisterType<Renderer>();
    RegisterType<MeshRenderer>();
    RegisterType<SkinnedRenderer>();
    RegisterType<SpriteRenderer>();
    RegisterType<LineRenderer>();
    RegisterType<TrailRenderer>();
    RegisterType<ParticleSystem>();

    RegisterType<Camera>();
    RegisterType<CameraRig>();
    RegisterType<VirtualCamera>();
    RegisterType<TargetGroup>();
    RegisterType<CameraNoise>();
    RegisterType<Light>();

    Content::AllowUnloadingOfType(TypeOf<Sprite>());
    Loop::AddToPhase(Phase::CameraRig, [](float, float unscaledDeltaTime) { CameraRig::UpdateAll(unscaledDeltaTime); });
    Loop::AddToPhase(Phase::Draw, AdvanceFrameEffects);
    Loop::AddToPhase(Phase::Physics, [](float, float) { DebugLines::RemoveExpired(); });
    Loop::AddToPhase(Phase::Draw, Graphics::DrawFrame);
    Loop::AddToPhase(Phase::Release, Graphics::EndFrame);
}

}  // namespace Engine
