/*
 * Splits words into keys, the smallest parts that move on their own, and builds an object for each
 * of them. A word knows its line and the line lists its words, so both sides must change together:
 * ChangeParent and Destroyed see to that for words that move or end. Init merely notes the line,
 * and DynamicTextLine::CreateWord adds the word to the list. The two Split functions need no
 * object and work on whole characters rather than on bytes.
 */
#include "minigames/portrait/words/DynamicTextWord.h"

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "minigames/portrait/pages/ReadingRow.h"
#include "minigames/portrait/words/DynamicTextLine.h"

namespace merivo::portrait {

void DynamicTextComponent::Describe(TypeBuilder<DynamicTextComponent>&) {}

void DynamicTextComponent::SetPreferredHeight(float value) {
    if (auto element = GetComponent<LayoutElement>()) element->SetPreferredSize(Axis::Vertical, value);
}

void DynamicTextComponent::ArrangeFor(const std::string& text) {
    if (auto row = GetComponent<RowLayout>()) row->SetRightToLeft(ReadingRow::IsReadFromRight(text));
}

void DynamicTextKey::Describe(TypeBuilder<DynamicTextKey>& type) { type.Field("text", &DynamicTextKey::text); }

void DynamicTextKey::Init(const std::string& characters, Color fill) {
    constexpr const char* lastingSpace = "\u00A0"; // a text that is only a space has no width
    text->SetText(characters == " " ? lastingSpace : characters);
    text->SetColor(fill);
}

void DynamicTextWord::Describe(TypeBuilder<DynamicTextWord>& type) {
    type.Field("keyTemplate", &DynamicTextWord::keyTemplate)
        .Refers(&DynamicTextWord::keys)
        .Refers(&DynamicTextWord::currentParentLine);
}

std::vector<std::string> DynamicTextWord::SplitIntoKeys(const std::string& word) {
    const std::u32string characters = ToCharacters(word);
    std::vector<std::string> keys;
    for (size_t first = 0; first < characters.size();) {
        size_t end = CharacterEnd(characters, first);
        // Two neighbours that are both cursive go into one key, and this repeats until one side is
        // not. A word of four cursive letters thus becomes one key, while "word" in Latin print
        // letters becomes four.
        while (end < characters.size() && IsCursive(characters[end - 1]) && IsCursive(characters[end]))
            end = CharacterEnd(characters, end);
        keys.push_back(ToUtf8(std::u32string_view(characters).substr(first, end - first)));
        first = end;
    }
    return keys;
}

std::vector<std::string> DynamicTextWord::SplitIntoLines(const std::string& word) {
    constexpr size_t longest = 15;
    const std::u32string characters = ToCharacters(word);
    std::vector<std::string> lines;
    size_t first = 0;
    // A word of exactly 15 characters stays whole. A longer one is cut after at most 14, which
    // leaves room for the hyphen: 20 characters that may be broken anywhere give 14 with a hyphen,
    // then 6.
    while (characters.size() - first > longest) {
        size_t end = first + longest - 1;
        while (end > first && !CanHyphenateBefore(characters, end)) end--;
        // There is no place to break within reach, so the rest stays in one piece, however long it
        // is.
        if (end == first) break;
        lines.push_back(ToUtf8(characters.substr(first, end - first)) + "-");
        first = end;
    }
    lines.push_back(ToUtf8(characters.substr(first)));
    return lines;
}

void DynamicTextWord::Init(const Ref<DynamicTextLine>& parent, const std::string& text, Color fill) {
    currentParentLine = parent;
    word = text;
    ArrangeFor(text);
    for (auto& characters : SplitIntoKeys(text)) AddKey(parent, characters, fill);
}

Ref<DynamicTextKey> DynamicTextWord::AddKey(const Ref<DynamicTextLine>& parent, const std::string& characters,
                                            Color fill) {
    // Replaces the noted line without touching the list of either one, so the caller must pass the
    // line that holds this word. The stored word does not change either: ToText still gives the
    // text from Init.
    currentParentLine = parent;
    auto key = Instantiate(keyTemplate, &Host());
    key->Init(characters, fill);
    keys.push_back(key);
    return key;
}

void DynamicTextWord::RemoveKey(size_t index) {
    // This reference keeps the key alive once it has left the list, as its object is still needed
    // below. An index out of range throws here, before anything has changed.
    const Ref<DynamicTextKey> key = keys.at(index);
    keys.erase(keys.begin() + static_cast<ptrdiff_t>(index));
    DestroyNow(&key->Host());
}

float DynamicTextWord::TextWidth() const {
    float width = 0;
    // Asks the texts themselves, so the sum does not depend on the layout having run.
    for (auto& key : keys) width += key->text->PreferredSize(Axis::Horizontal);
    return width;
}

void DynamicTextWord::ChangeParent(const Ref<DynamicTextLine>& newParentLine) {
    if (newParentLine == currentParentLine)
        return Console::Error("Switching line parent back to the same parent!", this);
    // The word leaves the old list first, so that it is never in two at once. A word that was set
    // up without a line has none to leave, but the new line must exist.
    if (currentParentLine) currentParentLine->DisconnectWord(this);
    Host().SetParent(&newParentLine->Host());
    currentParentLine = newParentLine;
    newParentLine->ConnectWord(this);
}

void DynamicTextWord::Destroyed() {
    // Otherwise the line would go on listing a word that is gone, and count it in its text.
    if (currentParentLine) currentParentLine->DisconnectWord(this);
}

}
