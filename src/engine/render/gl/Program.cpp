#include "engine/render/gl/Program.h"

#include <algorithm>
#include <array>

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/render/BuiltInShaders.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/render/gl/DeviceTextures.h"

namespace Engine::Gl {

namespace {

// These vertex inputs have the same location in every program. The location is the index in this list, which begins with the
// inputs of the enum Input.
constexpr std::array CommonInputs = {"Position", "Color",       "TextureCoordinates",  "Normal",  "OutlineOffset",
                                     "FaceUV",   "BoneAndTint", "TextureCoordinates1", "Outline", "Kind"};
const int MainTexture = Shader::Property("_MainTex");

std::string MakeDefines(const ShaderSource& source, std::uint32_t keywordBits, int pass, std::uint32_t featureFlags) {
    // The source contains #ifdefs for the pass, the features and the keywords.
    std::string defines = "#define PASS " + std::to_string(pass) + "\n";
    if (featureFlags & Skinned) defines += "#define SKINNED\n";
    if (featureFlags & Shadows) defines += "#define SHADOWS\n";
    if (featureFlags & Effects) defines += "#define EFFECTS\n";

    for (std::size_t i = 0; i < source.Keywords.size(); ++i) {
        const bool isEnabled = (keywordBits >> i & 1) != 0;
        if (isEnabled) defines += "#define " + source.Keywords[i] + "\n";
    }
    return defines;
}

void SetShaderSource(GLuint shader, const std::string& defines, std::string_view text) {
    // The source consists of several parts. #line 1 restarts the line numbers, so that error messages refer to the lines of the shader's
    // own text.
    const std::string_view version = "#version 300 es\n", resetLineNumber = "#line 1\n";
    const std::array<std::string_view, 5> parts = {version, defines, ShaderPreamble, resetLineNumber, text};
    std::array<const GLchar*, 5> partTexts;
    std::array<GLint, 5> partLengths;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        partTexts[i] = parts[i].data();
        partLengths[i] = static_cast<GLint>(parts[i].size());
    }
    glShaderSource(shader, static_cast<GLsizei>(parts.size()), partTexts.data(), partLengths.data());
}

// Appends the compiler's messages to `errors` if the text cannot be compiled.
GLuint CompileShader(GLenum type, const std::string& defines, std::string_view text, std::string& errors) {
    const GLuint shader = glCreateShader(type);
    SetShaderSource(shader, defines, text);
    glCompileShader(shader);

    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        std::array<char, 2048> log{};
        glGetShaderInfoLog(shader, log.size() - 1, nullptr, log.data());
        errors += log.data();
    }
    return shader;
}

std::string ReadLinkErrors(GLuint program) {
    std::array<char, 2048> log{};
    glGetProgramInfoLog(program, log.size() - 1, nullptr, log.data());
    return log.data();
}

struct LinkResult {
    GLuint ProgramId = 0;  // 0 if there were errors
    std::string Errors;
};
LinkResult LinkProgram(GLuint vertexShader, GLuint fragmentShader) {
    const GLuint program = glCreateProgram();
    glAttachShader(program, vertexShader);
    glAttachShader(program, fragmentShader);

    // Give these inputs the same location in every program, so that a vertex array can be used with all programs.
    for (GLuint i = 0; i < CommonInputs.size(); ++i) glBindAttribLocation(program, i, CommonInputs[i]);
    glLinkProgram(program);

    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked) return {.ProgramId = program};

    const std::string errors = ReadLinkErrors(program);
    glDeleteProgram(program);
    return {.Errors = errors};
}

LinkResult CompileAndLink(const std::string& defines, const ShaderSource& source) {
    std::string compilerErrors;
    const GLuint vertexShader = CompileShader(GL_VERTEX_SHADER, defines, source.Vertex, compilerErrors);
    const GLuint fragmentShader = CompileShader(GL_FRAGMENT_SHADER, defines, source.Fragment, compilerErrors);

    const bool areCompiled = compilerErrors.empty();
    const LinkResult result = areCompiled ? LinkProgram(vertexShader, fragmentShader) : LinkResult{.Errors = compilerErrors};
    glDeleteShader(vertexShader);  // a linked program no longer needs its shaders
    glDeleteShader(fragmentShader);
    return result;
}

