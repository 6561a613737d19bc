#include "engine/RegisterEngine.h"
#include "engine/content/AuthoredEvent.h"
#include "engine/content/Content.h"
#include "engine/content/DataAsset.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"

namespace Engine {

void RegisterSceneTypes() {
    RegisterType<Component>();
    RegisterType<Transform>();
    RegisterType<RectTransform>();
    RegisterType<SceneObject>();
    RegisterType<Scene>();
    RegisterType<DataAsset>();
    Content::AddCheck(&CheckCalls);
}

}  // namespace Engine
