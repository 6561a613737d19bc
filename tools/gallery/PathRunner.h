#pragma once
#include <memory>

#include "engine/scene/Component.h"

namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Level {
class LevelSequencePlayback;
class Waypoint;
}  // namespace Kelmar::Level

// Moves a hero along the waypoints of his path.
class PathRunner : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PathRunner>& type);
    PathRunner();
    ~PathRunner() override;

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    Engine::Ref<Kelmar::Characters::Hero::HeroCharacterController> _Hero;
    Engine::Ref<Kelmar::Level::Waypoint> _Start;
    std::unique_ptr<Kelmar::Level::LevelSequencePlayback> _playback;
};
