#include "engine/render/Light.h"

#include <algorithm>

#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

static std::vector<Light*>& EnabledLights() {
    static constinit Resettable<std::vector<Light*>> lights;
    return *lights;
}

void Light::Describe(TypeBuilder<Light>& type) {
    type.Base<Component>()
        .Field<&Light::_Color>("_Color")
        .Field<&Light::_Intensity>("_Intensity")
        .Field<&Light::_ShadowStrength>("_ShadowStrength");
}

void Light::OnEnable() { EnabledLights().push_back(this); }
void Light::OnDisable() { std::erase(EnabledLights(), this); }

RenderSettings& CurrentRenderSettings() {
    static constinit Resettable<RenderSettings> settings;
    return *settings;
}

LightValues LightFor(const Camera& camera) {
    for (const Light* light : EnabledLights()) {
        if (!camera.CanRender(light->GetSceneObject())) continue;
        const Vec4 color = Vec4(light->Color()) * light->Intensity();
        return {-light->GetTransform().Forward(), color, light->ShadowStrength()};
    }
    const Vec3 upperLeftBehindViewer(-0.42f, 0.72f, -0.58f);
    return {glm::normalize(upperLeftBehindViewer), Color(1, 1, 1), 1};
}

}  // namespace Engine
