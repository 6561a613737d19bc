#pragma once
#include <string>
#include "engine/core/Object.h"

namespace Engine {

// The bytes of a font file (".otf", ".ttf") of the content.
class FontFile : public Object {
public:
    static void Describe(TypeBuilder<FontFile>& type);
    static Object& Read(std::string_view path, std::string_view bytes);
    const std::string& Bytes() const { return _bytes; }

private:
    std::string _bytes;
};

}  // namespace Engine
