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
    constexpr std::uint32_t FnvOffsetBasis = 2166136261u, FnvPrime = 16777619u;  // constants of the 32-bit FNV-1a hash
    std::uint32_t hash = FnvOffsetBasis;
    for (const char character : text) hash = (hash ^ static_cast<unsigned char>(character)) * FnvPrime;
    const std::uint32_t oddHash = hash | 1;
    return static_cast<std::int32_t>(oddHash);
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
    constexpr int SectionCount = 2;
    Sections sections;
    for (int i = 0; i < SectionCount; ++i) sections.emplace_back(provider.GetRandomSection()->Name());
    return sections;
}

void LevelTypePredefinedNormal::Describe(TypeBuilder<LevelTypePredefinedNormal>& type) {
    type.Base<LevelTypeNormal>().JsonName("PredefLvl").Field<&LevelTypePredefinedNormal::predefinedSections>("predefinedSections");
}
LevelType::Sections LevelTypePredefinedNormal::GenerateSections(const LevelSectionProvider&) const {
    Sections sections;
    for (const auto& section : predefinedSections)
        if (section) sections.emplace_back(section->Name());
    if (sections.empty()) throw LevelTypeGenerationFailException(*this, "At least one section required!");
    return sections;
}
bool LevelTypePredefinedNormal::IsMatchWith(const SaveDataTypes::LevelInstanceSO& levelInstance) const {
    return std::equal(levelInstance.Sections.begin(), levelInstance.Sections.end(), predefinedSections.begin(), predefinedSections.end(),
                      [](const auto& saved, const auto& predefined) { return predefined && predefined->Name() == saved.SectionName; });
}

void LevelTypeBonus::Describe(TypeBuilder<LevelTypeBonus>& type) { type.Base<LevelType>().JsonName("BonusLvl"); }
LevelType::Sections LevelTypeBonus::GenerateSections(const LevelSectionProvider& provider) const {
    // Alternate between normal and bonus sections. The list begins and ends with a normal section.
    constexpr int SectionCount = 5;
    Sections sections;
    for (int i = 0; i < SectionCount; ++i) {
        const bool isBonus = i % 2 == 1;
        const auto section = isBonus ? provider.GetRandomBonusSection() : provider.GetRandomSection();
        const bool disallowCheckpointAfter = !isBonus;
        sections.emplace_back(section->Name(), disallowCheckpointAfter);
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
// Returns the index of the next boss fight, and saves the index of the fight after that.
static int ChooseNextBossIndex(int bossCount) {
    ::Data::WorldProgressSO& progress = SaveData::WorldProgress();
    int bossIndex = progress.UpcomingBossIndexUnique();
    if (bossIndex < bossCount) {
        progress.SetUpcomingBossIndexUnique(bossIndex + 1);
    } else {
        // All fights have been chosen once, so they repeat. An update may have removed fights since the index was saved.
        bossIndex = progress.UpcomingBossIndexRepeated() % bossCount;
        progress.SetUpcomingBossIndexRepeated((bossIndex + 1) % bossCount);
    }
    return bossIndex;
}
LevelType::Sections LevelTypeBoss::GenerateSections(const LevelSectionProvider& provider) const {
    const auto& bossFights = provider.BossFights();
    const int bossCount = static_cast<int>(bossFights.size());
    if (bossCount == 0) throw Error("[LevelSectionProvider] '" + provider.Name() + "' has no section in bossFightSections");
    const auto& bossFight = bossFights[static_cast<std::size_t>(ChooseNextBossIndex(bossCount))];

    // The level consists of one section: the fight.
    constexpr bool disallowCheckpointAfter = true;
    Sections sections;
    sections.emplace_back(bossFight->Name(), disallowCheckpointAfter);
    return sections;
}
void LevelTypeBoss::OnLevelStarted() const { KelmarGame::EventAggregator().Trigger(Events::EventBossFightStarted()); }

void LevelTypeSecret::Describe(TypeBuilder<LevelTypeSecret>& type) { type.Base<LevelType>().JsonName("SecretLvl"); }
std::shared_ptr<const ILevelIdentifier> LevelTypeSecret::GetUpcomingLevelIdentifier() const {
    return std::make_shared<Level::Identification::LevelIdentifierSecret>(
        SaveData::WorldProgress().SecretFlowProgress().CurrentLevelIndex());
}
LevelType::Sections LevelTypeSecret::GenerateSections(const LevelSectionProvider& provider) const {
    constexpr int SectionCount = 3;
    Sections sections;
    for (int i = 0; i < SectionCount; ++i) sections.emplace_back(provider.GetRandomSection()->Name());
    return sections;
}
bool LevelTypeSecret::TryGetForcedVendor(const LevelSectionProvider& provider, Ref<Section::SectionController>& vendor) const {
    vendor = provider.GetSecretLevelVendor();
    return true;
}

}  // namespace Kelmar::Definitions::World
