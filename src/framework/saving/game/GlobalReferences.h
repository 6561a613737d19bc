#pragma once
#include "engine/content/DataAsset.h"

namespace Engine {
class SceneObject;
}
namespace Orvik::DataStructures::Variables {
class FloatVariable;
}

namespace Kelmar::Data {

class GlobalReferences : public Engine::DataAsset {  // references to assets; this asset is registered in GlobalData
public:
    static void Describe(Engine::TypeBuilder<GlobalReferences>& type);
    Engine::Ref<Engine::SceneObject> HeroTemplate() const { return _HeroTemplate; }
    Engine::Ref<Engine::SceneObject> WaypointPreviewTemplate() const { return _WaypointPreviewTemplate; }
    Engine::Ref<Engine::SceneObject> TutorialPauseEventDisplayTemplate() const { return _TutorialPauseEventDisplayTemplate; }
    Engine::Ref<Orvik::DataStructures::Variables::FloatVariable> TimeScaleInBulletTime() const { return _TimeScaleInBulletTime; }

private:
    Engine::Ref<Engine::SceneObject> _HeroTemplate, _WaypointPreviewTemplate, _TutorialPauseEventDisplayTemplate;
    Engine::Ref<Orvik::DataStructures::Variables::FloatVariable> _TimeScaleInBulletTime;
};

}  // namespace Kelmar::Data
