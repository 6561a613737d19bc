#pragma once
#include <string>
#include <string_view>

namespace Engine {
class ContentReader;
class DataAsset;
class Object;
class Type;

// The lives of what content made; the loop drives it.
struct Assets {
    static void Begin(DataAsset& asset);  // its fields are filled
    static void Step();                   // what was asked for asynchronously
    static void EndAll();
    static Object* LoadReferred(std::string_view path);  // as Content::LoadObject, by what content refers to
    static std::string ReadText(std::string_view path);  // of a content file; empty: there is none
    static void KeepFaults(const ContentReader& reader);
    static bool IsBeingRead(std::string_view path);  // what is read now, or waits for what it refers to
};

}  // namespace Engine
