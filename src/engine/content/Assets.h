#pragma once
#include <string>

namespace Engine {
class DataAsset;
class Object;
class Type;

// The lives of what content made; the loop drives it.
struct Assets {
    static void Begin(DataAsset& asset);  // its fields are filled
    static void Step();                   // what was asked for asynchronously
    static void EndAll();
};

}  // namespace Engine
