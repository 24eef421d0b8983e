#include "engine/text/Utf8.h"

#include <gtest/gtest.h>

namespace merivo {

TEST(Utf8Test, CharactersSurviveAndBrokenBytesAreMarked) {
    std::string text = "a\u00E6\u20AC\U0001F600\U0010FFFF";
    EXPECT_EQ(ToCharacters(text), U"a\u00E6\u20AC\U0001F600\U0010FFFF");
    EXPECT_EQ(ToUtf8(ToCharacters(text)), text);
    for (auto& [bytes, characters] : std::initializer_list<std::pair<std::string, std::u32string>>{
             {"\xC3", U"\uFFFD"},                                // cut
             {"\x80x", U"\uFFFDx"},                              // a rest without a start
             {"\xC0\xAF", U"\uFFFD\uFFFD"},                      // longer than needed
             {"\xED\xA0\x80", U"\uFFFD\uFFFD\uFFFD"},            // half of a pair
             {"\xF4\x90\x80\x80", U"\uFFFD\uFFFD\uFFFD\uFFFD"}}) // past the last one
        EXPECT_EQ(ToCharacters(bytes), characters);
}

}
