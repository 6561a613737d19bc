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
static bool IsSoundClip(const ValueType& type) { return type.Kind == ValueKind::Reference && type.DeclaredType == &TypeOf<SoundClip>(); }

SoundModel* SoundModel::Instance() { return LatestInstance().Get(); }

void SoundModel::Describe(TypeBuilder<SoundModel>& type) {
    type.Base<Component>()
        .Field<&SoundModel::_IgnoredProperties>("_IgnoredProperties")
        .Field<&SoundModel::_PropertyNames>("_PropertyNames")
        .Field<&SoundModel::_Paths>("_Paths");
}

void SoundModel::OnWake() {
    LatestInstance() = this;

    // Find all SoundClip fields of the derived class whose clips are loaded on demand.
    void* completeObject = dynamic_cast<void*>(this);  // the address of the derived object
    for (const LayoutEntry<Field>& field : GetType().LayoutOf(completeObject).Fields) {
        const std::string fieldName(field.Info->Name);
        const ValueType& valueType = field.Info->GetValueType();
        const bool isIgnored = std::ranges::count(_IgnoredProperties, fieldName) > 0;
        if (!IsSoundClip(valueType) || isIgnored) continue;

        const std::string* path = FindClipPath(fieldName);
        if (path) InsertPlaceholder(valueType, field.AddressIn(completeObject), *path);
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
