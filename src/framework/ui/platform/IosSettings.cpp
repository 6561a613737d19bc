#include "framework/ui/platform/IosSettings.h"

#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Orvik::Utils::iOS {

void PListEntries::PListAdditionalEntries::BoolEntry::Describe(TypeBuilder<BoolEntry>& type) {
    type.Field<&BoolEntry::_EntryID>("_EntryID").Field<&BoolEntry::_Value>("_Value");
}
void PListEntries::PListAdditionalEntries::StringEntry::Describe(TypeBuilder<StringEntry>& type) {
    type.Field<&StringEntry::_EntryID>("_EntryID").Field<&StringEntry::_Value>("_Value");
}
void PListEntries::PListAdditionalEntries::Describe(TypeBuilder<PListAdditionalEntries>& type) {
    type.Base<DataAsset>()
        .Field<&PListAdditionalEntries::_BoolEntries>("_BoolEntries")
        .Field<&PListAdditionalEntries::_StringEntries>("_StringEntries")
        .Field<&PListAdditionalEntries::_AddEngineFramework>("_AddEngineFramework")
        .Field<&PListAdditionalEntries::_AddEngineFrameworkAsOptional>("_AddEngineFrameworkAsOptional");
}
void CrashDiagnostics::FakeUploadTokenSetting::Describe(TypeBuilder<FakeUploadTokenSetting>& type) {
    type.Base<DataAsset>().Field<&FakeUploadTokenSetting::_Enabled>("_Enabled");
}

}  // namespace Orvik::Utils::iOS
