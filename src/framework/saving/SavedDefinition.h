#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "framework/core/EnhancedDataAsset.h"
#include "framework/core/GlobalData.h"

namespace Engine {
class JsonConverter;
}

// Authored definitions that saves refer to. A file holds the definition's save id; a translator, one for each family, finds the
// definition again. An id that exists no more gives a placeholder with that id, so that the next save writes it back.
namespace Orvik::Saving::DefinitionTranslation {

class ISavedDefinition {
public:
    virtual ~ISavedDefinition() = default;
    virtual std::string SaveID() const = 0;
    virtual bool IsValid() const = 0;  // false: a placeholder
    virtual void Invalidate(std::string setSaveID) = 0;
};

class ASavedDefinition : public Core::Data::EnhancedDataAsset, public virtual ISavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ASavedDefinition>& type) { type.Base<EnhancedDataAsset>(); }
    bool IsValid() const override { return _isValid; }
    void Invalidate(std::string setSaveID) override {
        SetSaveID(std::move(setSaveID));
        _isValid = false;
    }
    std::string ToText() const { return Name() + " [" + SaveID() + "]"; }

protected:
    virtual void SetSaveID(std::string saveID) = 0;

private:
    bool _isValid = true;
};

class SavedDefinition : public ASavedDefinition {  // the usual base
public:
    static void Describe(Engine::TypeBuilder<SavedDefinition>& type) {
        type.Base<ASavedDefinition>().Field<&SavedDefinition::_uniqueID>("_uniqueID");
    }
    const std::string& UniqueID() const { return _uniqueID; }
    std::string SaveID() const override { return _uniqueID; }

protected:
    void SetSaveID(std::string saveID) override { _uniqueID = std::move(saveID); }

private:
    std::string _uniqueID;
};

class IDefinitionsTranslator {
public:
    virtual ~IDefinitionsTranslator() = default;
    virtual std::shared_ptr<Engine::JsonConverter> GetConverter() = 0;
};
template <class T> class IDefinitionsTranslatorOf : public virtual IDefinitionsTranslator {
public:
    virtual const std::vector<Engine::Ref<T>>& Definitions() const = 0;
    virtual T* GetDefinition(std::string_view saveID) = 0;
};

// Registers the family's converter with the saves, as long as it is enabled or part of the global data.
class ADefinitionsTranslatorBase : public Engine::DataAsset,
                                   public virtual IDefinitionsTranslator,
                                   public virtual Data::IGlobalDataRegisteredCallback,
                                   public virtual Data::IGlobalDataUnregisteredCallback {
public:
    std::shared_ptr<Engine::JsonConverter> GetConverter() override;
    void OnRegisteredInGlobalData() override;
    void OnUnregisteredFromGlobalData() override;
    virtual const Engine::Type& DefinitionType() const = 0;
    virtual Engine::Object* FindDefinition(std::string_view saveID) = 0;  // as GetDefinition
    virtual std::vector<Engine::Object*> AllDefinitions() const = 0;

protected:
    static void TellGaps(const std::vector<std::size_t>& gaps);
    void OnEnable() override { OnRegisteredInGlobalData(); }
    void OnDisable() override { OnUnregisteredFromGlobalData(); }

private:
    std::shared_ptr<Engine::JsonConverter> _converter;
};

// Part of the check of all content: each definition of a family is listed by its translator and has a save id of its own.
void CheckDefinitions(const Engine::Object& object, std::vector<std::string>& faults);

template <class T> class ADefinitionsTranslator : public ADefinitionsTranslatorBase, public virtual IDefinitionsTranslatorOf<T> {
public:
    static void Describe(Engine::TypeBuilder<ADefinitionsTranslator>& type) {
        type.template Name<T>("Orvik.Saving.DefinitionTranslation.ADefinitionsTranslator")
            .template Base<DataAsset>()
            .template Field<&ADefinitionsTranslator::_Definitions>("_Definitions")
            .template Field<&ADefinitionsTranslator::_ThrowTranslationException>("_ThrowTranslationException")
            .template AfterFill<&ADefinitionsTranslator::LeaveOutGaps>();
    }

    const std::vector<Engine::Ref<T>>& Definitions() const override { return _Definitions; }
    T* GetDefinition(std::string_view saveID) override {  // also on the thread that loads a save
        if (T* definition = Find(_Definitions, saveID)) return definition;
        if (_ThrowTranslationException)
            throw Engine::KeyNotFoundError("[" + std::string(GetType().ShortName()) + "] GetDefinition - definition with id '" +
                                           std::string(saveID) + "' not found!");
        const std::lock_guard lock(_lock);
        Engine::Ref<T>& placeholder = _invalidatedDefinitions[std::string(saveID)];
        if (!placeholder) placeholder = &CreateInvalidatedDefinition(std::string(saveID));
        return placeholder.Get();
    }
    template <class TSub> bool TryGetDefinition(std::string_view saveID, TSub*& definition) const {
        definition = nullptr;
        for (const Engine::Ref<T>& each : _Definitions)
            if (each && each->SaveID() == saveID && (definition = Engine::Cast<TSub>(each.Get()))) return true;
        return false;
    }
    const Engine::Type& DefinitionType() const override { return Engine::TypeOf<T>(); }
    Engine::Object* FindDefinition(std::string_view saveID) override { return GetDefinition(saveID); }
    std::vector<Engine::Object*> AllDefinitions() const override {
        std::vector<Engine::Object*> all;
        for (const Engine::Ref<T>& each : _Definitions)
            if (each) all.push_back(each.Get());
        return all;
    }

protected:
    virtual T& CreateInvalidatedDefinition(std::string saveID) {
        T& placeholder = Engine::Content::Make<T>();
        placeholder.Invalidate(std::move(saveID));
        return placeholder;
    }

private:
    void LeaveOutGaps() {  // nobody who walks the definitions has to expect one
        std::vector<std::size_t> gaps;
        for (std::size_t i = 0; i < _Definitions.size(); ++i)
            if (!_Definitions[i]) gaps.push_back(i);
        std::erase(_Definitions, Engine::Ref<T>());
        TellGaps(gaps);
    }
    static T* Find(const std::vector<Engine::Ref<T>>& definitions, std::string_view saveID) {
        for (const Engine::Ref<T>& each : definitions)
            if (each && each->SaveID() == saveID) return each.Get();
        return nullptr;
    }

    std::vector<Engine::Ref<T>> _Definitions;
    std::unordered_map<std::string, Engine::Ref<T>> _invalidatedDefinitions;  // a made-up save may name very many
    std::mutex _lock;
    bool _ThrowTranslationException = false;
};

}  // namespace Orvik::Saving::DefinitionTranslation
