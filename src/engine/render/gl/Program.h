#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/MathTypes.h"
#include "engine/render/gl/Gl.h"

namespace Engine {
class Material;
class PropertyBlock;
class Shader;
class Texture;

namespace Gl {

// Locations of the vertex inputs of meshes and quads, the same in every program. Those of a ShapeBuffer are found by name.
enum Input : GLuint { InputPosition, InputColor, InputUV, InputNormal, InputOutward, InputFace, InputBone };

// Switches of a program, in addition to its keywords. They define SKINNED, SHADOWS and EFFECTS in the shader's source.
inline constexpr std::uint32_t Skinned = 1, Shadows = 2, Effects = 4;

// A shader that is compiled for a certain combination of keywords, pass and switches. Uniforms are only set if their value has changed.
class Program {
public:
    Program(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches);

    void Use();
    void SetLocalToWorld(const Mat4* toWorld);  // null: vertices are already in world space
    void SetLocalBounds(const Bounds& extent);  // of a sprite, in its own space
    void SetBones(const std::vector<Vec4>& rows);
    void SetValues(const Material& material, const PropertyBlock* block, const Texture* picture);  // picture: default for "_MainTex"
    GLint InputOf(int property) const;
    static GLint CommonInputOf(int property);  // the location of an input that has the same one in every program; otherwise -1
    GLuint Name() const { return _name; }
    bool ReadsBackdrop() const { return _readsBackdrop; }  // whether the shader needs CopyBackdrop()

private:
    struct Uniform {
        int Property;
        GLint Location;
        GLenum Type;
        int Unit;  // texture unit
        Vec4 Default, Current;
        bool IsWritten;
    };
    void Write(Uniform& value, const Vec4& newValue);

    GLuint _name = 0;
    GLint _localToWorldLocation = -1, _localBoundsLocation = -1, _bonesLocation = -1;
    bool _readsBackdrop = false;
    std::vector<Uniform> _uniforms;
    Mat4 _lastLocalToWorld;
    bool _hasLocalToWorld = false;
    std::uint32_t _lastRevision = 0;      // of the material that was given to the last SetValues()
    bool _hasOnlyMaterialValues = false;  // the last SetValues() had no PropertyBlock
};

}  // namespace Gl
}  // namespace Engine
