/*
 * Adds style flags, spacing, margins and links to a text, and tells listeners when its mesh has
 * been built. GetStyle lays these values over the style of the base class, and the link queries
 * read the finished layout. All texts of this kind share one event, which passes the text that was
 * built.
 */
#include "engine/ui/RichTextUi.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<Event<Ref<RichTextUi>>> rebuilt;

void RichTextUi::Describe(TypeBuilder<RichTextUi>& type) {
    type.Field("style", &RichTextUi::style)
        .Field("horizontal", &RichTextUi::horizontal)
        .Field("vertical", &RichTextUi::vertical)
        .Field("characterSpacing", &RichTextUi::characterSpacing)
        .Field("wordSpacing", &RichTextUi::wordSpacing)
        .Field("lineSpacing", &RichTextUi::lineSpacing)
        .Field("margins", &RichTextUi::margins);
}

TextStyle RichTextUi::GetStyle() const {
    auto has = [this](FontStyles flag) { return (style & flag) == flag; };
    TextStyle all = TextGraphic::GetStyle();
    all.bold = has(FontStyles::Bold);
    all.italic = has(FontStyles::Italic);
    // With both flags set, upper case wins because it is tested last; with neither, the base class
    // decides.
    if (has(FontStyles::LowerCase)) all.letterCase = LetterCase::Lower;
    if (has(FontStyles::UpperCase)) all.letterCase = LetterCase::Upper;
    all.horizontal = horizontal;
    all.vertical = vertical;
    all.characterSpacing = characterSpacing;
    all.wordSpacing = wordSpacing;
    all.lineSpacing = lineSpacing;
    all.margins = margins;
    return all;
}

int RichTextUi::FindLink(Vector2 point, const Camera* camera) const {
    auto local = Rect().ScreenToLocal(point, camera);
    return local ? GetLayout().FindLink(*local) : -1;
}

LinkInfo RichTextUi::Link(int index) const {
    auto& links = GetLayout().Links();
    // The -1 with which FindLink reports no link throws here, so callers test for it first.
    if (index < 0 || index >= static_cast<int>(links.size())) throw ArgumentOutOfRangeException("index");
    const TextLink& link = links[index];
    return {link, const_cast<RichTextUi*>(this), static_cast<int>(std::hash<std::string>()(link.id))};
}

Event<Ref<RichTextUi>>& RichTextUi::TextRebuilt() { return *rebuilt; }

void RichTextUi::MeshBuilt() {
    // A listener that builds the text itself is told of that with the next frame's meshes.
    if (isTelling) return SetDirty(Dirty::Vertices);
    // While this is set, a build from within a listener ends above instead of calling the
    // listeners again, which could go on without end.
    isTelling = true;
    Console::Guard(this, [&] { rebuilt->Invoke(this); });
    isTelling = false;
}

}
