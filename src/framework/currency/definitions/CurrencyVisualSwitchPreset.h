#pragma once
#include <functional>

#include "engine/core/TypeBuilder.h"

namespace Orvik::CurrencySystem::Utils {

// Defines which colour or sprite of a currency skin a UI element shows: `updatedObject` is the element, and `visualId` selects the colour
// or sprite. Two presets for the same element count as equal.
template <class TObject, class TVisualID> class CurrencyVisualSwitchPreset {
public:
    static void Describe(Engine::TypeBuilder<CurrencyVisualSwitchPreset>& type) {
        type.Name("Orvik.CurrencySystem.Utils.CurrencyVisualSwitchPreset")
            .template Field<&CurrencyVisualSwitchPreset::enabled>("enabled")
            .template Field<&CurrencyVisualSwitchPreset::updatedObject>("updatedObject")
            .template Field<&CurrencyVisualSwitchPreset::visualId>("visualId");
    }
    CurrencyVisualSwitchPreset() = default;
    CurrencyVisualSwitchPreset(Engine::Ref<TObject> object, Engine::Ref<TVisualID> id, bool isEnabled = true)
        : enabled(isEnabled), updatedObject(object), visualId(id) {}

    bool Enabled() const { return enabled; }
    Engine::Ref<TObject> UpdatedObject() const { return updatedObject; }
    Engine::Ref<TVisualID> VisualId() const { return visualId; }
    bool operator==(const CurrencyVisualSwitchPreset& other) const { return updatedObject == other.updatedObject; }

private:
    bool enabled = true;
    Engine::Ref<TObject> updatedObject;
    Engine::Ref<TVisualID> visualId;
};

}  // namespace Orvik::CurrencySystem::Utils

template <class TObject, class TVisualID> struct std::hash<Orvik::CurrencySystem::Utils::CurrencyVisualSwitchPreset<TObject, TVisualID>> {
    std::size_t operator()(const Orvik::CurrencySystem::Utils::CurrencyVisualSwitchPreset<TObject, TVisualID>& preset) const noexcept {
        return std::hash<Engine::Ref<TObject>>()(preset.UpdatedObject());
    }
};
