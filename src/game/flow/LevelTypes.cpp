#include "game/flow/LevelTypes.h"

#include <algorithm>

#include "framework/core/EventAggregator.h"
#include "framework/core/GlobalData.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "game/flow/GameWorldDefinition.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/SectionController.h"

using namespace Engine;
using Kelmar::Data::SaveData;
using Kelmar::Level::Identification::ILevelIdentifier;

namespace Kelmar::Definitions::World {

std::int32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<std::int32_t>(hash | 1);
}

void LevelType::Describe(TypeBuilder<LevelType>& type) { type.JsonWriteOnly<&LevelType::LevelColor>("s"); }
std::int32_t LevelType::GetChecksum() const { return StableHash(Type::Of(typeid(*this))->Name()); }
std::shared_ptr<const ILevelIdentifier> LevelType::GetUpcomingLevelIdentifier() const {
    const MainGameFlowProgressSO& progress = SaveData::WorldProgress().MainFlowProgress();
    return std::make_shared<Level::Identification::LevelIdentifierDefault>(progress.CurrentLevelIndex(), progress.CurrentWorldIndex());
}
bool LevelType::TryGetForcedVendor(const LevelSectionProvider&, Ref<Section::SectionController>& vendor) const {
    vendor = {};
    return false;
}
bool LevelType::TryGetWorldSkinOverride(SkinReference*& skin) const {
    skin = nullptr;
    return false;
}

LevelTypeGenerationFailException::LevelTypeGenerationFailException(const World::LevelType& levelType, std::string details)
    : Error(std::string(Type::Of(typeid(levelType))->ShortName()) + ": " + details), _levelType(&levelType), _details(std::move(details)) {}

void LevelTypeNormal::Describe(TypeBuilder<LevelTypeNormal>& type) { type.Base<LevelType>().JsonName("NormalLvl"); }
LevelType::Sections LevelTypeNormal::GenerateSections(const LevelSectionProvider& provider) const {
    Sections sections;
    for (int i = 0; i < 2; ++i) sections.emplace_back(provider.GetRandomSection()->Name(), false);
    return sections;
}

void LevelTypePredefinedNormal::Describe(TypeBuilder<LevelTypePredefinedNormal>& type) {
    type.Base<LevelTypeNormal>().JsonName("PredefLvl").Field<&LevelTypePredefinedNormal::predefinedSections>("predefinedSections");
}
LevelType::Sections LevelTypePredefinedNormal::GenerateSections(const LevelSectionProvider&) const {
    Sections sections;
    for (const auto& section : predefinedSections)
        if (section) sections.emplace_back(section->Name(), false);
    if (sections.empty()) throw LevelTypeGenerationFailException(*this, "At least one section required!");
    return sections;
}
bool LevelTypePredefinedNormal::IsMatchWith(const SaveDataTypes::LevelInstanceSO& levelInstance) const {
    return std::equal(levelInstance.Sections.begin(), levelInstance.Sections.end(), predefinedSections.begin(), predefinedSections.end(),
                      [](const auto& saved, const auto& section) { return section && section->Name() == saved.SectionName; });
}

void LevelTypeBonus::Describe(TypeBuilder<LevelTypeBonus>& type) { type.Base<LevelType>().JsonName("BonusLvl"); }
LevelType::Sections LevelTypeBonus::GenerateSections(const LevelSectionProvider& provider) const {
    Sections sections;
    for (int i = 0; i < 5; ++i) {
        const bool isBonus = i % 2 == 1;
        sections.emplace_back((isBonus ? provider.GetRandomBonusSection() : provider.GetRandomSection())->Name(), !isBonus);
    }
    return sections;
}
bool LevelTypeBonus::TryGetForcedVendor(const LevelSectionProvider& provider, Ref<Section::SectionController>& vendor) const {
    vendor = provider.GetSecretLevelVendor();
    return true;
}
bool LevelTypeBonus::TryGetWorldSkinOverride(SkinReference*& skin) const {
    const auto* worlds = Orvik::Data::GlobalData::Get<GameWorldDefinitionsTranslator>();
    const bool hasBonusWorld = worlds && !worlds->BonusWorlds().empty();
    skin = hasBonusWorld ? worlds->BonusWorlds().front()->GetWorldSkinForLevel(0) : nullptr;
    return hasBonusWorld;
}

void LevelTypeBoss::Describe(TypeBuilder<LevelTypeBoss>& type) { type.Base<LevelType>().JsonName("BossLvl"); }
LevelType::Sections LevelTypeBoss::GenerateSections(const LevelSectionProvider& provider) const {
    const int count = static_cast<int>(provider.BossFights().size());
    if (count == 0) throw Error("[LevelSectionProvider] '" + provider.Name() + "' has no section in bossFightSections");
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    int index = progress.UpcomingBossIndexUnique();
    if (index < count) {
        progress.SetUpcomingBossIndexUnique(index + 1);
    } else {
        index = progress.UpcomingBossIndexRepeated() % count;  // an update may have removed boss fights since the index was saved
        progress.SetUpcomingBossIndexRepeated((index + 1) % count);
    }
    Sections sections;
    sections.emplace_back(provider.BossFights()[static_cast<std::size_t>(index)]->Name(), true);
    return sections;
}
void LevelTypeBoss::OnLevelStarted() const { KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted()); }

void LevelTypeSecret::Describe(TypeBuilder<LevelTypeSecret>& type) { type.Base<LevelType>().JsonName("SecretLvl"); }
std::shared_ptr<const ILevelIdentifier> LevelTypeSecret::GetUpcomingLevelIdentifier() const {
    return std::make_shared<Level::Identification::LevelIdentifierSecret>(
        SaveData::WorldProgress().SecretFlowProgress().CurrentLevelIndex());
}
LevelType::Sections LevelTypeSecret::GenerateSections(const LevelSectionProvider& provider) const {
    Sections sections;
    for (int i = 0; i < 3; ++i) sections.emplace_back(provider.GetRandomSection()->Name(), false);
    return sections;
}
bool LevelTypeSecret::TryGetForcedVendor(const LevelSectionProvider& provider, Ref<Section::SectionController>& vendor) const {
    vendor = provider.GetSecretLevelVendor();
    return true;
}

}  // namespace Kelmar::Definitions::World
