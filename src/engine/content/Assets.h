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

// The engine's internal functions for loading and destroying assets. Game code uses Content.h.
struct Assets {
    static void Activate(DataAsset& asset);  // calls the asset's OnWake() and OnEnable(); its fields must be filled
    static void LoadRequestedAssets();       // loads the objects that Content::LoadAsync() has requested
    static void DestroyAll();                // destroys all loaded objects and the assets of Content::Make() and MakeCopy()

    // Loads an object that another file refers to. UnloadUnused() may unload the object again.
    static Object* GetOrLoad(std::string_view path);
    static std::string ReadText(std::string_view path);  // returns the text of the file, or "" if there is no such file
    static bool IsBeingRead(std::string_view path);      // true while the file at this path is being loaded

    static void ReportErrors(const ContentReader& reader);  // logs the reader's errors and adds them to Errors()
    static const std::vector<std::string>& Errors();        // the errors of all files that have been read so far

    // Lists the files in a folder and its subfolders. The key is the path without extension. The value is the class that a JSON file
    // names ("" for a template), or the extension of any other file, such as ".wav".
    static std::map<std::string, std::string> ListFiles(std::string_view folder);
};

}  // namespace Engine
