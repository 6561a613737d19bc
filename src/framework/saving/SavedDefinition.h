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

// Save files can refer to definitions by their save IDs. A translator is an asset that lists the definitions of one type and finds them by
// save ID. For an unknown ID, the translator returns a placeholder with this ID, or throws an error if _ThrowTranslationException is true.
namespace Orvik::Saving::DefinitionTranslation {

class ISavedDefinition {
public:
    virtual ~ISavedDefinition() = default;
    virtual std::string SaveID() const = 0;
    virtual bool IsValid() const = 0;                 // returns false for a placeholder
    virtual void Invalidate(std::string saveID) = 0;  // turns this object into a placeholder
};

class ASavedDefinition : public Core::Data::EnhancedDataAsset, public virtual ISavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ASavedDefinition>& type) { type.Base<EnhancedDataAsset>(); }
    bool IsValid() const override { return _isValid; }
    void Invalidate(std::string saveID) override {
        SetSaveID(std::move(saveID));
        _isValid = false;
    }
    std::string ToText() const { return Name() + " [" + SaveID() + "]"; }

protected:
    virtual void SetSaveID(std::string saveID) = 0;

private:
    bool _isValid = true;
};

class SavedDefinition : public ASavedDefinition {  // a definition with a save ID from its content file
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

// Converts definitions to save IDs in JSON. The global serializer uses a translator that is enabled or registered in GlobalData.
class ADefinitionsTranslatorBase : public Engine::DataAsset,
                                   public virtual IDefinitionsTranslator,
                                   public virtual Data::IGlobalDataRegisteredCallback,
                                   public virtual Data::IGlobalDataUnregisteredCallback {
public:
    std::shared_ptr<Engine::JsonConverter> GetConverter() override;
    void OnRegisteredInGlobalData() override;
    void OnUnregisteredFromGlobalData() override;
    virtual const Engine::Type& DefinitionType() const = 0;
    virtual Engine::Object* GetDefinitionObject(std::string_view saveID) = 0;  // the same as GetDefinition(), but returns an Object
    virtual std::vector<Engine::Object*> AllDefinitions() const = 0;

protected:
    static void ThrowIfNotEmpty(const std::vector<std::size_t>& emptyEntryIndices);
    void OnEnable() override { OnRegisteredInGlobalData(); }
    void OnDisable() override { OnUnregisteredFromGlobalData(); }

private:
    std::shared_ptr<Engine::JsonConverter> _converter;
};

// If the object is a translator, adds errors for definitions that the translator does not list, and for missing or duplicate save IDs.
void CheckDefinitions(const Engine::Object& object, std::vector<std::string>& errors);

template <class T> class ADefinitionsTranslator : public ADefinitionsTranslatorBase, public virtual IDefinitionsTranslatorOf<T> {
public:
    static void Describe(Engine::TypeBuilder<ADefinitionsTranslator>& type) {
        type.template Name<T>("Orvik.Saving.DefinitionTranslation.ADefinitionsTranslator")
            .template Base<DataAsset>()
            .template Field<&ADefinitionsTranslator::_Definitions>("_Definitions")
            .template Field<&ADefinitionsTranslator::_ThrowTranslationException>("_ThrowTranslationException")
            .template AfterFieldsLoaded<&ADefinitionsTranslator::RemoveEmptyEntries>();
    }

    const std::vector<Engine::Ref<T>>& Definitions() const override { return _Definitions; }
    T* GetDefinition(std::string_view saveID) override {  // also called on the worker threads that load save files
        if (T* definition = Find(_Definitions, saveID)) return definition;
        if (_ThrowTranslationException)
            throw Engine::KeyNotFoundError("[" + std::string(GetType().ShortName()) + "] GetDefinition - definition with id '" +
                                           std::string(saveID) + "' not found!");
        const std::lock_guard lock(_lock);
        Engine::Ref<T>& placeholder = _placeholders[std::string(saveID)];
        if (!placeholder) placeholder = &CreateInvalidatedDefinition(std::string(saveID));
        return placeholder.Get();
    }
    template <class TSub> bool TryGetDefinition(std::string_view saveID, TSub*& definition) const {
        definition = nullptr;
        for (const Engine::Ref<T>& candidate : _Definitions) {
            const bool hasSaveID = candidate && candidate->SaveID() == saveID;
            if (hasSaveID) definition = Engine::Cast<TSub>(candidate.Get());
            if (definition) return true;
        }
        return false;
    }
    const Engine::Type& DefinitionType() const override { return Engine::TypeOf<T>(); }
    Engine::Object* GetDefinitionObject(std::string_view saveID) override { return GetDefinition(saveID); }
    std::vector<Engine::Object*> AllDefinitions() const override {
        std::vector<Engine::Object*> definitions;
        for (const Engine::Ref<T>& definition : _Definitions)
            if (definition) definitions.push_back(definition.Get());
        return definitions;
    }

protected:
    virtual T& CreateInvalidatedDefinition(std::string saveID) {
        T& placeholder = Engine::Content::Make<T>();
        placeholder.Invalidate(std::move(saveID));
        return placeholder;
    }

private:
    void RemoveEmptyEntries() {  // throws an error that lists the removed entries, if there are any
        std::vector<std::size_t> emptyEntryIndices;
        for (std::size_t i = 0; i < _Definitions.size(); ++i)
            if (!_Definitions[i]) emptyEntryIndices.push_back(i);
        std::erase(_Definitions, Engine::Ref<T>());
        ThrowIfNotEmpty(emptyEntryIndices);
    }
    static T* Find(const std::vector<Engine::Ref<T>>& definitions, std::string_view saveID) {
        for (const Engine::Ref<T>& definition : definitions)
            if (definition && definition->SaveID() == saveID) return definition.Get();
        return nullptr;
    }

    std::vector<Engine::Ref<T>> _Definitions;
    // The placeholders that GetDefinition() has created for unknown save IDs.
    std::unordered_map<std::string, Engine::Ref<T>> _placeholders;
    std::mutex _lock;
    bool _ThrowTranslationException = false;
};

}  // namespace Orvik::Saving::DefinitionTranslation
