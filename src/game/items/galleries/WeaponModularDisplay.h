#pragma once
#include "framework/view/ModularDisplay.h"
#include "game/items/galleries/WeaponThumbnailDisplay.h"
#include "game/items/kinds/WeaponItem.h"

namespace Engine {
class Button;
class RichTextLabel;
}  // namespace Engine
namespace Kelmar::UI {
class ToggleStatesBar;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

// Cards that describe a weapon. A card consists of a WeaponModularDisplay, which holds the weapon, and of modules.
namespace Kelmar::Items::Weapons::View {
using WeaponRef = Engine::Ref<WeaponItem>;

class WeaponModularDisplay : public Orvik::View::AModularDisplay<WeaponRef> {
public:
    static void Describe(Engine::TypeBuilder<WeaponModularDisplay>& type) { type.Base<AModularDisplay>(); }
};

class WeaponNameDisplayModule : public Orvik::View::AModularDisplayElement<WeaponRef> {
public:
    static void Describe(Engine::TypeBuilder<WeaponNameDisplayModule>& type);

protected:
    void OnLinkedDataChanged(const WeaponRef& weapon) override;

private:
    Engine::Ref<Engine::RichTextLabel> nameText;
};

class WeaponStatsDisplayModule : public Orvik::View::AModularDisplayElement<WeaponRef> {
public:
    static void Describe(Engine::TypeBuilder<WeaponStatsDisplayModule>& type);

protected:
    void OnLinkedDataChanged(const WeaponRef& weapon) override;

private:
    Engine::Ref<UI::ToggleStatesBar> damageBar, magazineBar, rateBar;
};

// Two arrow buttons that select the previous or next skin that the player owns for the weapon.
class WeaponSkinSelectorDisplayModule : public Orvik::View::AModularDisplayElement<WeaponRef> {
public:
    static void Describe(Engine::TypeBuilder<WeaponSkinSelectorDisplayModule>& type);
    void OffsetSkinSelectionBy(int indexOffset);  // wraps around at both ends

protected:
    void OnShow() override;
    void OnLinkedDataChanged(const WeaponRef& weapon) override;

private:
    void OnPreviousClicked() { OffsetSkinSelectionBy(-1); }
    void OnNextClicked() { OffsetSkinSelectionBy(1); }

    Engine::Ref<Engine::Button> _ButtonPrev, _ButtonNext;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _AvailableStateToggle;
    WeaponRef LinkedWeapon;
};

// Base of modules that depend on the active skin of the weapon. Refresh() is called whenever the skin may have changed.
class AWeaponSkinModule : public Orvik::View::AModularDisplayElement<WeaponRef> {
public:
    static void Describe(Engine::TypeBuilder<AWeaponSkinModule>& type) { type.Base<AModularDisplayElement>(); }

protected:
    void OnLinkedDataChanged(const WeaponRef& weapon) override;
    virtual void Refresh() = 0;

    WeaponRef LinkedItem;
};
class WeaponThumbnailDisplayModule : public AWeaponSkinModule, public AWeaponThumbnailDisplay {
public:
    static void Describe(Engine::TypeBuilder<WeaponThumbnailDisplayModule>& type);

protected:
    void Refresh() override;
};
class ActiveWeaponSkinNameDisplayModule : public AWeaponSkinModule {
public:
    static void Describe(Engine::TypeBuilder<ActiveWeaponSkinNameDisplayModule>& type);
    static std::string GetActiveSkinName(const WeaponItem* weapon);

protected:
    void Refresh() override;

private:
    Engine::Ref<Engine::RichTextLabel> _NameDisplay;
};

}  // namespace Kelmar::Items::Weapons::View
