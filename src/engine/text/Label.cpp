#include "engine/text/Label.h"
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Fonts.h"

namespace Engine {

namespace {

// Sizes in em.
constexpr float maximumOutline = 0.12f;
constexpr float effectOutline = 0.06f;
constexpr float spriteBottom = -0.165f;  // relative to the baseline; centers inline sprites on the capital letters

Ref<Sprite> FindInlineSprite(std::string_view name) {
    if (const Ref<Sprite> sprite = Content::Load<Sprite>("Sprites/" + std::string(name))) return sprite;
    static constinit ProcessState<std::vector<std::string>> reportedNames;
    if (std::ranges::find(*reportedNames, name) == (*reportedNames).end()) {
        (*reportedNames).emplace_back(name);
        Log::Warning("[RichTextLabel] Unknown sprite '" + std::string(name) + "'");
    }
    return Content::Load<Sprite>("Sprites/missing");
}

std::uint8_t EncodeOutlineWidth(float width) {
    constexpr float maximumWidth = static_cast<float>(GlyphDistanceField::Spread) / GlyphDistanceField::PixelsPerEm;
    return static_cast<std::uint8_t>(std::clamp(width, 0.f, maximumOutline) / maximumWidth * 255 + 0.5f);
}

Rgba8 MultiplyAlpha(Rgba8 color, float alpha) {
    color.a = static_cast<std::uint8_t>(static_cast<float>(color.a) * Math::Clamp01(alpha) + 0.5f);
    return color;
}

}  // namespace

// Adds the glyphs and inline sprites of a label to its CanvasShape.
class ALabel::Painter {
public:
    Painter(const ALabel& label, CanvasShape& shape)
        : _label(label),
          _shape(shape),
          _fontSize(label.ShownFontSize()),
          _faceColor(label._Color),
          _alpha(label._Color.a),
          _visibleCount(label.VisibleCharacters()) {}

    void Run() {
        constexpr int rings = 4;  // translucent outlines of different widths, so that the glow fades towards the outside
        for (int ring = rings; ring > 0; --ring) AddOutline({MultiplyAlpha(_label.Glow(), 0.4f), maximumOutline * ring / rings});
        // All outlines are drawn before all faces; otherwise the outline of a letter would cover a part of the letter before it.
        AddOutline(_label.Outline());
        AddLines();
    }

private:
    void AddOutline(const OutlineStyle& outline) {
        if (outline.Width <= 0 || outline.Color.a == 0) return;
        _outlineColor = MultiplyAlpha(outline.Color, _alpha);
        _outlineWidth = EncodeOutlineWidth(outline.Width);
        AddLines();
        _outlineWidth = 0;
    }

    void AddLines() {
        const Rect rectangle = _label.Rectangle().LocalRect();
        const FontFace& face = Fonts::Instance().Face(_label._Bold);
        const std::span<const TextBlock::Line> lines = _label._block.Lines();
        const float lineHeight = (face.Ascender() + face.Descender()) * _fontSize;
        const float textHeight = lineHeight * static_cast<float>(lines.size());
        const float alignX = static_cast<float>(_label._AlignX) / 2;  // 0 left, 0.5 center, 1 right
        const float alignY = static_cast<float>(_label._AlignY) / 2;  // 0 top, 0.5 middle, 1 bottom
        const float top = rectangle.y + rectangle.height - (rectangle.height - textHeight) * alignY;
        float y = top - face.Ascender() * _fontSize;
        for (const TextBlock::Line& line : lines) {
            AddLine(line, rectangle.x + (rectangle.width - line.Width * _fontSize) * alignX, y);
            y -= lineHeight;
        }
    }

    void AddLine(const TextBlock::Line& line, float x, float y) {
        const std::span<const TextBlock::Glyph> glyphs = _label._block.Glyphs();
        for (int i = line.First; i < line.End; ++i) {
            const int index = _label._block.GlyphIndexInDrawingOrder(i);
            const TextBlock::Glyph& glyph = glyphs[static_cast<std::size_t>(index)];
            if (_visibleCount < 0 || index < _visibleCount) AddGlyph(glyph, x, y);
            x += glyph.Advance * _fontSize;
        }
    }

