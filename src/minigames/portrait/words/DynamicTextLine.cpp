/*
 * Builds a line of text from word objects that are made from a template, and keeps a list of them.
 * Words join the list when the line creates them or when they come over from another line, and
 * leave it when they move away or are destroyed.
 */
#include "minigames/portrait/words/DynamicTextLine.h"

#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void DynamicTextLine::Describe(TypeBuilder<DynamicTextLine>& type) {
    type.Field("wordTemplate", &DynamicTextLine::wordTemplate)
        .Field("spaceTemplate", &DynamicTextLine::spaceTemplate)
        .Refers(&DynamicTextLine::words);
}

Ref<DynamicTextWord> DynamicTextLine::CreateWord(const std::string& text, Color fill) {
    auto word = Instantiate(wordTemplate, &Host());
    word->Init(this, text, fill);
    words.push_back(word);
    // The reading direction is taken from the text of the whole line, so the new word must be in
    // the list before this.
    ArrangeFor(ToText());
    return word;
}

std::string DynamicTextLine::ToText() const {
    std::string text;
    for (auto& word : words) text += " " + word->ToText();
    return text;
}

void DynamicTextLine::ConnectWord(const Ref<DynamicTextWord>& word) {
    if (std::ranges::find(words, word) != words.end())
        return Console::Error("This line already contains that word!", this);
    words.push_back(word);
}

void DynamicTextLine::DisconnectWord(const Ref<DynamicTextWord>& word) {
    if (std::erase(words, word) == 0) Console::Error("This line does not contain that word!", this);
}

void DynamicTextLine::Rebuild(Color fill) {
    std::vector<std::string> texts;
    // Copied before the children go, because a destroyed word takes itself out of the list through
    // DisconnectWord. Word() is the text given to Init, so keys added or removed since then do not
    // show in the new words.
    for (auto& word : words) texts.push_back(word->Word());
    Util::DeleteChildren(Host(), true);
    for (auto& text : texts) {
        CreateWord(text, fill);
        Instantiate(spaceTemplate, &Host());
    }
}

}
