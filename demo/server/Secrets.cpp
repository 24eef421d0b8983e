/*
 * Makes random texts, digests and password hashes with OpenSSL, and compares secrets. A password
 * hash is a text of the salt, "$" and the hexadecimal PBKDF2 result, so checking a password means
 * taking the salt from the stored text, hashing again and comparing the whole.
 */
#include "Secrets.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>
#include <string_view>

namespace demo {

// For ten digits, 256 / 10 * 10 is 250, so bytes from 250 on are drawn again. `characters` must
// hold 1 to 256 characters: with more, the limit is 0 and the loop never ends.
static std::string RandomFrom(std::string_view characters, size_t length) {
    std::string text;
    while (text.size() < length) {
        unsigned char byte = 0;
        if (RAND_bytes(&byte, 1) != 1) throw std::runtime_error("No random numbers");
        // Leaves out the bytes that would make the first characters more likely than the others.
        if (byte < 256 / characters.size() * characters.size()) text += characters[byte % characters.size()];
    }
    return text;
}

std::string RandomText(size_t length) {
    return RandomFrom("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", length);
}

std::string RandomDigits(size_t length) { return RandomFrom("0123456789", length); }

static std::string Hexadecimal(const unsigned char* bytes, size_t count) {
    std::string text;
    for (size_t i = 0; i < count; ++i) {
        text += "0123456789abcdef"[bytes[i] >> 4];
        text += "0123456789abcdef"[bytes[i] & 15];
    }
    return text;
}

std::string Digest(const std::string& text) {
    unsigned char digest[32];
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_sha256(), nullptr);
    return Hexadecimal(digest, sizeof digest);
}

bool SameSecret(const std::string& left, const std::string& right) {
    // CRYPTO_memcmp reads the same number of bytes from both, so the sizes must be equal first.
    return left.size() == right.size() && CRYPTO_memcmp(left.data(), right.data(), left.size()) == 0;
}

// The stored text holds the salt but not the number of rounds; changing that number here makes all
// existing hashes fail.
static std::string HashPassword(const std::string& password, const std::string& salt) {
    unsigned char hash[32];
    PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                      reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()), 20'000,
                      EVP_sha256(), sizeof hash, hash);
    return salt + "$" + Hexadecimal(hash, sizeof hash);
}

std::string HashPassword(const std::string& password) { return HashPassword(password, RandomText(16)); }

bool IsPassword(const std::string& password, const std::string& hash) {
    // RandomText never yields a "$", so the first one ends the salt.
    return SameSecret(HashPassword(password, hash.substr(0, hash.find('$'))), hash);
}

}
