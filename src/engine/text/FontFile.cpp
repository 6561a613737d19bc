#include "engine/text/FontFile.h"
#include "engine/content/Content.h"
#include "engine/core/Type.h"

namespace Engine {

void FontFile::Describe(TypeBuilder<FontFile>&) {}

Object& FontFile::Read(std::string_view, std::string_view bytes) {
    auto& file = Content::Make<FontFile>();
    file._bytes = bytes;
    return file;
}

}  // namespace Engine
