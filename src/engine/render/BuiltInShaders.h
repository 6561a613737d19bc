#pragma once
#include <string>
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {
class Shader;

// GLSL text that precedes every shader. It contains the values of the camera and functions such as Halftone().
extern const std::string ShaderPreamble;

// A vertex shader for quads. Its outputs are "color" and "uv".
extern const std::string_view QuadVertexShader;

void AddBuiltInShaders();
Ref<Shader> MissingShader();  // draws a pink pattern, so that errors are noticed

}  // namespace Engine
