#pragma once
#include <string>

#include "engine/scene/Component.h"

// Sets one shader property of its renderer, for example the strength of a hit flash or the age of an afterimage.
class Painted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Painted>& type);

protected:
    void OnStart() override;

private:
    std::string _Property;
    float _Value = 0;
};
