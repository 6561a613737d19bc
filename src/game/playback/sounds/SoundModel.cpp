#include "game/playback/sounds/SoundModel.h"

#include <algorithm>

#include "engine/audio/SoundClip.h"
#include "engine/content/Content.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"

using namespace Engine;

namespace Kelmar::Sound {

static Ref<SoundModel>& Latest() {
    static constinit ProcessState<Ref<SoundModel>> model;
    return *model;
}
SoundModel* SoundModel::Instance() { return Latest().Get(); }

void SoundModel::Describe(TypeBuilder<SoundModel>& type) {
    type.Base<Component>()
        .Field<&SoundModel::_IgnoredProperties>("_IgnoredProperties")
        .Field<&SoundModel::_PropertyNames>("_PropertyNames")
        .Field<&SoundModel::_Paths>("_Paths");
}

void SoundModel::OnWake() {
    Latest() = this;
    void* self = dynamic_cast<void*>(this);
    for (const LayoutEntry<Field>& field : GetType().LayoutOf(self).Fields) {
        const std::string name(field.Info->Name);
        const ValueType& value = field.Info->Value();
        const bool isSoundClip = value.Kind == ValueKind::Reference && value.DeclaredType == &TypeOf<SoundClip>();
        if (!isSoundClip || std::ranges::count(_IgnoredProperties, name) > 0) continue;
        const auto listed = std::ranges::find(_PropertyNames, name);
        const auto index = static_cast<std::size_t>(listed - _PropertyNames.begin());
        if (index >= _Paths.size()) continue;

        SoundClip& silence = Content::Make<SoundClip>();
        silence.SetName("empty");
        value.SetTarget(field.AddressIn(self), &silence);
        _placeholders.push_back({&silence, field.AddressIn(self), _Paths[index]});
    }
}

Ref<SoundClip> SoundModel::Inicialize(Ref<SoundClip> clip) {
    const auto found = std::ranges::find_if(
        _placeholders, [&](const Placeholder& placeholder) { return clip && placeholder.Silence.Get() == clip.Get(); });
    if (found == _placeholders.end()) return clip;
    const Ref<SoundClip> loaded = Content::Load<SoundClip>(found->Path);
    ValueTypeOf<Ref<SoundClip>>().SetTarget(found->FieldAddress, loaded.Get());
    _placeholders.erase(found);
    return loaded;
}

}  // namespace Kelmar::Sound
