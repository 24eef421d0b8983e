#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace merivo {

/// Seals and opens the app's private files: AES-256 in CBC mode with a new random start for each message, then
/// HMAC-SHA256 over all of it. Texts are sealed as Base64, bytes as they are. What isn't genuine opens as none.
///
/// A payload may go in front in the clear; it is protected against changes all the same.
class Crypto {
public:
    using Bytes = std::vector<unsigned char>;
    static constexpr int BlockBitSize = 128, KeyBitSize = 256, SaltBitSize = 64;
    static constexpr int Iterations = 10000, MinPasswordLength = 12;

    /// 32 random bytes.
    static std::string NewKey();
    /// 64 upper-case digits.
    static std::string ComputeSHA256Hash(std::string_view text);
    /// 32 lower-case digits. To tell texts apart; it keeps nothing safe.
    static std::string ComputeMD5Hash(std::string_view text);

    static std::string SimpleEncrypt(std::string_view text, std::string_view cryptKey, std::string_view authKey,
                                     std::string_view payload = {});
    static std::optional<std::string> SimpleDecrypt(std::string_view sealedText, std::string_view cryptKey,
                                                    std::string_view authKey, size_t payloadLength = 0);

    static Bytes SimpleEncrypt(const Bytes& bytes, std::string_view cryptKey, std::string_view authKey,
                               std::string_view payload = {});
    static std::optional<Bytes> SimpleDecrypt(const Bytes& sealed, std::string_view cryptKey, std::string_view authKey,
                                              size_t payloadLength = 0);

    // The same with keys made from a password.
    static std::string SimpleEncryptWithPassword(std::string_view text, std::string_view password,
                                                 std::string_view payload = {});
    static std::optional<std::string> SimpleDecryptWithPassword(std::string_view sealedText, std::string_view password,
                                                                size_t payloadLength = 0);

    static Bytes SimpleEncryptWithPassword(const Bytes& bytes, std::string_view password,
                                           std::string_view payload = {});
    static std::optional<Bytes> SimpleDecryptWithPassword(const Bytes& sealed, std::string_view password,
                                                          size_t payloadLength = 0);
};

}
