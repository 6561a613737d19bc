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

constexpr std::array CommonInputs = {"Position", "Color", "Coordinates",  "Normal",  "Outward",
                                     "Face",     "Bone",  "Coordinates1", "Outline", "Kind"};  // begins in the order of the enum Input
const int MainTexture = Shader::Property("_MainTex");

GLuint Compile(GLenum kind, const std::string& switches, std::string_view text, std::string& error) {
    const std::string_view version = "#version 300 es\n", line = "#line 1\n";
    const std::array<std::string_view, 5> parts = {version, switches, ShaderPreamble, line, text};
    std::array<const GLchar*, 5> starts;
    std::array<GLint, 5> lengths;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        starts[i] = parts[i].data();
        lengths[i] = static_cast<GLint>(parts[i].size());
    }
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, static_cast<GLsizei>(parts.size()), starts.data(), lengths.data());
    glCompileShader(shader);
    GLint isSuccessful = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isSuccessful);
    if (!isSuccessful) {
        std::array<char, 2048> log{};
        glGetShaderInfoLog(shader, log.size() - 1, nullptr, log.data());
        error += log.data();
    }
    return shader;
}

GLuint Link(const std::string& switches, const ShaderSource& source, std::string& error) {
    const GLuint vertex = Compile(GL_VERTEX_SHADER, switches, source.Vertex, error);
    const GLuint fragment = Compile(GL_FRAGMENT_SHADER, switches, source.Fragment, error);
    const GLuint program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    for (GLuint i = 0; i < CommonInputs.size(); ++i) glBindAttribLocation(program, i, CommonInputs[i]);
    if (error.empty()) glLinkProgram(program);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint isSuccessful = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isSuccessful);
    if (isSuccessful) return program;
    if (error.empty()) {
        std::array<char, 2048> log{};
        glGetProgramInfoLog(program, log.size() - 1, nullptr, log.data());
        error = log.data();
    }
    glDeleteProgram(program);
    return 0;
}

}  // namespace

Program::Program(const Shader& shader, std::uint32_t keywordBits, int pass, std::uint32_t switches) {
    const ShaderSource& source = shader.Source();
    std::string defines = "#define PASS " + std::to_string(pass) + "\n";
    if (switches & Skinned) defines += "#define SKINNED\n";
    if (switches & Shadows) defines += "#define SHADOWS\n";
    if (switches & Effects) defines += "#define EFFECTS\n";
    for (std::size_t i = 0; i < source.Keywords.size(); ++i)
        if (keywordBits >> i & 1) defines += "#define " + source.Keywords[i] + "\n";

    std::string error;
    _name = Link(defines, source, error);
    if (!_name) {
        Log::Warning("The shader '" + shader.Name() + "' cannot be used: " + error);
        std::string ignoredError;
        _name = Link(defines, MissingShader()->Source(), ignoredError);
    }
    glUseProgram(_name);
    glUniformBlockBinding(_name, glGetUniformBlockIndex(_name, "CameraValues"), 0);

    GLint count = 0;
    glGetProgramiv(_name, GL_ACTIVE_UNIFORMS, &count);
    int textureCount = 0;
    for (GLint i = 0; i < count; ++i) {
        std::array<char, 128> text{};
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(_name, static_cast<GLuint>(i), text.size(), nullptr, &size, &type, text.data());
        const GLint location = glGetUniformLocation(_name, text.data());
        std::string_view name(text.data());
        name = name.substr(0, name.find('['));
        if (name == "Place") _localToWorldLocation = location;
        if (name == "ShadowPicture") glUniform1i(location, ShadowUnit);
        if (name == "SoftPicture") glUniform1i(location, AntiAliasingUnit);
        if (name == "Behind") {
            glUniform1i(location, BackdropUnit);
            _readsBackdrop = true;
        }
        if (name == "Extent") _localBoundsLocation = location;
        if (name == "Bones") _bonesLocation = location;
        if (!name.starts_with('_') || location < 0) continue;
        const int property = Shader::Property(name);
        Uniform value{property, location, type, 0, shader.Default(property), Vec4(0), false};
        if (type == GL_SAMPLER_2D) {
            value.Unit = textureCount++;
            glUniform1i(location, value.Unit);
        }
        _uniforms.push_back(value);
    }
}

