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

// The same number for the same text on every device and in every version: it stands in saves. Always odd, so that products of such
// numbers keep telling levels apart.
std::int32_t StableHash(std::string_view text);

// What kind of level it is: which sections it gets and how it behaves. World flows list one for each level of a world; the save keeps a
// copy of it with every generated level, which is no longer asked for sections.
class LevelType {
public:
    using Sections = std::vector<SaveDataTypes::LevelSectionSO>;
    using SkinReference = ::GameFactory::References::GameWorldSkinReference;
    static void Describe(Engine::TypeBuilder<LevelType>& type);
    virtual ~LevelType() = default;

    virtual Engine::Color LevelColor() const = 0;
    virtual UI::WorldProgressLevelIcon WorldProgressLevelIcon() const = 0;
    virtual std::string_view GetAnalyticsLevelTypeID() const = 0;
    virtual std::int32_t GetChecksum() const;                                                                   // of the class's name
    virtual std::shared_ptr<const Level::Identification::ILevelIdentifier> GetUpcomingLevelIdentifier() const;  // of its flow's present one
    virtual Sections GenerateSections(const LevelSectionProvider& provider) const = 0;  // draws from the seeded generator of levels

    virtual bool CanHaveFinalSection() const { return true; }
    virtual bool AllowSkipOnFail() const { return true; }
    virtual bool HasBonusReward() const { return false; }
    virtual bool IsBossFight() const { return false; }
    virtual bool IsSecret() const { return false; }
    virtual bool PausesForLessons() const { return false; }  // where a waypoint has lessons
    virtual void OnLevelStarted() const {}
    virtual bool TryGetForcedVendor(const LevelSectionProvider& provider, Engine::Ref<Section::SectionController>& vendor) const;
    virtual bool TryGetWorldSkinOverride(SkinReference*& skin) const;
};

class LevelTypeGenerationFailException : public Engine::Error {
public:
    LevelTypeGenerationFailException(const World::LevelType& levelType, std::string details);
    const World::LevelType& LevelType() const { return *_levelType; }  // lives as long as its definition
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
class LevelTypePredefinedNormal : public LevelTypeNormal {  // no section at all: LevelTypeGenerationFailException
public:
    static void Describe(Engine::TypeBuilder<LevelTypePredefinedNormal>& type);
    Engine::Color LevelColor() const override { return {1, 1, 0.75f, 1}; }
    bool PausesForLessons() const override { return true; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    bool IsMatchWith(const SaveDataTypes::LevelInstanceSO& levelInstance) const;  // the same sections in the same order
    const std::vector<Engine::Ref<Section::SectionController>>& PredefinedSections() const { return predefinedSections; }

private:
    std::vector<Engine::Ref<Section::SectionController>> predefinedSections;
};
class LevelTypeBonus : public LevelType {  // looks like the first bonus world
public:
    static void Describe(Engine::TypeBuilder<LevelTypeBonus>& type);
    Engine::Color LevelColor() const override { return {0, 1, 1, 1}; }
    UI::WorldProgressLevelIcon WorldProgressLevelIcon() const override { return UI::WorldProgressLevelIcon::Bonus; }
    std::string_view GetAnalyticsLevelTypeID() const override { return "bonus"; }
    Sections GenerateSections(const LevelSectionProvider& provider) const override;
    bool TryGetForcedVendor(const LevelSectionProvider& provider, Engine::Ref<Section::SectionController>& vendor) const override;
    bool TryGetWorldSkinOverride(SkinReference*& skin) const override;
};
class LevelTypeBoss : public LevelType {  // each boss once, then all in turn; the saves remember whose turn it is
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