    void AddGlyph(const TextBlock::Glyph& glyph, float x, float y) {
        const std::optional<Rgba8>& tagColor = _label._runs[glyph.Run].Color;
        if (glyph.Type == TextBlock::Kind::Letter) {
            AddLetter(glyph, x, y, tagColor ? MultiplyAlpha(*tagColor, _alpha) : _faceColor);
        } else if (glyph.Type == TextBlock::Kind::Sprite) {
            const Rgba8 color = MultiplyAlpha(tagColor.value_or(Engine::Color(1, 1, 1, 1)), _alpha);
            const Ref<Sprite> sprite = _label._sprites[glyph.Run];
            if (!sprite) {
                AddLetter({}, x, y, color);  // glyph 0, the font's empty box
            } else if (_outlineWidth == 0) {
                AddSprite(*sprite, {x, y + spriteBottom * _fontSize, glyph.Advance * _fontSize, _fontSize}, color);
            }
        }
    }

    void AddLetter(const TextBlock::Glyph& glyph, float x, float y, Rgba8 color) {
        const AtlasGlyph& place = Fonts::Instance().GetOrDraw(glyph.Face, glyph.Index);
        if (place.Box.width == 0) return;
        const Rect box{x + (glyph.X + place.Box.x) * _fontSize, y + (glyph.Y + place.Box.y) * _fontSize, place.Box.width * _fontSize,
                       place.Box.height * _fontSize};
        if (_outlineWidth > 0) {
            _shape.AddGlyph(box, place.UVRect, {}, _outlineColor, _outlineWidth);
        } else {
            _shape.AddGlyph(box, place.UVRect, color);
        }
    }

    void AddSprite(const Sprite& sprite, const Rect& rectangle, Rgba8 color) {
        const Ref<Texture> texture = sprite.Texture();
        if (!texture) return;
        const Rect pixels = sprite.TextureRect();
        const auto width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
        _shape.AddSprite(rectangle, {pixels.x / width, pixels.y / height, pixels.width / width, pixels.height / height}, texture, color);
    }

