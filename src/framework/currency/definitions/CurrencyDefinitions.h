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

// A currency of the game, such as coins. Save files refer to a currency by its UniqueID. Its skin defines its title, description, sounds,
// colours and sprites.
class ABaseCurrencyDefinition : public Saving::DefinitionTranslation::ASavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseCurrencyDefinition>& type);

    // Returns the currency with this ID, or a placeholder if the ID is unknown. Returns null if the game has no CurrencyDefinitions asset.
    static ABaseCurrencyDefinition* FromSaveID(std::string_view saveID);
    template <class T> static T* FromSaveIDAs(std::string_view saveID) { return Engine::Cast<T>(FromSaveID(saveID)); }

    std::string SaveID() const override { return UniqueID; }
    Engine::Ref<ICurrencySkin> CurrencySkin() const;  // a placeholder skin if the currency has no skin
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

    // A pocket contains the balance of a currency in a wallet (pockets/CurrencyPocket.h).
    using SaveObject = Engine::Ref<Saving::Dirty::ISaveObjectDirty>;
    // Returns false if the saved balance has the wrong type for this currency.
    virtual bool CanInitializeFrom(const Pockets::ACurrencyPocketSO& currencyPocketSO) const = 0;
    // Creates a pocket for a saved balance. Returns null if CanInitializeFrom() returns false.
    virtual std::unique_ptr<Pockets::ACurrencyPocket> InitCurrencyPocket(std::shared_ptr<Pockets::ACurrencyPocketSO> currencyPocketSO,
                                                                         SaveObject saveObject) = 0;
    // Creates a pocket with the initial amount of the currency.
    virtual std::unique_ptr<Pockets::ACurrencyPocket> CreateNewCurrencyPocket(SaveObject saveObject) = 0;
    virtual std::shared_ptr<ICurrencyAmount> GetEmptyCurrencyAmount() = 0;

    std::string UniqueID;

protected:
    void SetSaveID(std::string saveID) override { UniqueID = std::move(saveID); }

private:
    void CreatePlaceholderSkin() const;  // also logs an error, unless the currency has been removed from the game

    Orvik::Utils::DataAssetInterfaceField<ICurrencySkin> _currencySkin;
    mutable Engine::Ref<ICurrencySkin> _placeholderSkin;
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

    T InitialAmount{};  // balance of a new pocket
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

// The asset that lists all currencies of the game and finds them by their ID. If a save file contains the ID of a currency that no longer
// exists, this asset creates a placeholder currency with int amounts.
class CurrencyDefinitions : public Saving::DefinitionTranslation::ADefinitionsTranslator<ABaseCurrencyDefinition> {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDefinitions>& type);

protected:
    ABaseCurrencyDefinition& CreateInvalidatedDefinition(std::string saveID) override;
};

}  // namespace Orvik::CurrencySystem::Definitions
