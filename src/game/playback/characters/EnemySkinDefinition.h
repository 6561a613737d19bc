#pragma once
#include <array>
#include <string>

#include "engine/content/DataAsset.h"
#include "engine/core/EnumName.h"

namespace Engine {
class Material;
class Mesh;
}  // namespace Engine

namespace Kelmar {

class EnemySkinDefinition : public Engine::DataAsset {  // the look of an ordinary enemy
public:
    enum class Weapons : int { rifle = 0, revolver = 1, crossbow = 2, laser = 3 };

    static void Describe(Engine::TypeBuilder<EnemySkinDefinition>& type);
    Engine::Ref<Engine::Mesh> BodyMesh() const { return _BodyMesh; }
    Engine::Ref<Engine::Mesh> HeadMesh() const { return _HeadMesh; }
    Engine::Ref<Engine::Material> Material() const { return _Material; }
    Weapons Weapon() const { return _Weapon; }                            // which weapon the enemy has; this also decides how he holds it
    Engine::Ref<Engine::Mesh> WeaponMesh() const { return _WeaponMesh; }  // null: the usual weapon of this kind
    const std::string& Stance() const { return _Stance; }  // animator state of an enemy who stands freely; empty: the first state

private:
    Engine::Ref<Engine::Mesh> _BodyMesh, _HeadMesh, _WeaponMesh;
    Engine::Ref<Engine::Material> _Material;
    Weapons _Weapon = Weapons::rifle;
    std::string _Stance;
};
inline std::array<Engine::EnumName, 4> EnumNames(EnemySkinDefinition::Weapons) {
    return {{{"rifle", 0}, {"revolver", 1}, {"crossbow", 2}, {"laser", 3}}};
}

}  // namespace Kelmar
