/*
 * Rules for single characters and their neighbours: where one ends for the reader, where a line
 * may break or a word be hyphenated, and how letters change case or come apart into letter and
 * accents. Most facts about characters come from HarfBuzz, the case of letters beyond ASCII from
 * the C library.
 */
#include "engine/text/Characters.h"

#include <hb.h>
#include <locale.h>
#include <wctype.h>

#include <algorithm>

namespace merivo {

static constexpr char32_t Joiner = 0x200D;

static bool IsRegional(char32_t character) { return character >= 0x1F1E6 && character <= 0x1F1FF; }

static bool IsMark(char32_t character) {
    if (character < 0x300) return false;
    // Joiner, skin tones and the tags in some flags also belong to the character before them.
    if (character == Joiner || (character >= 0x1F3FB && character <= 0x1F3FF) ||
        (character >= 0xE0020 && character < 0xE0080))
        return true;
    auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

bool IsLetter(char32_t character) {
    auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    // Relies on HarfBuzz listing its five kinds of letters one after another.
    return category >= HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER &&
           category <= HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER;
}

bool IsDigit(char32_t character) {
    return hb_unicode_general_category(hb_unicode_funcs_get_default(), character) ==
           HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER;
}

/// The parts of a Korean syllable that is written letter by letter.
static bool IsSyllableRest(char32_t character) { return character >= 0x1160 && character < 0x1200; }

size_t CharacterEnd(std::u32string_view text, size_t first) {
    size_t end = first + 1;
    // Two regional letters make a flag, and a third begins the next character.
    if (end < text.size() && IsRegional(text[first]) && IsRegional(text[end])) end++;
    // The joiner itself passes as a mark, then takes the sign after it along: 0x1F469, 0x200D,
    // 0x1F4BB are one character.
    while (end < text.size() &&
           (IsMark(text[end]) || IsSyllableRest(text[end]) || (text[end - 1] == Joiner && text[end] >= 0x2190)))
        end++;
    return end;
}

bool CanBreakBefore(std::u32string_view text, size_t index) {
    static constexpr std::u32string_view neverFirst =
        U"!),.:;?]}%"
        U"»…‥、。〃々〉》」』】〕〗〙〛〜゛゜ゝゞヽヾー’”°′″℃ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ・"
        U"！），．：；？］｝～｡｣､･％￠";
    static constexpr std::u32string_view neverLast = U"([{«‘“〈《「『【〔〖〘〚（［｛｢＄￥￡";

    auto isLetter = [&](size_t i) {
        // The subtraction is unsigned, so what comes before 'a' turns into a huge number and fails
        // too.
        return i < text.size() && ((text[i] | 32) - U'a' < 26 || (text[i] >= 0xC0 && text[i] < 0x2000));
    };
    // `index` has to be above 0 and below the length.
    char32_t before = text[index - 1], after = text[index];
    if (IsBlank(after)) return false;
    // Some languages put a space before such signs, which still mustn't begin a line.
    if (IsBlank(before)) return std::u32string_view(U"!?:;»°%").find(after) == std::u32string_view::npos;
    if (before < 0x80 && after < 0x80 && before != '-' && before != '/') return false;
    switch (before) {
        case '-':
        case 0x2010: // hyphen
        case 0x2013: // dashes
        case 0x2014:
            return index > 1 && !IsBlank(text[index - 2]) && isLetter(index);
        case '/':
            // Two letters are needed on both sides: "and/or" may break, "km/h" may not.
            return index > 2 && isLetter(index - 3) && isLetter(index - 2) && isLetter(index) && isLetter(index + 1);
        case 0xAD: // soft hyphen
        case 0x200B:
            return true;
    }
    auto isPlain = [](char32_t character) { return character >= 0x3400 && character < 0xA000; };
    if (isPlain(before) && isPlain(after)) return true;
    if (!IsIdeographic(before) && !IsIdeographic(after)) return false;
    return neverFirst.find(after) == neverFirst.npos && neverLast.find(before) == neverLast.npos;
}

bool CanHyphenateBefore(std::u32string_view text, size_t index) {
    static constexpr std::u32string_view vowels = U"aeiouyàáâäåæèéêëìíîïòóôöøùúûüý";
    static constexpr std::u32string_view consonants[] = {U"sch", U"ch", U"ck", U"ph", U"sh", U"th"}; // that are one
    constexpr size_t least = 3; // letters on either side
    auto letter = [&](size_t i) { return i < text.size() && text[i] < 0x250 ? ToLower(text[i]) : U' '; };
    auto isVowel = [&](size_t i) { return vowels.find(letter(i)) != vowels.npos; };
    auto starts = [&](size_t i, std::u32string_view letters) {
        for (char32_t each : letters)
            if (letter(i++) != each) return false;
        return true;
    };
    // What goes to the next line has to begin with a consonant.
    if (index < least || isVowel(index)) return false;
    for (size_t i = index - least; i < index + least; i++)
        if (!IsLetter(letter(i))) return false;

    // The length of the consonant that begins the new line. In "Menschen" a hyphen may stand
    // before "sch", which counts as 3 and has a vowel after it, but not within it. As "sch" is
    // first in the list, no shorter one replaces it.
    size_t sound = 1;
    for (auto letters : consonants) {
        for (size_t before = 1; before < letters.size(); before++)
            if (starts(index - before, letters)) return false;
        if (sound == 1 && starts(index, letters)) sound = letters.size();
    }
    if (!isVowel(index + sound)) return false;

    // A hyphen would make another address of it.
    auto isOfAddress = [&](size_t i) { return text[i] == '@' || text[i] == '/' || text[i] == '_' || text[i] == '.'; };
    auto isInWord = [&](size_t i) { return i < text.size() && !IsBlank(text[i]) && text[i] != '\n'; };
    // A full stop that ends the word does no harm; one with more behind it does.
    for (size_t i = index; isInWord(i); i++)
        if (isOfAddress(i) && isInWord(i + 1)) return false;
    bool hasVowelBefore = false;
    for (size_t i = index; i-- > 0 && isInWord(i);) {
        if (isOfAddress(i)) return false;
        hasVowelBefore |= isVowel(i);
    }
    return hasVowelBefore;
}

static locale_t Letters() {
    // Null where the system doesn't have this locale; letters beyond ASCII then keep their case.
    static locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return letters;
}

char32_t ToUpper(char32_t character) {
    if (character < 0x80) return character >= 'a' && character <= 'z' ? character - 32 : character;
    if (character == U'ß') return U'ẞ';
    return Letters() ? towupper_l(character, Letters()) : character;
}

char32_t ToLower(char32_t character) {
    if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + 32 : character;
    return Letters() ? towlower_l(character, Letters()) : character;
}

static void Decompose(char32_t character, std::u32string& parts) {
    hb_codepoint_t letter = 0, accent = 0;
    // Takes off one accent at a time, so both parts go through again: ǖ becomes ü and a macron,
    // then u, diaeresis and macron. The second part is zero where a character only stands for
    // another one.
    if (!hb_unicode_decompose(hb_unicode_funcs_get_default(), character, &letter, &accent)) {
        parts += character;
        return;
    }
    Decompose(letter, parts);
    if (accent) Decompose(accent, parts);
}

std::u32string Decomposed(std::u32string_view text) {
    std::u32string parts;
    for (char32_t character : text) Decompose(character, parts);
    auto order = [](char32_t character) {
        return static_cast<int>(hb_unicode_combining_class(hb_unicode_funcs_get_default(), character));
    };
    auto isAccent = [&](char32_t character) { return order(character) != 0; };
    // Sorts each run of accents by class, so a dot below (220) comes before a dot above (230)
    // whichever was typed first. Accents of one class keep their order, as it changes how they
    // stack.
    for (auto letter = parts.begin(); letter != parts.end();) {
        auto accents = std::find_if(letter, parts.end(), isAccent);
        letter = std::find_if_not(accents, parts.end(), isAccent);
        std::ranges::stable_sort(accents, letter, {}, order);
    }
    return parts;
}

}
