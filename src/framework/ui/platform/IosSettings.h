#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/DataAsset.h"

// Settings for iOS builds. The running game only needs the classes to load content that contains such settings.
namespace Orvik::Utils::iOS {

namespace PListEntries {
class PListAdditionalEntries : public Engine::DataAsset {  // additional entries for the property list of the application
public:
    static constexpr std::string_view RESOURCES_PATH = "Assets", SETTINGS_FILE_NAME = "PListAdditionalEntries";
    static constexpr std::string_view SETTINGS_ASSET_PATH = "Assets/PListAdditionalEntries.asset";
    struct BoolEntry {
        static void Describe(Engine::TypeBuilder<BoolEntry>& type);
        std::string _EntryID;
        bool _Value = false;
    };
    struct StringEntry {
        static void Describe(Engine::TypeBuilder<StringEntry>& type);
        std::string _EntryID, _Value;
    };
    static void Describe(Engine::TypeBuilder<PListAdditionalEntries>& type);

    std::vector<BoolEntry> _BoolEntries;
    std::vector<StringEntry> _StringEntries;
    bool _AddEngineFramework = false, _AddEngineFrameworkAsOptional = true;
};
}  // namespace PListEntries

namespace CrashDiagnostics {
class FakeUploadTokenSetting : public Engine::DataAsset {
public:
    static constexpr std::string_view RESOURCES_PATH = "Assets", SETTINGS_ASSET_PATH = "Assets/FakeUploadTokenSetting.asset";
    static void Describe(Engine::TypeBuilder<FakeUploadTokenSetting>& type);
    bool _Enabled = true;
};
}  // namespace CrashDiagnostics

}  // namespace Orvik::Utils::iOS