struct ActiveUniform {
    std::string Name;
    GLenum Type;
    GLint Location;
};
ActiveUniform ReadActiveUniform(GLuint program, GLuint index) {
    std::array<char, 128> nameBuffer{};
    GLint arraySize = 0;
    GLenum type = 0;
    glGetActiveUniform(program, index, nameBuffer.size(), nullptr, &arraySize, &type, nameBuffer.data());
    const GLint location = glGetUniformLocation(program, nameBuffer.data());
    const std::string name(nameBuffer.data());
    return {name.substr(0, name.find('[')), type, location};  // the names of arrays end with "[0]"
}

// Overrides take precedence over the material. Returns null if neither of them sets the property.
const PropertyValues::Entry* FindValue(int property, const Material& material, const PropertyBlock* overrides) {
    const PropertyValues::Entry* overriding = overrides ? overrides->Values().Find(property) : nullptr;
    return overriding ? overriding : material.Values().Find(property);
}

// Binds the texture of the property. If there is none, binds the fallback or, if the fallback is null, a white texture.
void BindPropertyTexture(int textureUnit, const PropertyValues::Entry* entry, const Texture* fallback) {
    const Texture* texture = entry ? entry->TextureValue.Get() : nullptr;
    if (!texture) texture = fallback;
    BindTexture(textureUnit, texture ? DeviceTextures::UploadForSampling(*texture) : WhiteTexture());
}

}  // namespace

Program::Program(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t featureFlags) {
    const std::string defines = MakeDefines(shader.Source(), keywordBits, pass, featureFlags);
    LinkResult result = CompileAndLink(defines, shader.Source());
    if (!result.ProgramId) {
        Log::Warning("The shader '" + shader.Name() + "' cannot be used: " + result.Errors);
        result = CompileAndLink(defines, MissingShader()->Source());  // this shader has no errors
    }
    _id = result.ProgramId;

    // FindUniforms() calls glUniform1i(), which sets uniforms of the program in use.
    glUseProgram(_id);
    constexpr GLuint cameraBinding = 0;
    glUniformBlockBinding(_id, glGetUniformBlockIndex(_id, "CameraValues"), cameraBinding);
    FindUniforms(shader);
}

void Program::FindUniforms(const Shader& shader) {
    GLint uniformCount = 0;
    glGetProgramiv(_id, GL_ACTIVE_UNIFORMS, &uniformCount);
    for (GLint i = 0; i < uniformCount; ++i) {
        const auto [name, type, location] = ReadActiveUniform(_id, static_cast<GLuint>(i));

        // Names of material properties begin with an underscore. All other uniforms are set by the engine.
        const bool isProperty = name.starts_with('_');
        if (!isProperty) {
            ConnectBuiltInUniform(name, location);
        } else if (location >= 0) {  // "_Time" is no material property, but a member of CameraValues, and has no location
            AddPropertyUniform(shader, name, type, location);
        }
    }
}

void Program::AddPropertyUniform(const Shader& shader, const std::string& name, GLenum type, GLint location) {
    const int property = Shader::Property(name);
    Uniform uniform{.Property = property, .Location = location, .Type = type, .Default = shader.Default(property)};

    // Each texture gets its own texture unit.
    if (type == GL_SAMPLER_2D) {
        uniform.TextureUnit = _textureCount++;
        glUniform1i(location, uniform.TextureUnit);
    }
    _uniforms.push_back(uniform);
}

void Program::ConnectBuiltInUniform(std::string_view name, GLint location) {
    // Remember the locations of uniforms whose values change.
    if (name == "LocalToWorld") _localToWorldLocation = location;
    if (name == "LocalBounds") _localBoundsLocation = location;
    if (name == "BoneRows") _bonesLocation = location;
    if (name == "HaloWidth") _haloWidthLocation = location;
    if (name == "HaloRim") _haloRimLocation = location;

    // Each of these textures always has the same texture unit.
    if (name == "ShadowMap") glUniform1i(location, ShadowUnit);
    if (name == "SourceTexture") glUniform1i(location, AntiAliasingUnit);
    if (name == "Backdrop") {
        glUniform1i(location, BackdropUnit);
        _readsBackdrop = true;
    }
}

