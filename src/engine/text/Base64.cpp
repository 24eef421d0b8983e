/*
 * Turns bytes into Base64 and back with OpenSSL. Reading allows blanks at both ends and gives
 * nothing for malformed text.
 */
#include "engine/text/Base64.h"

#include <openssl/evp.h>

namespace merivo {

static const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
static unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string ToBase64(std::string_view bytes) {
    // Four characters for each three bytes begun: 4 bytes take 8.
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size())); // its last zero is that of the string
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    text = text.substr(0, text.find_last_not_of(blanks) + 1);
    // Text of nothing but blanks is empty by now, and the search finds no place in it.
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    // The library reads "=" as a zero, wherever it stands.
    size_t padding = text.size() - (text.find_last_not_of('=') + 1);
    if (padding > 2 || text.find('=') < text.size() - padding) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    int size = EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size()));
    if (size < 0) return {};
    // The library counts padding as bytes: "QQ==" gives 3, of which 1 is real.
    bytes.resize(size - padding);
    return bytes;
}

}
