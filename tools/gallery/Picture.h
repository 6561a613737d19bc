#pragma once
#include <string>

#include "engine/scene/Component.h"

// Defines how the gallery takes the picture of a scene. Add this component to any object of the scene.
class Picture : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Picture>& type);

    std::string _description;  // what the picture should show; the gallery prints this text
    float _Seconds = 0.1f;     // how long the scene runs before the picture is taken
    int _Width = 1080, _Height = 1920;
    bool _Shadows = false;
    // whether physics queries are drawn, as with the game's argument --casts
    bool _showsPhysicsQueries = false;
};
