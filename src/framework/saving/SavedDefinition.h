#pragma once
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/content/Content.h"
#include "framework/core/EnhancedDataAsset.h"
#include "framework/core/GlobalData.h"
#include "framework/saving/SaveFormat.h"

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

template <class T> class DefinitionsConverter : public Engine::JsonConverter {
public:
    explicit DefinitionsConverter(IDefinitionsTranslatorOf<T>& translator) : _translator(translator) {}
    bool CanConvert(const Engine::Type& type) const override { return type.Is(Engine::TypeOf<T>()); }
    void WriteJson(Engine::JsonWriter& writer, const Engine::Object& asset) const override {
        writer.Text(Engine::Cast<ISavedDefinition>(&asset)->SaveID());
    }
    Engine::Object* ReadJson(Engine::JsonReader& reader) const override {
        return _translator.GetDefinition(reader.Take(Engine::JsonKind::Text).Text);
    }

private:
    IDefinitionsTranslatorOf<T>& _translator;
};

template <class T> class ADefinitionsTranslator : public Engine::DataAsset,
                                                  public virtual IDefinitionsTranslatorOf<T>,
                                                  public virtual Data::IGlobalDataRegisteredCallback,
                                                  public virtual Data::IGlobalDataUnregisteredCallback {
public:
    static void Describe(Engine::TypeBuilder<ADefinitionsTranslator>& type) {
        type.template Name<T>("Orvik.Saving.DefinitionTranslation.ADefinitionsTranslator")
            .template Base<DataAsset>()
            .template Field<&ADefinitionsTranslator::_Definitions>("_Definitions")
            .template Field<&ADefinitionsTranslator::_ThrowTranslationException>("_ThrowTranslationException");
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
    std::shared_ptr<Engine::JsonConverter> GetConverter() override {
        if (!_converter) _converter = std::make_shared<DefinitionsConverter<T>>(*this);
        return _converter;
    }

    void OnRegisteredInGlobalData() override { GlobalSaveSerializer().Serializer.AddConverter(GetConverter(), true); }
    void OnUnregisteredFromGlobalData() override { GlobalSaveSerializer().Serializer.RemoveConverter(*GetConverter()); }

protected:
    void OnEnable() override { OnRegisteredInGlobalData(); }
    void OnDisable() override { OnUnregisteredFromGlobalData(); }
    virtual T& CreateInvalidatedDefinition(std::string saveID) {
        T& placeholder = Engine::Content::Make<T>();
        placeholder.Invalidate(std::move(saveID));
        return placeholder;
    }

private:
    static T* Find(const std::vector<Engine::Ref<T>>& definitions, std::string_view saveID) {
        for (const Engine::Ref<T>& each : definitions)
            if (each && each->SaveID() == saveID) return each.Get();
        return nullptr;
    }

    std::vector<Engine::Ref<T>> _Definitions;
    std::unordered_map<std::string, Engine::Ref<T>> _invalidatedDefinitions;  // a made-up save may name very many
    std::shared_ptr<DefinitionsConverter<T>> _converter;
    std::mutex _lock;
    bool _ThrowTranslationException = false;
};

}  // namespace Orvik::Saving::DefinitionTranslation
