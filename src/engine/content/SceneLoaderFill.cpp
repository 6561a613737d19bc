#include "engine/scene/SceneLoader.h"

#include "engine/content/Assets.h"
#include "engine/content/ContentReader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {

void SceneLoader::Fill(Scene& scene) {
    ContentReader reader(scene.Path() + ".json", Assets::ReadText(scene.Path()));
    std::vector<SceneObject*> roots;
    if (reader.IsUsable()) reader.ReadScene(roots);
    for (SceneObject* root : roots) SceneInternals::MoveToScene(*root, &scene);
    Assets::ReportErrors(reader);
}

}  // namespace Engine
