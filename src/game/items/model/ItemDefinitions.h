#pragma once
#include <array>

#include "engine/core/MathTypes.h"
#include "framework/data/FieldWrappers.h"
#include "framework/saving/SavedDefinition.h"
#include "framework/ui/localization/LocalizableString.h"

namespace Engine {
class SceneObject;
}

// The common base classes of item definitions. There are three kinds of items: weapons, outfits and colours.
namespace Kelmar::Items::_Common {

enum class RewardRarity : int { Common = 0, Rare = 1 };
inline std::array<Engine::EnumName, 2> EnumNames(RewardRarity) { return {{{"Common", 0}, {"Rare", 1}}}; }

class BaseDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<BaseDefinition>& type);
    const Orvik::LocalizationUtils::LocalizableString& DisplayName() const { return displayName; }

private:
    Orvik::LocalizationUtils::LocalizableString displayName;
};

class ItemCategory : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ItemCategory>& type);
    const Orvik::LocalizationUtils::LocalizableString& Title() const { return title; }
    RewardRarity Rarity() const { return _Rarity; }

private:
    Orvik::LocalizationUtils::LocalizableString title;
    RewardRarity _Rarity = RewardRarity::Common;
};

// Implemented by item definitions that have a rarity. All other items count as common.
class IHasRarity {
public:
    virtual ~IHasRarity() = default;
    virtual RewardRarity Rarity() const = 0;
};

class AItemDefinition : public BaseDefinition {
public:
    static void Describe(Engine::TypeBuilder<AItemDefinition>& type);
    Engine::Vec3 ThumbnailRotationOverride() const;  // Euler angles in degrees; zero if there is no override
    // Returns the template of the object that the thumbnail shows, or null if no thumbnail is rendered for the item.
    virtual Engine::Ref<Engine::SceneObject> GetThumbnailTemplate() const = 0;
    virtual ItemCategory* Category() const = 0;
    virtual std::string ItemTypeIDForAnalytics() const = 0;

private:
    Orvik::Utils::ToggleableField<Engine::Vec3> thumbnailRotationOverride{{}, false};
};

template <class TCategory> class ItemDefinitionOf : public AItemDefinition {
public:
    static void Describe(Engine::TypeBuilder<ItemDefinitionOf>& type) {
        type.template Name<TCategory>("Kelmar.Items._Common.ItemDefinition")
            .template Base<AItemDefinition>()
            .template Field<&ItemDefinitionOf::category>("category");
    }
    TCategory* Category() const override { return category.Get(); }

private:
    Engine::Ref<TCategory> category;
};

template <class T> class AItemDefinitionsTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<T> {
public:
    static void Describe(Engine::TypeBuilder<AItemDefinitionsTranslator>& type) {
        type.template Name<T>("Kelmar.Items._Common.AItemDefinitionsTranslator")
            .template Base<Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<T>>()
            .template Field<&AItemDefinitionsTranslator::_defaultItem>("_defaultItem");
    }
    Engine::Ref<T> DefaultItem() const { return _defaultItem; }

private:
    Engine::Ref<T> _defaultItem;
};
class ItemCategoriesTranslator : public AItemDefinitionsTranslator<ItemCategory> {
public:
    static void Describe(Engine::TypeBuilder<ItemCategoriesTranslator>& type) { type.Base<AItemDefinitionsTranslator>(); }
};

}  // namespace Kelmar::Items::_Common
