#pragma once
#include <string>
#include <string_view>

#include "engine/core/Ref.h"

namespace Engine {
class Shader;

// What stands before every shader's own text on the device: what the camera says, and the one half tone of all drawing.
extern const std::string ShaderPreamble;

// Of everything without thickness; hands on "color" and "at".
extern const std::string_view FlatVertexText;

// "Comic/Surface", "Sprites/Default" and their kin.
void AddBuiltInShaders();
Ref<Shader> StandInShader();  // loud dots, for what cannot be drawn as it should

}  // namespace Engine