    const ALabel& _label;
    CanvasShape& _shape;
    float _fontSize;
    Rgba8 _faceColor, _outlineColor;
    float _alpha;
    int _visibleCount;
    std::uint8_t _outlineWidth = 0;
};

void ALabel::SetText(std::string_view text) {
    if (text == _Text) return;
    _Text = text;
    MarkTextDirty();
}
void ALabel::SetFontSize(float size) {
    if (size == _FontSize) return;
    _FontSize = size;
    MarkTextDirty();
}
void ALabel::SetAlignX(Engine::AlignX align) {
    if (align == _AlignX) return;
    _AlignX = align;
    MarkVerticesDirty();
}
void ALabel::SetAlignY(Engine::AlignY align) {
    if (align == _AlignY) return;
    _AlignY = align;
    MarkVerticesDirty();
}
void ALabel::SetWrap(bool wrap) {
    if (wrap == _Wrap) return;
    _Wrap = wrap;
    MarkTextDirty();
}

void ALabel::MarkTextDirty() {
    _isShaped = false;
    MarkVerticesDirty();
    MarkForLayout(Rectangle());
}

float ALabel::PreferredWidth() const {
    ShapeText();
    return _block.NaturalWidth() * _FontSize;
}

float ALabel::ShownFontSize() const {
    if (!_Shrinks || _Wrap) return _FontSize;
    const float width = PreferredWidth(), availableWidth = Rectangle().LocalRect().width;
    return width > availableWidth ? _FontSize * availableWidth / width : _FontSize;
}

float ALabel::PreferredHeight() const {
    if (_Text.empty()) return 0;
    BreakLines();
    const FontFace& face = Fonts::Instance().Face(_Bold);
    return static_cast<float>(_block.Lines().size()) * (face.Ascender() + face.Descender()) * _FontSize;
}

int ALabel::CharacterCount() const {
    ShapeText();
    return static_cast<int>(_block.Glyphs().size());
}

void ALabel::OnFill(CanvasShape& shape) {
    if (_Text.empty()) return;
    BreakLines();
    Painter(*this, shape).Run();
}

void ALabel::FindRuns(std::vector<TextRun>& runs) const {
    runs.clear();
    runs.push_back({.Text = _Text, .Sprite = {}, .Color = {}});
}

void ALabel::ShapeText() const {
    if (_isShaped) return;
    _isShaped = true;
    FindRuns(_runs);
    _sprites.clear();
    for (std::size_t i = 0; i < _runs.size(); ++i) {
        TextRun& run = _runs[i];
        if (run.Sprite.empty()) continue;
        _sprites.resize(_runs.size());
        const Ref<Sprite> sprite = FindInlineSprite(run.Sprite);
        const Rect size = sprite ? sprite->PixelRect() : Rect{};
        if (size.height > 0) run.SpriteWidth = size.width / size.height;
        _sprites[i] = sprite;
    }
    _block.Shape(_runs, _Bold);
}

void ALabel::BreakLines() const {
    ShapeText();
    const bool canWrap = _Wrap && _FontSize > 0;
    _block.BreakLines(canWrap ? Rectangle().LocalRect().width / _FontSize : -1);
}

TextLabel::OutlineStyle TextLabel::Outline() const {
    const OutlineEffect* effect = Get<OutlineEffect>();
    if (!effect || !effect->IsEnabled()) return {};
    return {effect->EffectColor(), effectOutline};
}

void OutlineEffect::SetEffectColor(Color color) {
    if (color == _EffectColor) return;
    _EffectColor = color;
    MarkLabel();
}
void OutlineEffect::OnEnable() { MarkLabel(); }
void OutlineEffect::OnDisable() { MarkLabel(); }
void OutlineEffect::MarkLabel() {
    if (auto* label = Get<TextLabel>()) label->MarkVerticesDirty();
}

void RichTextLabel::SetOutlineColor(Rgba8 color) {
    if (color == OutlineColor()) return;
    _OutlineColor = color;
    MarkVerticesDirty();
}
void RichTextLabel::SetOutlineWidth(float width) {
    if (width == _OutlineWidth) return;
    _OutlineWidth = width;
    MarkVerticesDirty();
}
void RichTextLabel::SetGlowColor(Rgba8 color) {
    if (color == GlowColor()) return;
    _GlowColor = color;
    MarkVerticesDirty();
}
void RichTextLabel::SetMaxVisibleCharacters(int count) {
    if (count == _MaxVisibleCharacters) return;
    _MaxVisibleCharacters = count;
    MarkVerticesDirty();
}
void RichTextLabel::FindRuns(std::vector<TextRun>& runs) const { ParseRichText(Text(), runs); }
RichTextLabel::OutlineStyle RichTextLabel::Outline() const { return {_OutlineColor, _OutlineWidth}; }

void ALabel::Describe(TypeBuilder<ALabel>& type) {
    type.Base<Graphic>()
        .Field<&ALabel::_Text>("_Text")
        .Field<&ALabel::_FontSize>("_FontSize")
        .Field<&ALabel::_AlignX>("_AlignX")
        .Field<&ALabel::_AlignY>("_AlignY")
        .Field<&ALabel::_Wrap>("_Wrap")
        .Field<&ALabel::_Shrinks>("_Shrinks")
        .Field<&ALabel::_Bold>("_Bold");
}
void TextLabel::Describe(TypeBuilder<TextLabel>& type) { type.Base<ALabel>(); }
void OutlineEffect::Describe(TypeBuilder<OutlineEffect>& type) {
    type.Base<Component>().Field<&OutlineEffect::_EffectColor>("_EffectColor");
}
void RichTextLabel::Describe(TypeBuilder<RichTextLabel>& type) {
    type.Base<ALabel>()
        .Field<&RichTextLabel::_OutlineColor>("_OutlineColor")
        .Field<&RichTextLabel::_OutlineWidth>("_OutlineWidth")
        .Field<&RichTextLabel::_GlowColor>("_GlowColor")
        .Field<&RichTextLabel::_MaxVisibleCharacters>("_MaxVisibleCharacters");
}

}  // namespace Engine
