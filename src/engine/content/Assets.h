#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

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
    static bool IsBeingRead(std::string_view path);      // what is read now, or waits for what it refers to
    static void KeepFaults(const ContentReader& reader);
    static const std::vector<std::string>& Faults();  // of all files that were read

    // The files of all content folders by name, with their classes.
    static std::map<std::string, std::string> ListFiles(std::string_view below);
};

}  // namespace Engine
