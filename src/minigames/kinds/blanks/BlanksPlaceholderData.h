#pragma once

#include "services/texts/LocalizedString.h"

namespace merivo::portrait {

/// A piece of a statement with blanks: a word to show, with the white space after it, or the answer of a blank.
struct BlanksPlaceholderData {
    enum class DataType { Placeholder = 0, Word = 1 };

    DataType type;
    std::string text;
    bool operator==(const BlanksPlaceholderData&) const = default;

    /// "The [cat] sat." has the blank "cat". A blank lies within a line.
    static std::vector<BlanksPlaceholderData> CreateQuestion(const LocalizedString& question) {
        return CreateQuestion(question.Value());
    }
    static std::vector<BlanksPlaceholderData> CreateQuestion(const std::string& text);
};

}
