#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"

namespace Orvik::LocalizationUtils {

// Builds texts with rich text tags. CachedBuilder() returns a shared instance. Begin each chain of calls on it with Reset(). Translate
// texts before the chain begins, because a translation may use the shared instance, too.
class RichTextBuilder {
public:
    RichTextBuilder() { _stringBuilder.reserve(40); }
    static RichTextBuilder& CachedBuilder();

    RichTextBuilder& Reset();
    RichTextBuilder& BeginBold() { return AddText("<b>"); }
    RichTextBuilder& EndBold() { return AddText("</b>"); }
    RichTextBuilder& BeginColor(std::string_view hex);
    RichTextBuilder& BeginColorRGB(Engine::Color color);
    RichTextBuilder& BeginColorRGBA(Engine::Color color);
    RichTextBuilder& EndColor() { return AddText("</color>"); }
    RichTextBuilder& AddTextSprite(std::string_view name);
    RichTextBuilder& AddTextHexColoredSprite(std::string_view name, std::string_view hex);
    RichTextBuilder& AddTextColoredRGBSprite(std::string_view name, Engine::Color color);
    RichTextBuilder& AddTextColoredRGBASprite(std::string_view name, Engine::Color color);
    RichTextBuilder& AddText(std::string_view text);
    std::string Export(bool clear);  // returns the text; if `clear` is true, the builder is empty afterwards

private:
    std::string _stringBuilder;
};

std::string ToHexRGB(Engine::Color color);   // for example "FFC933"
std::string ToHexRGBA(Engine::Color color);  // for example "FFC933FF"

}  // namespace Orvik::LocalizationUtils
