#include "engine/scene/SceneBook.h"

#include "engine/content/Assets.h"
#include "engine/content/ContentReader.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Stage.h"

namespace Engine {

void SceneBook::Fill(Scene& scene) {
    ContentReader reader(scene.Path() + ".json", Assets::ReadText(scene.Path()));
    std::vector<SceneObject*> roots;
    if (reader.IsUsable()) reader.ReadScene(roots);
    for (SceneObject* root : roots) Stage::PutInto(*root, &scene);
    Assets::ReportErrors(reader);
}

}  // namespace Engine
