#pragma once
#include <string>

#include "engine/scene/Component.h"

// What a gallery scene says about itself. Stands on one of its objects.
class Picture : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Picture>& type);

    std::string _Shows;     // what should be seen
    float _Seconds = 0.1f;  // how long the scene runs before the picture is taken
    int _Width = 720, _Height = 1280;
    bool _Shadows = false;  // as the player switches them on
    bool _Casts = false;    // as "kelmar --casts" shows them
};
