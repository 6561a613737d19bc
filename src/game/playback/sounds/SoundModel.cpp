#include "game/playback/sounds/SoundModel.h"

#include <algorithm>

#include "engine/audio/SoundClip.h"
#include "engine/content/Content.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::Sound {

static Ref<SoundModel>& LatestInstance() {
    static constinit Resettable<Ref<SoundModel>> model;
    return *model;
}

struct SoundClipField {
    std::string Name;
    const ValueType& Type;
    void* Address;
};
static bool IsSoundClip(const ValueType& type) { return type.Kind == ValueKind::Reference && type.DeclaredType == &TypeOf<SoundClip>(); }
// Returns all SoundClip fields of the model, including the fields that its derived class declares.
static std::vector<SoundClipField> SoundClipFieldsOf(SoundModel& model) {
    // dynamic_cast<void*> returns the address of the whole object, of which SoundModel is only a part.
    void* wholeObject = dynamic_cast<void*>(&model);
    std::vector<SoundClipField> soundClipFields;
    for (const LayoutEntry<Field>& field : model.GetType().LayoutOf(wholeObject).Fields) {
        const ValueType& type = field.Info->GetValueType();
        if (IsSoundClip(type)) soundClipFields.push_back({std::string(field.Info->Name), type, field.AddressIn(wholeObject)});
    }
    return soundClipFields;
}

SoundModel* SoundModel::Instance() { return LatestInstance().Get(); }

void SoundModel::Describe(TypeBuilder<SoundModel>& type) {
    type.Base<Component>()
        .Field<&SoundModel::_IgnoredProperties>("_IgnoredProperties")
        .Field<&SoundModel::_PropertyNames>("_PropertyNames")
        .Field<&SoundModel::_Paths>("_Paths");
}

void SoundModel::OnWake() {
    LatestInstance() = this;

    // A clip with a path is loaded on demand, unless its field is ignored. Until then, the field contains a placeholder.
    for (const SoundClipField& field : SoundClipFieldsOf(*this)) {
        const bool isIgnored = std::ranges::count(_IgnoredProperties, field.Name) > 0;
        const std::string* clipPath = FindClipPath(field.Name);
        if (clipPath && !isIgnored) InsertPlaceholder(field.Type, field.Address, *clipPath);
    }
}
void SoundModel::InsertPlaceholder(const ValueType& fieldType, void* fieldAddress, const std::string& clipPath) {
    // Put a silent placeholder into the field. Inicialize() replaces it with the real clip.
    SoundClip& silence = Content::Make<SoundClip>();
    silence.SetName("empty");
    fieldType.SetTarget(fieldAddress, &silence);
    _placeholders.push_back({&silence, fieldAddress, clipPath});
}

const std::string* SoundModel::FindClipPath(const std::string& fieldName) const {
    const auto foundName = std::ranges::find(_PropertyNames, fieldName);
    const auto pathIndex = static_cast<std::size_t>(foundName - _PropertyNames.begin());
    return pathIndex < _Paths.size() ? &_Paths[pathIndex] : nullptr;
}

Ref<SoundClip> SoundModel::Inicialize(Ref<SoundClip> clip) {
    const auto isPlaceholderOfClip = [&](const Placeholder& placeholder) { return clip && placeholder.Silence.Get() == clip.Get(); };
    const auto placeholder = std::ranges::find_if(_placeholders, isPlaceholderOfClip);
    if (placeholder == _placeholders.end()) return clip;

    const Ref<SoundClip> loadedClip = Content::Load<SoundClip>(placeholder->Path);
    ValueTypeOf<Ref<SoundClip>>().SetTarget(placeholder->FieldAddress, loadedClip.Get());
    _placeholders.erase(placeholder);
    return loadedClip;
}

}  // namespace Kelmar::Sound
