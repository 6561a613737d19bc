#include "engine/RegisterEngine.h"
#include "engine/content/Content.h"
#include "engine/core/TypeBuilder.h"
#include "engine/text/FontFile.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/text/TextCheck.h"

namespace Engine {

void RegisterTextTypes() {
    RegisterType<FontFile>();
    RegisterType<ALabel>();
    RegisterType<TextLabel>();
    RegisterType<OutlineEffect>();
    RegisterType<RichTextLabel>();
    RegisterType<LocalizedString>();
    RegisterType<LanguageTexts>();
    RegisterType<Localize>();
    Content::AddReader(".otf", &FontFile::Read);
    Content::AddReader(".ttf", &FontFile::Read);
    Content::AddCheck(&CheckTexts);
    Content::AddCheck(&CheckTerms);
}

}  // namespace Engine
