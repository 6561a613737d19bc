#pragma once
#include "engine/scene/Component.h"
#include "framework/ui/skins/GameFactoryReferences.h"

namespace Engine {
class SpriteRenderer;
}

// Components that give their own object what the build's skin has for a reference, once, when they wake. Without a skin or a value
// they change nothing.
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
        const TSkin* mine = Engine::Cast<TSkin>(Engine::ObjectOf(skin));
        return mine && GetBundle(*mine).TryGetValue(Reference(), value);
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

class GameFactoryColorSwitcher : public GameFactorySwitcher<Reference::GameFactoryColorReference> {  // a graphic, a sprite renderer or both
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
    Component* Target() const;
};
class GameFactorySpriteSwitcher
    : public GameFactorySwitcher<Reference::GameFactorySpriteReference> {  // an image, a sprite renderer or both
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;
    Component* Target();

private:
    Engine::SpriteRenderer* TargetSpriteRenderer();
    Engine::Ref<Engine::SpriteRenderer> _targetSpriteRenderer;
};
class GameFactoryLocalizeTermSwitcher : public GameFactorySwitcher<Reference::GameFactoryLocalizedStringReference> {
public:
    void SwitchByGameFactorySkin(Engine::Ref<GameFactorySkin> skin) override;  // a skin without the text empties the term
};
class GameFactoryTemplateSwitcher : public GameFactorySwitcher<Reference::GameFactoryTemplateReference> {  // in place of all children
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
