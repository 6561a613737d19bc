#pragma once
#include <string>

#include "engine/scene/Component.h"

// Writes one number of its renderer's shader: a hit flash, a reload sweep, an afterimage's age.
class Painted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Painted>& type);

protected:
    void OnStart() override;

private:
    std::string _Property;
    float _Value = 0;
};
