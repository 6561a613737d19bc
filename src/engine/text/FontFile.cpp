#include "engine/text/FontFile.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/text/FontFace.h"

namespace Engine {

void FontFile::Describe(TypeBuilder<FontFile>&) {}

Object& FontFile::Read(std::string_view, std::string_view bytes) {
    if (!FontFace(std::string(bytes)).IsUsable()) throw FormatError("the file is not a font, or it is damaged");
    auto& file = Content::Make<FontFile>();
    file._bytes = bytes;
    return file;
}

}  // namespace Engine
