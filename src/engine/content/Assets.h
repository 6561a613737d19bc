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

struct ContentFile {
    std::string Extension;  // such as ".json" or ".wav"
    std::string TypeName;   // the value of "type" in a JSON file; empty for templates and for files in other formats
};

// The engine's internal functions for loading and destroying assets. Game code uses Content.h.
struct Assets {
    static void Activate(DataAsset& asset);  // calls the asset's OnWake() and OnEnable(); set its fields first
    static void LoadRequestedAssets();       // loads the objects that Content::LoadAsync() has requested
    static void DestroyAll();                // destroys all loaded objects, and all assets created by Content::Make() and MakeCopy()

    // Returns the object in the file at this path, and loads the file if necessary. Returns null if there is no such file, if it cannot be
    // loaded, or if the loaded object was destroyed. Unlike objects that game code loads, the object may be unloaded by
    // Content::UnloadUnused() when nothing refers to it.
    static Object* GetOrLoad(std::string_view path);
    static std::string ReadText(std::string_view path);  // returns the text of the file, or "" if there is no such file
    static bool IsBeingRead(std::string_view path);      // true while the file at this path is being loaded

    static void ReportErrors(const ContentReader& reader);  // logs the reader's errors and adds them to Errors()
    static const std::vector<std::string>& Errors();        // all errors that were found while loading files

    // Lists the files in a folder and its subfolders. The key is the path without extension.
    static std::map<std::string, ContentFile> ListFiles(std::string_view folder);
};

}  // namespace Engine
