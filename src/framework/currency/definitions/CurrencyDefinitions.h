#pragma once
#include <memory>

#include "framework/currency/definitions/CurrencySkin.h"
#include "framework/data/FieldWrappers.h"
#include "framework/saving/SavedDefinition.h"

namespace Orvik::Saving::Dirty {
class ISaveObjectDirty;
}
namespace Orvik::CurrencySystem {
class ICurrencyAmount;
namespace Pockets {
class ACurrencyPocket;
class ACurrencyPocketSO;
}  // namespace Pockets
}  // namespace Orvik::CurrencySystem
namespace Orvik::CurrencySystem::Definitions {

// A currency; saves refer to it by its UniqueID. Its titles, colours and sprites are those of its skin.
class ABaseCurrencyDefinition : public Saving::DefinitionTranslation::ASavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseCurrencyDefinition>& type);

    static ABaseCurrencyDefinition* FromSaveID(std::string_view saveID);  // uses CurrencyDefinitions; null without that asset
    template <class T> static T* FromSaveIDAs(std::string_view saveID) { return Engine::Cast<T>(FromSaveID(saveID)); }

    std::string SaveID() const override { return UniqueID; }
    Engine::Ref<ICurrencySkin> CurrencySkin() const;  // an empty skin if none is set
    void SetCurrencySkin(Engine::Ref<ICurrencySkin> skin) { _currencySkin.SetValue(skin); }

    bool TryGetSprite(Engine::Ref<CurrencySpriteID> id, Engine::Ref<Engine::Sprite>& sprite) const {
        return CurrencySkin()->TryGetSprite(id, sprite);
    }
    bool TryGetColor(Engine::Ref<CurrencyColorID> id, Engine::Color& color) const { return CurrencySkin()->TryGetColor(id, color); }
    bool TryGetSpriteName(Engine::Ref<CurrencySpriteNameID> id, std::string& name) const {
        return CurrencySkin()->TryGetSpriteName(id, name);
    }
    Engine::Ref<Engine::Sprite> GetSprite(Engine::Ref<CurrencySpriteID> id) const { return CurrencySkin()->GetSprite(id); }
    Engine::Color GetColor(Engine::Ref<CurrencyColorID> id) const { return CurrencySkin()->GetColor(id); }
    std::string GetSpriteName(Engine::Ref<CurrencySpriteNameID> id) const { return CurrencySkin()->GetSpriteName(id); }
    virtual std::string CurrencyTitle() const { return CurrencySkin()->CurrencyTitle(); }
    virtual std::string CurrencyDescription() const { return CurrencySkin()->CurrencyDescription(); }
    virtual std::string IncreaseSound() const { return CurrencySkin()->IncreasedSound(); }
    virtual std::string DecreasedSound() const { return CurrencySkin()->DecreasedSound(); }

    // Pockets of this currency (pockets/CurrencyPocket.h) are created either from a saved balance or as new ones. InitCurrencyPocket
    // returns null if the saved balance does not have the type that this currency needs.
    using SaveObject = Engine::Ref<Saving::Dirty::ISaveObjectDirty>;
    virtual bool CanInitializeFrom(const Pockets::ACurrencyPocketSO& currencyPocketSO) const = 0;
    virtual std::unique_ptr<Pockets::ACurrencyPocket> InitCurrencyPocket(std::shared_ptr<Pockets::ACurrencyPocketSO> currencyPocketSO,
                                                                         SaveObject saveObject) = 0;
    virtual std::unique_ptr<Pockets::ACurrencyPocket> CreateNewCurrencyPocket(SaveObject saveObject) = 0;
    virtual std::shared_ptr<ICurrencyAmount> GetEmptyCurrencyAmount() = 0;

    std::string UniqueID;

protected:
    void SetSaveID(std::string saveID) override { UniqueID = std::move(saveID); }

private:
    Orvik::Utils::DataAssetInterfaceField<ICurrencySkin> _currencySkin;
    mutable Engine::Ref<ICurrencySkin> _emptySkin;
};

template <class T> class ACurrencyDefinition : public ABaseCurrencyDefinition {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyDefinition>& type) {
        type.template Name<T>("Orvik.CurrencySystem.Definitions.ACurrencyDefinition")
            .template Base<ABaseCurrencyDefinition>()
            .template Field<&ACurrencyDefinition::InitialAmount>("InitialAmount");
    }
    bool CanInitializeFrom(const Pockets::ACurrencyPocketSO& currencyPocketSO) const override;
    std::unique_ptr<Pockets::ACurrencyPocket> InitCurrencyPocket(std::shared_ptr<Pockets::ACurrencyPocketSO> currencyPocketSO,
                                                                 SaveObject saveObject) override;
    std::unique_ptr<Pockets::ACurrencyPocket> CreateNewCurrencyPocket(SaveObject saveObject) override;
    std::unique_ptr<Pockets::ACurrencyPocket> CreateNewCurrencyPocket(SaveObject saveObject, T initialAmount);
    std::shared_ptr<ICurrencyAmount> GetEmptyCurrencyAmount() override;

    T InitialAmount{};  // what a player begins with
};
extern template class ACurrencyDefinition<int>;
extern template class ACurrencyDefinition<double>;

class CurrencyDefinitionInt : public ACurrencyDefinition<int> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionInt>& type);
};
class CurrencyDefinitionDouble : public ACurrencyDefinition<double> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitionDouble>& type);
};

// Settings asset with all currencies of the game. For an ID whose currency no longer exists, it creates a placeholder with int amounts.
class CurrencyDefinitions : public Saving::DefinitionTranslation::ADefinitionsTranslator<ABaseCurrencyDefinition> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitions>& type);

protected:
    ABaseCurrencyDefinition& CreateInvalidatedDefinition(std::string saveID) override;
};

}  // namespace Orvik::CurrencySystem::Definitions
