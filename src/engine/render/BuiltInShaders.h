#pragma once
#include <string>
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {
class Shader;

// GLSL text that precedes every shader: the camera's values and shared functions, such as the half-tone dots.
extern const std::string ShaderPreamble;

// The vertex shader of sprites, ribbons and particles. Its outputs are "color" and "uv".
extern const std::string_view QuadVertexShader;

void AddBuiltInShaders();
Ref<Shader> MissingShader();  // pink dots, drawn when a shader is missing or does not compile

}  // namespace Engine
