#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/records/Scalars.h"

namespace merivo {

/// All compare code points. Letters of all languages have their case; no language has rules of its own, so cultures
/// make no difference.
enum class StringComparison {
    CurrentCulture,
    CurrentCultureIgnoreCase,
    InvariantCulture,
    InvariantCultureIgnoreCase,
    Ordinal,
    OrdinalIgnoreCase
};

bool IsNullOrWhiteSpace(std::string_view text);
std::string FirstCharToUpper(std::string_view source);
std::string RemoveWhiteSpace(std::string_view text);
/// Texts that differ in case alone become equal.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
/// Without blanks of any kind at both ends.
std::string_view Trim(std::string_view text);

bool Equals(std::string_view a, std::string_view b, StringComparison comparison);
bool Contains(std::string_view source, std::string_view substring, StringComparison comparison);
/// Without one of it, if there is one.
std::string TrimPrefix(std::string_view input, std::string_view prefix,
                       StringComparison comparison = StringComparison::OrdinalIgnoreCase);
std::string TrimSuffix(std::string_view input, std::string_view suffix,
                       StringComparison comparison = StringComparison::Ordinal);

/// "00ABFF"
std::string ToHex(std::string_view bytes);
std::string Join(std::string_view separator, std::span<const std::string> texts);

enum class BracketType { Parentheses, SquareBrackets, CurlyBraces, Chevrons };
enum class BracketContents { Keep, Remove };
/// "Hi [smiles] there" becomes "Hi there".
std::string RemoveBrackets(std::string_view text, BracketType type, BracketContents contents);

/// How many pairs of neighbouring letters two texts share, whatever their case: from 0 to 1, and no number when neither
/// has one.
float PercentMatchTo(std::string_view text, std::string_view other);

std::string WrapWithTag(std::string_view text, std::string_view tag);
std::string WrapWithTagParam(std::string_view text, std::string_view tag, std::string_view parameter);

}
