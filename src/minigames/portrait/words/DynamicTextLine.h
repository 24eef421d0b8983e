/*
 * Declares a line as the owner of a list of words, which the words themselves help to keep right
 * when they move or end.
 */
#pragma once

#include "minigames/portrait/words/DynamicTextWord.h"

namespace merivo::portrait {

class DynamicTextLine final : public DynamicTextComponent {
    TYPE(DynamicTextLine, DynamicTextComponent)
    static void Describe(TypeBuilder<DynamicTextLine>& type);

public:
    void AppendWord(const std::string& text, Color fill) { CreateWord(text, fill); }
    Ref<DynamicTextWord> CreateWord(const std::string& text, Color fill);
    // For words that change their line.
    void ConnectWord(const Ref<DynamicTextWord>& word);
    // Called by the word itself, from ChangeParent and Destroyed. A word that is not in the list
    // is reported and changes nothing.
    void DisconnectWord(const Ref<DynamicTextWord>& word);
    /// Sets its words anew, each with a space after it.
    void Rebuild(Color fill);

    const std::vector<Ref<DynamicTextWord>>& Words() const { return words; }
    std::string ToText() const override;

private:
    Ref<DynamicTextWord> wordTemplate;
    Ref<DynamicTextSpace> spaceTemplate;
    // In the order in which they joined; ToText and Rebuild follow it.
    std::vector<Ref<DynamicTextWord>> words;
};

}
