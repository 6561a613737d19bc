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

// Loads content and ends its life. Only for the engine; the game uses Content.
struct Assets {
    static void Activate(DataAsset& asset);                 // calls OnWake and OnEnable; its fields must be filled
    static void LoadRequestedAssets();                      // loads what Content::LoadAsync has requested
    static void DestroyAll();                               // destroys all assets, also those made without a file
    static Object* LoadReferenced(std::string_view path);   // for references within content: does not prevent unloading
    static std::string ReadText(std::string_view path);     // of a content file; empty if there is none
    static bool IsBeingRead(std::string_view path);         // also while the file waits for another one that it refers to
    static void ReportErrors(const ContentReader& reader);  // logs them and adds them to Errors()
    static const std::vector<std::string>& Errors();        // of all files read so far

    // The files below a folder, by path without extension. The value is the class named in a JSON file, empty for templates, or the
    // extension of any other file.
    static std::map<std::string, std::string> ListFiles(std::string_view folder);
};

}  // namespace Engine
