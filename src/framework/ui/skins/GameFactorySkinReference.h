#pragma once
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/TypeBuilder.h"
#include "framework/data/SerializableDictionary.h"
#include "framework/ui/skins/GameFactory.h"

// The game can be built with different skins. A skin is an asset with values that can differ between the builds. For each kind of value, a
// skin has one bundle: a dictionary from references to values. References are assets, too. Code that needs a value of the current skin
// holds the reference to the value and calls Current().
namespace Orvik::GameFactory::Skin {

namespace Reference {
template <class TSkin, class TValue> class AGameFactorySkinReference;
}

namespace Utils {

class AGameFactorySkinUtilityBundle {
public:
    static void Describe(Engine::TypeBuilder<AGameFactorySkinUtilityBundle>&) {}
    virtual ~AGameFactorySkinUtilityBundle() = default;
};

template <class TSkin, class TValue> class AGameFactorySkinUtilityBundleOf : public AGameFactorySkinUtilityBundle {
public:
    using Reference = Skin::Reference::AGameFactorySkinReference<TSkin, TValue>;
    using Dictionary = Orvik::Utils::SerializableDictionary<Engine::Ref<Reference>, TValue>;

    static void Describe(Engine::TypeBuilder<AGameFactorySkinUtilityBundleOf>& type) {
        type.template Name<TValue>("Orvik.GameFactory.Skin.Utils.AGameFactorySkinUtilityBundle")
            .template Base<AGameFactorySkinUtilityBundle>()
            .template Field<&AGameFactorySkinUtilityBundleOf::_ValuesDictionary>("_ValuesDictionary");
    }

    const Dictionary& ValuesDictionary() const { return _ValuesDictionary; }
    void SetValuesDictionary(const Dictionary& values) { _ValuesDictionary = values; }

    virtual const Engine::Type& TypeOfReference() const = 0;
    virtual const AGameFactorySkinUtilityBundleOf& GetBundle(const TSkin& skin) const = 0;  // the skin's bundle for this kind of value
    // Returns false if the bundle has no value for the reference, or only a null Ref.
    virtual bool TryGetValue(const Reference* reference, TValue& value) const {
        const bool isFound = _ValuesDictionary.TryGetValue(const_cast<Reference*>(reference), value);
        if constexpr (Engine::RefTraits<TValue>::value) return isFound && value;
        return isFound;
    }
    virtual std::vector<Engine::Ref<Reference>> GetAllReferences() const { return _ValuesDictionary.Keys(); }

private:
    Dictionary _ValuesDictionary;
};

// A bundle whose keys are references of the class TReference.
template <class TReference> class GameFactorySkinUtilityBundle final
    : public AGameFactorySkinUtilityBundleOf<typename TReference::SkinType, typename TReference::ValueType> {
public:
    using Base = AGameFactorySkinUtilityBundleOf<typename TReference::SkinType, typename TReference::ValueType>;
    static void Describe(Engine::TypeBuilder<GameFactorySkinUtilityBundle>& type) {
        type.template Name<TReference>("Orvik.GameFactory.Skin.Utils.GameFactorySkinUtilityBundle").template Base<Base>();
    }
    const Engine::Type& TypeOfReference() const override { return Engine::TypeOf<TReference>(); }
    const Base& GetBundle(const typename TReference::SkinType& skin) const override { return TReference::BundleOf(skin); }
};

}  // namespace Utils

namespace Reference {

// The key of a value in the skins. The value is looked up in the current skin once and then cached. If the skin has no value for the
// reference, Current() returns TValue().
template <class TSkin, class TValue> class AGameFactorySkinReference : public Engine::DataAsset {
public:
    using SkinType = TSkin;
    using ValueType = TValue;
    using Bundle = Utils::AGameFactorySkinUtilityBundleOf<TSkin, TValue>;

    static void Describe(Engine::TypeBuilder<AGameFactorySkinReference>& type) {
        type.template Name<TValue>("Orvik.GameFactory.Skin.Reference.AGameFactorySkinReference").template Base<DataAsset>();
    }

    virtual const TValue& Current() const { return GetCurrent(); }
    virtual const Bundle& GetBundle(const TSkin& skin) const = 0;

    static TSkin* CurrentGameFactorySkin() { return GameFactory::GetCurrentSkin<TSkin>(); }
    bool HasCurrent() const {
        CacheCurrent();
        return _cachedHasValue;
    }
    const TValue& GetCurrent() const {
        CacheCurrent();
        return _current;
    }
    bool TryGetCurrent(TValue& value) const {
        value = GetCurrent();
        return _cachedHasValue;
    }
    operator const TValue&() const { return Current(); }

private:
    void CacheCurrent() const {
        if (_isCached) return;
        const TSkin* skin = CurrentGameFactorySkin();
        _cachedHasValue = skin && GetBundle(*skin).TryGetValue(this, _current);
        _isCached = true;
    }

    mutable TValue _current{};
    mutable bool _cachedHasValue = false, _isCached = false;
};

// Base class of all references. A derived class must define `static const Bundle& BundleOf(const TSkin&)`, which returns the skin's bundle
// for this class of references.
template <class TSelf, class TValue, class TSkin = GameFactorySkin> class GameFactorySkinReference
    : public AGameFactorySkinReference<TSkin, TValue> {
public:
    using typename AGameFactorySkinReference<TSkin, TValue>::Bundle;
    template <class T> static void Describe(Engine::TypeBuilder<T>& type) {
        type.template Base<AGameFactorySkinReference<TSkin, TValue>>();
    }
    const Bundle& GetBundle(const TSkin& skin) const override { return TSelf::BundleOf(skin); }
};

}  // namespace Reference

}  // namespace Orvik::GameFactory::Skin