GLint Program::CommonInputOf(int property) {
    const std::string_view name = Shader::PropertyName(property);
    const auto found = std::find(CommonInputs.begin(), CommonInputs.end(), name);
    return found == CommonInputs.end() ? -1 : static_cast<GLint>(found - CommonInputs.begin());
}
GLint Program::InputOf(int property) const { return glGetAttribLocation(_name, std::string(Shader::PropertyName(property)).c_str()); }

void Program::Use() { glUseProgram(_name); }

void Program::SetLocalToWorld(const Mat4* toWorld) {
    static const Mat4 identity(1);
    const Mat4& matrix = toWorld ? *toWorld : identity;
    if (_localToWorldLocation < 0 || (_hasLocalToWorld && _lastLocalToWorld == matrix)) return;
    _lastLocalToWorld = matrix;
    _hasLocalToWorld = true;
    glUniformMatrix4fv(_localToWorldLocation, 1, GL_FALSE, &matrix[0][0]);
}

void Program::SetLocalBounds(const Bounds& extent) {
    if (_localBoundsLocation < 0) return;
    const Vec3 center = extent.Center(), size = extent.Size();
    glUniform4f(_localBoundsLocation, center.x, center.y, size.x, size.y);
}

void Program::SetBones(const std::vector<Vec4>& rows) {
    if (_bonesLocation >= 0) glUniform4fv(_bonesLocation, static_cast<GLsizei>(rows.size()), &rows[0][0]);
}

void Program::Write(Uniform& value, const Vec4& newValue) {
    if (value.IsWritten && value.Current == newValue) return;
    value.Current = newValue;
    value.IsWritten = true;
    switch (value.Type) {
        case GL_FLOAT:
            return glUniform1f(value.Location, newValue.x);
        case GL_FLOAT_VEC2:
            return glUniform2f(value.Location, newValue.x, newValue.y);
        case GL_FLOAT_VEC3:
            return glUniform3f(value.Location, newValue.x, newValue.y, newValue.z);
        case GL_FLOAT_VEC4:
            return glUniform4f(value.Location, newValue.x, newValue.y, newValue.z, newValue.w);
        case GL_BOOL:
        case GL_INT:
            return glUniform1i(value.Location, static_cast<GLint>(newValue.x));
        default:
            return;
    }
}

void Program::SetValues(const Material& material, const PropertyBlock* block, const Texture* picture) {
    const std::uint32_t revision = material.Values().Revision();
    const bool isUnchanged = !block && _hasOnlyMaterialValues && _lastRevision == revision;
    _hasOnlyMaterialValues = !block;
    _lastRevision = revision;
    for (Uniform& value : _uniforms) {
        if (isUnchanged && value.Type != GL_SAMPLER_2D) continue;
        const PropertyValues::Entry* entry = block ? block->Values().Find(value.Property) : nullptr;
        if (!entry) entry = material.Values().Find(value.Property);
        if (value.Type == GL_SAMPLER_2D) {
            const Texture* texture = entry ? entry->TextureValue.Get() : nullptr;
            if (!texture && value.Property == MainTexture) texture = picture;
            BindTexture(value.Unit, texture ? DeviceTextures::UploadForSampling(*texture) : WhiteTexture());
        } else if (entry && !entry->List.empty()) {
            glUniform4fv(value.Location, static_cast<GLsizei>(entry->List.size()), &entry->List[0][0]);
            value.IsWritten = false;
        } else {
            Write(value, entry ? entry->Value : value.Default);
        }
    }
}

}  // namespace Engine::Gl
