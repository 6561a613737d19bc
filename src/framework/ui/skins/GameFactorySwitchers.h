#pragma once
#include "engine/scene/Component.h"
#include "framework/ui/skins/GameFactoryReferences.h"

namespace Engine {
class SpriteRenderer;
}

// Components that apply a value of the current skin to their scene object when they wake. Without a current skin, the components change
// nothing.
namespace Orvik::GameFactory::Skin::Switchers {

class AGameFactorySwitcher : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGameFactorySwitcher>& type);
    virtual void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) = 0;

protected:
    void OnWake() override;
};

template <class TSkin, class TValue> class AGameFactorySwitcherOf : public AGameFactorySwitcher {
public:
    using SkinReference = Reference::AGameFactorySkinReference<TSkin, TValue>;
    static void Describe(Engine::TypeBuilder<AGameFactorySwitcherOf>& type) {
        type.template Name<TValue>("Orvik.GameFactory.Skin.Switchers.AGameFactorySwitcher").template Base<AGameFactorySwitcher>();
    }
    virtual SkinReference* Reference() const = 0;
    virtual const typename SkinReference::Bundle& GetBundle(const TSkin& skin) const = 0;

protected:
    bool TryGetValue(Engine::Ref<GameFactorySkin> skin, TValue& value) const {
        const TSkin* typedSkin = Engine::Cast<TSkin>(Engine::ObjectOf(skin));
        return typedSkin && GetBundle(*typedSkin).TryGetValue(Reference(), value);
    }
};

template <class TReference> class GameFactorySwitcher
    : public AGameFactorySwitcherOf<typename TReference::SkinType, typename TReference::ValueType> {
public:
    template <class T> static void Describe(Engine::TypeBuilder<T>& type) {
        type.template Base<AGameFactorySwitcherOf<typename TReference::SkinType, typename TReference::ValueType>>()
            .template Field<&T::_Reference>("_Reference");
    }
    TReference* Reference() const override { return _Reference.Get(); }
    const typename TReference::Bundle& GetBundle(const typename TReference::SkinType& skin) const override {
        return TReference::BundleOf(skin);
    }

protected:
    Engine::Ref<TReference> _Reference;
};

// Sets the colour of the graphic and the sprite renderer on the same scene object. Both are optional.
class GameFactoryColorSwitcher : public GameFactorySwitcher<Reference::GameFactoryColorReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
    Component* Target() const;
};
// Sets the sprite of the image and the sprite renderer on the same scene object. Both are optional.
class GameFactorySpriteSwitcher : public GameFactorySwitcher<Reference::GameFactorySpriteReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
    Component* Target();

private:
    Engine::SpriteRenderer* TargetSpriteRenderer();
    Engine::Ref<Engine::SpriteRenderer> _targetSpriteRenderer;
};
// Sets the term of the Localize component on the same scene object, or clears the term if the skin has no value.
class GameFactoryLocalizeTermSwitcher : public GameFactorySwitcher<Reference::GameFactoryLocalizedStringReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
};
// Replaces all children of the scene object with a copy of the template.
class GameFactoryTemplateSwitcher : public GameFactorySwitcher<Reference::GameFactoryTemplateReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
    bool HasMoreChildren() const;
};
class GameFactoryRectTransformSwitcher : public GameFactorySwitcher<Reference::GameFactoryRectTransformReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
};
class GameFactoryTransformSwitcher : public GameFactorySwitcher<Reference::GameFactoryTransformReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
};

}  // namespace Orvik::GameFactory::Skin::Switchers
