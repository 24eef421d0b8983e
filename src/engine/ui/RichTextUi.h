#pragma once

#include "engine/events/Event.h"
#include "engine/ui/TextGraphic.h"

namespace merivo {

class Camera;
class RichTextUi;

/// Flags; the first four are those of plain texts.
enum class FontStyles { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3, LowerCase = 8, UpperCase = 16 };

constexpr FontStyles operator|(FontStyles a, FontStyles b) {
    return static_cast<FontStyles>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr FontStyles operator&(FontStyles a, FontStyles b) {
    return static_cast<FontStyles>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr FontStyles operator~(FontStyles flags) { return static_cast<FontStyles>(~static_cast<int>(flags)); }

struct LinkInfo : TextLink {
    Ref<RichTextUi> component;
    int hash = 0; ///< of the id
};

/// A text for reading: spacing, margins, links, and the possibility to show it in part.
class RichTextUi final : public TextGraphic {
    TYPE(RichTextUi, TextGraphic)
    static void Describe(TypeBuilder<RichTextUi>& type);

public:
    FontStyles Style() const { return style; }
    void SetStyle(FontStyles value) { Set(style, value); }
    HorizontalAlignment Horizontal() const { return horizontal; }
    void SetHorizontal(HorizontalAlignment value) { Set(horizontal, value); }
    VerticalAlignment Vertical() const { return vertical; }
    void SetVertical(VerticalAlignment value) { Set(vertical, value); }

    // In hundredths of the font size.
    float CharacterSpacing() const { return characterSpacing; }
    void SetCharacterSpacing(float value) { Set(characterSpacing, value); }
    float WordSpacing() const { return wordSpacing; }
    void SetWordSpacing(float value) { Set(wordSpacing, value); }
    float LineSpacing() const { return lineSpacing; }
    void SetLineSpacing(float value) { Set(lineSpacing, value); }
    const Insets& Margins() const { return margins; }
    void SetMargins(Insets value) { Set(margins, value); }

    // What goes beyond one of these is hidden, but keeps its place. 99999 stands for all.
    int MaxVisibleCharacters() const { return visible.characters; }
    void SetMaxVisibleCharacters(int value) { SetVisible(visible.characters, value); }
    int MaxVisibleWords() const { return visible.words; }
    void SetMaxVisibleWords(int value) { SetVisible(visible.words, value); }
    int MaxVisibleLines() const { return visible.lines; }
    void SetMaxVisibleLines(int value) { SetVisible(visible.lines, value); }

    // Of the whole text, and right at any time.
    int CharacterCount() const { return GetLayout().CharacterCount(); }
    int WordCount() const { return GetLayout().WordCount(); }
    int LineCount() const { return GetLayout().LineCount(); }
    bool IsOverflowing() const { return GetLayout().IsOverflowing(); }

    /// The index of the link at a point of the screen, or -1. Overlay canvases take no camera.
    int FindLink(Vector2 point, const Camera* camera = nullptr) const;
    LinkInfo Link(int index) const;

    /// Builds it inside the call, so that whoever changes texts on `TextRebuilt` has done so.
    void LayoutNow() { RebuildNow(); }
    /// After a text was built anew. Listeners may change it, which builds it once more.
    static Event<Ref<RichTextUi>>& TextRebuilt();

protected:
    TextStyle GetStyle() const override;
    TextLimits VisiblePart() const override { return visible; }
    void MeshBuilt() override;

private:
    void SetVisible(int& limit, int value) {
        if (std::exchange(limit, value) != value) SetDirty(Dirty::Vertices);
    }

    FontStyles style = FontStyles::Normal;
    HorizontalAlignment horizontal = HorizontalAlignment::Left;
    VerticalAlignment vertical = VerticalAlignment::Top;
    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0;
    Insets margins;
    TextLimits visible{99999, 99999, 99999};
    bool isTelling = false;
};

}
