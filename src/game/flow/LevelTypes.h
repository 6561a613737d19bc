#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"

namespace GameFactory::References {
class GameWorldSkinReference;
}
namespace Kelmar::Definitions::World {
class LevelSectionProvider;
}
namespace Kelmar::Definitions::World::SaveDataTypes {
class LevelInstanceSO;
struct LevelSectionSO;
}  // namespace Kelmar::Definitions::World::SaveDataTypes
namespace Kelmar::Level::Identification {
class ILevelIdentifier;
}
namespace Kelmar::Section {
class SectionController;
}

namespace Kelmar::UI {

enum class WorldProgressLevelIcon : int { Normal = 0, Boss = 1, Bonus = 2, SpecialCompleted = 3 };
inline std::array<Engine::EnumName, 4> EnumNames(WorldProgressLevelIcon) {
    return {{{"Normal", 0}, {"Boss", 1}, {"Bonus", 2}, {"SpecialCompleted", 3}}};
}

}  // namespace Kelmar::UI

namespace Kelmar::Definitions::World {

// Returns a hash of the text. Save files contain these hashes, so the algorithm must never change. All hashes are odd, so their product
// never becomes 0.
std::int32_t StableHash(std::string_view text);

// The type of a level chooses the sections of the level and defines how the level behaves. Do not call GenerateSections() on a LevelType
// from a save file: its configured fields are not saved.
class LevelType {
public:
    using Sections = std::vector<SaveDataTypes::LevelSectionSO>;
    using SkinReference = ::GameFactory::References::GameWorldSkinReference;
    static void Describe(Engine::TypeBuilder<LevelType>& type);
    virtual ~LevelType() = default;

    virtual Engine::Color LevelColor() const = 0;
    virtual UI::WorldProgressLevelIcon WorldProgressLevelIcon() const = 0;
    virtual std::string_view GetAnalyticsLevelTypeID() const = 0;
    virtual std::int32_t GetChecksum() const;  // hash of the class name
    // Returns the identifier of the level that the player plays next in the main flow. LevelTypeSecret returns the next level of the secret
    // flow instead.
    virtual std::shared_ptr<const Level::Identification::ILevelIdentifier> GetUpcomingLevelIdentifier() const;
    // Random sections are picked with LevelSectionProvider::LevelGenerationRNG(). WorldInstanceBuilder sets the seed before the call, so
    // that a regenerated level gets the same random sections.
    virtual Sections GenerateSections(const LevelSectionProvider& provider) const = 0;

    virtual bool CanHaveFinalSection() const { return true; }
    virtual bool AllowSkipOnFail() const { return true; }
    virtual bool HasBonusReward() const { return false; }
    virtual bool IsBossFight() const { return false; }
    virtual bool IsSecret() const { return false; }
    virtual bool PlaysTutorialPauses() const { return false; }
    virtual void OnLevelStarted() const {}
    // If all levels of this type end with the same vendor, sets `vendor` to the section of this vendor and returns true.
    virtual bool TryGetForcedVendor(const LevelSectionProvider& provider, Engine::Ref<Section::SectionController>& vendor) const;
    // If levels of this type do not use the skin of their world, sets `skin` to the skin that they use instead and returns true. If `skin`
    // is null, the scenery stays unchanged.
    virtual bool TryGetWorldSkinOverride(SkinReference*& skin) const;
};

class LevelTypeGenerationFailException : public Engine::Error {
public:
    LevelTypeGenerationFailException(const World::LevelType& levelType, std::string details);
    const World::LevelType& LevelType() const { return *_levelType; }  // owned by a WorldFlowDefinition
    const std::string& Details() const { return _details; }

private:
    const World::LevelType* _levelType;
    std::string _details;
};

class LevelTypeNormal : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeNormal>& type);
    Engine::Color LevelColor() const override { return {1, 1, 0, 1}; }
    UI::WorldProgressLevelIcon WorldProgressLevelIcon() const override { return UI::WorldProgressLevelIcon::Normal; }
    std::string_view GetAnalyticsLevelTypeID() const override { return "normal"; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
};
// A level with a fixed list of sections. If the list contains no section, GenerateSections() throws a LevelTypeGenerationFailException.
class LevelTypePredefinedNormal : public LevelTypeNormal {
public:
    static void Describe(Engine::TypeBuilder<LevelTypePredefinedNormal>& type);
    Engine::Color LevelColor() const override { return {1, 1, 0.75f, 1}; }
    bool PlaysTutorialPauses() const override { return true; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    // Returns true if the saved level consists of the predefined sections, in the same order.
    bool IsMatchWith(const SaveDataTypes::LevelInstanceSO& levelInstance) const;
    const std::vector<Engine::Ref<Section::SectionController>>& PredefinedSections() const { return predefinedSections; }

private:
    std::vector<Engine::Ref<Section::SectionController>> predefinedSections;
};
// A level in which normal and bonus sections alternate.
class LevelTypeBonus : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeBonus>& type);
    Engine::Color LevelColor() const override { return {0, 1, 1, 1}; }
    UI::WorldProgressLevelIcon WorldProgressLevelIcon() const override { return UI::WorldProgressLevelIcon::Bonus; }
    std::string_view GetAnalyticsLevelTypeID() const override { return "bonus"; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    bool TryGetForcedVendor(const LevelSectionProvider& provider, Engine::Ref<Section::SectionController>& vendor) const override;
    bool TryGetWorldSkinOverride(SkinReference*& skin) const override;
};
// A boss fight. The fights come in the order of LevelSectionProvider::BossFights(). After the last fight, they start again with the first.
class LevelTypeBoss : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeBoss>& type);
    Engine::Color LevelColor() const override { return {1, 0.5f, 0, 1}; }
    UI::WorldProgressLevelIcon WorldProgressLevelIcon() const override { return UI::WorldProgressLevelIcon::Boss; }
    std::string_view GetAnalyticsLevelTypeID() const override { return "boss"; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    bool CanHaveFinalSection() const override { return false; }
    bool HasBonusReward() const override { return true; }
    bool IsBossFight() const override { return true; }
    void OnLevelStarted() const override;
};
class LevelTypeSecret : public LevelType {
public:
    static void Describe(Engine::TypeBuilder<LevelTypeSecret>& type);
    Engine::Color LevelColor() const override { return {0, 1, 0.65f, 1}; }
    UI::WorldProgressLevelIcon WorldProgressLevelIcon() const override { return UI::WorldProgressLevelIcon::Bonus; }
    std::string_view GetAnalyticsLevelTypeID() const override { return "secret"; }
    std::shared_ptr<const Level::Identification::ILevelIdentifier> GetUpcomingLevelIdentifier() const override;
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    bool AllowSkipOnFail() const override { return false; }
    bool IsSecret() const override { return true; }
    bool TryGetForcedVendor(const LevelSectionProvider& provider, Engine::Ref<Section::SectionController>& vendor) const override;
};

}  // namespace Kelmar::Definitions::World
