#include "engine/scene/SceneLoader.h"

#include "engine/content/Assets.h"
#include "engine/content/ContentReader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {

void SceneLoader::ReadObjects(Scene& scene) {
    ContentReader reader(scene.Path() + ".json", Assets::ReadText(scene.Path()));
    if (reader.HasRootObject())
        for (SceneObject* root : reader.ReadScene()) SceneInternals::MoveToScene(*root, &scene);
    Assets::ReportErrors(reader);
}

}  // namespace Engine
