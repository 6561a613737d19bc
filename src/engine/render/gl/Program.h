#pragma once
#include <cstdint>
#include <string>
#include <string_view>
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

// Locations of the vertex inputs of meshes and quads. They are the same in every program.
enum Input : GLuint { InputPosition, InputColor, InputUV, InputNormal, InputOutlineOffset, InputFaceUV, InputBoneAndTint };

// Feature flags of a program, in addition to its keywords. They define SKINNED, SHADOWS and EFFECTS in the shader's source.
inline constexpr std::uint32_t Skinned = 1, Shadows = 2, Effects = 4;

// A shader that is compiled for one combination of keywords, pass and feature flags.
class Program {
public:
    Program(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t featureFlags);

    void Use();
    void SetLocalToWorld(const Mat4* matrix);      // null if the vertices are already in world space
    void SetLocalBounds(const Bounds& bounds);     // the bounds of a sprite in its own space
    void SetHalo(float width, Color rim);          // see HaloWidth and HaloRim in the shader "Comic/Surface"
    void SetBones(const std::vector<Vec4>& rows);  // three rows for each bone matrix
    // Writes the material properties that the program uses. `mainTexture` is used as "_MainTex" if neither the material nor the overrides
    // set it.
    void SetProperties(const Material& material, const PropertyBlock* overrides, const Texture* mainTexture);

    GLint FindInput(int property) const;         // location of the vertex input in this program, or -1 if the program has no such input
    static GLint FindCommonInput(int property);  // location of the vertex input if it is the same in every program, otherwise -1
    GLuint Id() const { return _id; }            // id of the OpenGL program
    bool ReadsBackdrop() const { return _readsBackdrop; }  // whether CopyBackdrop() must be called before drawing

private:
    struct Uniform {
        int Property;
        GLint Location;
        GLenum Type;
        int TextureUnit = 0;
        Vec4 Default, Current{0};
        bool IsSet = false;  // whether Current is the value on the device
    };
    void FindUniforms(const Shader& shader);
    void ConnectBuiltInUniform(std::string_view name, GLint location);
    void AddPropertyUniform(const Shader& shader, const std::string& name, GLenum type, GLint location);
    static void SetValue(Uniform& uniform, const Vec4& value);
    static void SetList(Uniform& uniform, const std::vector<Vec4>& list);

    GLuint _id = 0;
    GLint _localToWorldLocation = -1, _localBoundsLocation = -1, _bonesLocation = -1, _haloWidthLocation = -1, _haloRimLocation = -1;
    bool _readsBackdrop = false;
    std::vector<Uniform> _uniforms;  // the material properties that the program uses
    int _textureCount = 0;           // number of textures in _uniforms
    Mat4 _lastLocalToWorld;
    bool _hasLocalToWorld = false;

    // State of the last call of SetProperties(). If a material is used again without overrides, only its textures have to be bound.
    std::uint32_t _lastRevision = 0;
    bool _hadOverrides = true;  // initially true, so that the first call writes all values
};

}  // namespace Gl
}  // namespace Engine
