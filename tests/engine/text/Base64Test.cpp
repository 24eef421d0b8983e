/*
 * Checks that bytes survive encoding and decoding, and that text with wrong padding or foreign
 * characters yields no value at all.
 */
#include "engine/text/Base64.h"

#include <gtest/gtest.h>

namespace merivo {

TEST(Base64Test, OnlyWholeTextsAreRead) {
    for (std::string bytes : {"", "a", "ab", "abc"}) EXPECT_EQ(FromBase64(ToBase64(bytes)), bytes);
    EXPECT_EQ(FromBase64("\n YQ==\r\n"), "a");
    for (auto text : {"YQ", "====", "YWJj====", "Y=Jj", "YQ==YQ==", "Y?==", "YQ==-"})
        EXPECT_EQ(FromBase64(text), std::nullopt) << text;
}

}
