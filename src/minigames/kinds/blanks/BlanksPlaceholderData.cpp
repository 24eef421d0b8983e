/*
 * Cuts a statement into words and blanks, in reading order. The plain text before a bracket pair
 * is split into words first, then the blank is added, so "The [cat] sat." gives "The ", the blank
 * "cat" and " sat."
 */
#include "minigames/kinds/blanks/BlanksPlaceholderData.h"

#include "engine/text/Utf8.h"
#include "foundation/extensions/Strings.h"

namespace merivo::portrait {

/// Each word has the white space after it, the first one also that before it.
static void AddWords(std::string_view text, std::vector<BlanksPlaceholderData>& parts) {
    size_t first = 0;
    bool hasWord = false, hasEnded = false;
    for (size_t at = 0, start = 0; at < text.size(); start = at) {
        TakeCharacter(text, at);
        if (IsNullOrWhiteSpace(text.substr(start, at - start))) {
            // White space ends a word only after one has begun, so leading space stays with the
            // first word and white space alone gives no part.
            hasEnded = hasWord;
            continue;
        }
        if (hasEnded) {
            parts.push_back({BlanksPlaceholderData::DataType::Word, std::string(text.substr(first, start - first))});
            first = start;
        }
        hasWord = true;
        hasEnded = false;
    }
    if (hasWord) parts.push_back({BlanksPlaceholderData::DataType::Word, std::string(text.substr(first))});
}

std::vector<BlanksPlaceholderData> BlanksPlaceholderData::CreateQuestion(const std::string& text) {
    const std::string_view all = text;
    std::vector<BlanksPlaceholderData> parts;
    size_t last = 0;
    for (size_t open = all.find('['); open != std::string_view::npos; open = all.find('[', open)) {
        const size_t close = all.find_first_of("]\n", open + 1);
        if (close == std::string_view::npos) break;
        if (all[close] == '\n') {
            // The line ended before the bracket closed, so it is plain text; the search goes on
            // behind it while the run stays open.
            open = close;
            continue;
        }
        AddWords(all.substr(last, open - last), parts);
        parts.push_back({DataType::Placeholder, std::string(all.substr(open + 1, close - open - 1))});
        last = open = close + 1;
    }
    AddWords(all.substr(last), parts);
    return parts;
}

}
