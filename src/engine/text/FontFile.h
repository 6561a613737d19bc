#pragma once
#include <string>
#include "engine/core/Object.h"

namespace Engine {

// A font file (.otf or .ttf) from a content folder.
class FontFile : public Object {
public:
    static void Describe(TypeBuilder<FontFile>& type);
    static Object& Read(std::string_view path, std::string_view bytes);
    const std::string& Bytes() const { return _bytes; }

private:
    std::string _bytes;
};

}  // namespace Engine
