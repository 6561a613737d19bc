#pragma once
#include <string>

#include "engine/scene/Component.h"

// Describes a gallery scene and how to take its picture. Can be on any object of the scene.
class Picture : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Picture>& type);

    std::string _description;  // what should be seen
    float _Seconds = 0.1f;     // how long the scene runs before the picture is taken
    int _Width = 720, _Height = 1280;
    bool _Shadows = false;              // turns on shadows, like the setting of the player
    bool _showsPhysicsQueries = false;  // draws physics queries, like "kelmar --casts"
};