GLint Program::FindCommonInput(int property) {
    const std::string_view name = Shader::PropertyName(property);
    const auto found = std::find(CommonInputs.begin(), CommonInputs.end(), name);
    return found == CommonInputs.end() ? -1 : static_cast<GLint>(found - CommonInputs.begin());
}
GLint Program::FindInput(int property) const {
    const std::string name(Shader::PropertyName(property));
    return glGetAttribLocation(_id, name.c_str());
}

void Program::Use() { glUseProgram(_id); }

void Program::SetLocalToWorld(const Mat4* matrix) {
    if (_localToWorldLocation < 0) return;
    static const Mat4 identity(1);
    const Mat4& localToWorld = matrix ? *matrix : identity;
    if (_hasLocalToWorld && _lastLocalToWorld == localToWorld) return;
    _lastLocalToWorld = localToWorld;
    _hasLocalToWorld = true;
    glUniformMatrix4fv(_localToWorldLocation, 1, GL_FALSE, &localToWorld[0][0]);
}

void Program::SetLocalBounds(const Bounds& bounds) {
    if (_localBoundsLocation < 0) return;
    const Vec3 center = bounds.Center(), size = bounds.Size();
    glUniform4f(_localBoundsLocation, center.x, center.y, size.x, size.y);
}

void Program::SetHalo(float width, Color rim) {
    if (_haloWidthLocation >= 0) glUniform1f(_haloWidthLocation, width);
    if (_haloRimLocation >= 0) glUniform3f(_haloRimLocation, rim.r, rim.g, rim.b);
}

void Program::SetBones(const std::vector<Vec4>& rows) {
    if (_bonesLocation >= 0) glUniform4fv(_bonesLocation, static_cast<GLsizei>(rows.size()), &rows[0][0]);
}

void Program::SetProperties(const Material& material, const PropertyBlock* overrides, const Texture* mainTexture) {
    // If the same material is used again without overrides, the program still has its values. Only the textures must be bound again,
    // because other programs use the same texture units.
    const std::uint32_t revision = material.Values().Revision();
    const bool areValuesCurrent = !overrides && !_hadOverrides && _lastRevision == revision;
    _hadOverrides = overrides != nullptr;
    _lastRevision = revision;

    for (Uniform& uniform : _uniforms) {
        const bool isTexture = uniform.Type == GL_SAMPLER_2D;
        if (areValuesCurrent && !isTexture) continue;

        const PropertyValues::Entry* entry = FindValue(uniform.Property, material, overrides);
        if (isTexture) {
            const Texture* fallback = uniform.Property == MainTexture ? mainTexture : nullptr;
            BindPropertyTexture(uniform.TextureUnit, entry, fallback);
        } else if (entry && !entry->List.empty()) {
            SetList(uniform, entry->List);
        } else {
            SetValue(uniform, entry ? entry->Value : uniform.Default);
        }
    }
}

void Program::SetList(Uniform& uniform, const std::vector<Vec4>& list) {
    glUniform4fv(uniform.Location, static_cast<GLsizei>(list.size()), &list[0][0]);
    uniform.IsSet = false;  // the list has replaced the value that SetValue() remembers
}

void Program::SetValue(Uniform& uniform, const Vec4& value) {
    const bool isUpToDate = uniform.IsSet && uniform.Current == value;
    if (isUpToDate) return;
    uniform.Current = value;
    uniform.IsSet = true;

    switch (uniform.Type) {
        case GL_FLOAT:
            glUniform1f(uniform.Location, value.x);
            break;
        case GL_FLOAT_VEC2:
            glUniform2f(uniform.Location, value.x, value.y);
            break;
        case GL_FLOAT_VEC3:
            glUniform3f(uniform.Location, value.x, value.y, value.z);
            break;
        case GL_FLOAT_VEC4:
            glUniform4f(uniform.Location, value.x, value.y, value.z, value.w);
            break;
        case GL_BOOL:
        case GL_INT:
            glUniform1i(uniform.Location, static_cast<GLint>(value.x));
            break;
        default:  // other types are not supported
            break;
    }
}

}  // namespace Engine::Gl
