#pragma once
#include <functional>
#include <string>

#include "engine/audio/SoundName.h"
#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"
#include "engine/core/Type.h"
#include "engine/render/Sprite.h"
#include "engine/text/Localization.h"
#include "framework/data/SerializableDictionary.h"

// A currency skin defines the title, description, sounds, colours and sprites of a currency. Views look up the colours and sprites by ID.
// An ID is an asset without any data.
namespace Orvik::CurrencySystem::Definitions {

class ABaseVisualID : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ABaseVisualID>& type);
};
class CurrencyColorID : public ABaseVisualID {
public:
    static void Describe(Engine::TypeBuilder<CurrencyColorID>& type);
};
class CurrencySpriteID : public ABaseVisualID {
public:
    static void Describe(Engine::TypeBuilder<CurrencySpriteID>& type);
};
class CurrencySpriteNameID : public ABaseVisualID {  // selects a sprite that is shown inside a text
public:
    static void Describe(Engine::TypeBuilder<CurrencySpriteNameID>& type);
};

class ICurrencySkin {
public:
    virtual ~ICurrencySkin() = default;
    virtual std::string CurrencyTitle() const = 0;
    virtual std::string CurrencyDescription() const = 0;
    virtual std::string IncreasedSound() const = 0;
    virtual std::string DecreasedSound() const = 0;
    // If the skin has no entry for the ID, the Get functions return the default of the skin, and the TryGet functions return false and
    // reset their second parameter.
    virtual bool TryGetSprite(Engine::Ref<CurrencySpriteID> spriteID, Engine::Ref<Engine::Sprite>& sprite) const = 0;
    virtual bool TryGetColor(Engine::Ref<CurrencyColorID> colorID, Engine::Color& color) const = 0;
    virtual bool TryGetSpriteName(Engine::Ref<CurrencySpriteNameID> spriteNameID, std::string& spriteName) const = 0;
    virtual Engine::Ref<Engine::Sprite> GetSprite(Engine::Ref<CurrencySpriteID> spriteID) const = 0;
    virtual Engine::Color GetColor(Engine::Ref<CurrencyColorID> colorID) const = 0;
    virtual std::string GetSpriteName(Engine::Ref<CurrencySpriteNameID> spriteNameID) const = 0;
};

class ABaseCurrencySkin : public Engine::DataAsset, public virtual ICurrencySkin {
public:
    using ColorTable = Orvik::Utils::SerializableDictionary<Engine::Ref<CurrencyColorID>, Engine::Color>;
    using SpriteTable = Orvik::Utils::SerializableDictionary<Engine::Ref<CurrencySpriteID>, Engine::Ref<Engine::Sprite>>;
    using SpriteNameTable = Orvik::Utils::SerializableDictionary<Engine::Ref<CurrencySpriteNameID>, std::string>;

    static void Describe(Engine::TypeBuilder<ABaseCurrencySkin>& type);

    bool TryGetSprite(Engine::Ref<CurrencySpriteID> spriteID, Engine::Ref<Engine::Sprite>& sprite) const final;
    bool TryGetColor(Engine::Ref<CurrencyColorID> colorID, Engine::Color& color) const final;
    bool TryGetSpriteName(Engine::Ref<CurrencySpriteNameID> spriteNameID, std::string& spriteName) const final;
    Engine::Ref<Engine::Sprite> GetSprite(Engine::Ref<CurrencySpriteID> spriteID) const final;
    Engine::Color GetColor(Engine::Ref<CurrencyColorID> colorID) const final;
    std::string GetSpriteName(Engine::Ref<CurrencySpriteNameID> spriteNameID) const final;

    virtual Engine::Color DefaultColor() const = 0;
    virtual Engine::Ref<Engine::Sprite> DefaultSprite() const = 0;
    virtual std::string DefaultSpriteName() const = 0;
    virtual const ColorTable& Colors() const = 0;
    virtual const SpriteTable& Sprites() const = 0;
    virtual const SpriteNameTable& SpriteNames() const = 0;
};

class CurrencySkin : public ABaseCurrencySkin {
public:
    static void Describe(Engine::TypeBuilder<CurrencySkin>& type);

    std::string CurrencyTitle() const override { return _currencyTitle.ToText(); }
    std::string CurrencyDescription() const override { return _currencyDescription.ToText(); }
    std::string IncreasedSound() const override { return _increasedSound; }
    std::string DecreasedSound() const override { return _decreasedSound; }
    Engine::Color DefaultColor() const override { return _defaultColor; }
    Engine::Ref<Engine::Sprite> DefaultSprite() const override { return _defaultSprite; }
    std::string DefaultSpriteName() const override { return _defaultSpriteName; }
    const ColorTable& Colors() const override { return colors; }
    const SpriteTable& Sprites() const override { return sprites; }
    const SpriteNameTable& SpriteNames() const override { return _spriteNames; }

private:
    Engine::LocalizedString _currencyTitle, _currencyDescription;
    Engine::SoundName _increasedSound, _decreasedSound;
    Engine::Color _defaultColor{1, 0, 1, 1};  // magenta
    Engine::Ref<Engine::Sprite> _defaultSprite;
    std::string _defaultSpriteName = "missing";
    ColorTable colors;
    SpriteTable sprites;
    SpriteNameTable _spriteNames;
};

}  // namespace Orvik::CurrencySystem::Definitions
