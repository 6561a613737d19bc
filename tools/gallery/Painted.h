#pragma once
#include <string>

#include "engine/scene/Component.h"

// Sets a shader property of the renderer on the same object.
class Painted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Painted>& type);

protected:
    void OnStart() override;

private:
    std::string _Property;
    float _Value = 0;
};
