/*
 * Seals and opens messages with AES-256-CBC and an HMAC-SHA256 tag, under two given keys or under
 * a password, and makes plain hashes. The public methods check and convert their input, and all
 * end in Seal or Open; the password forms first derive both keys from salts kept in the message. A
 * sealed message is payload, salts if a password was used, start vector, ciphertext and tag, in
 * this order. Opening yields none for a message that is too short or whose tag doesn't match, and
 * throws for unusable arguments.
 */
#include "services/backend/Crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include "engine/core/Exceptions.h"
#include "engine/text/Base64.h"
#include "engine/text/Utf8.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

// The tag is 32 bytes because that is what HMAC-SHA256 yields. The cipher takes a 32 byte key and
// a 16 byte start vector, so block and key size are bound to AES-256-CBC.
constexpr size_t blockLength = Crypto::BlockBitSize / 8, keyLength = Crypto::KeyBitSize / 8, tagLength = 32;
constexpr size_t saltLength = Crypto::SaltBitSize / 8;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
int Length(std::string_view text) { return static_cast<int>(text.size()); }

// The string holds raw bytes, zeros among them, so its size must always travel with it.
std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(Bytes(bytes), Length(bytes)) != 1) throw InvalidOperationException("There are no random numbers.");
    return bytes;
}

void CheckKey(std::string_view key, const char* message, const char* parameter) {
    if (key.size() != keyLength) throw ArgumentException(message, parameter);
}

std::string Tag(std::string_view message, std::string_view key) {
    std::string tag(tagLength, '\0');
    HMAC(EVP_sha256(), key.data(), Length(key), Bytes(message), message.size(), Bytes(tag), nullptr);
    return tag;
}

enum class Direction { Decrypt, Encrypt };
// One routine serves both directions; start is the CBC start vector and must be the one used for
// sealing. The context is freed on the throwing path too.
std::string Cipher(Direction direction, std::string_view input, std::string_view key, std::string_view start) {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // Padding adds between 1 and 16 bytes: 5 bytes become 16, and 16 become 32. One spare block is
    // therefore enough, and the string is cut to the true length at the end.
    std::string output(input.size() + blockLength, '\0');
    int length = 0, rest = 0;
    // Any failing step ends in the same exception. When Open calls this the tag has already
    // matched, so bad padding points to a cryptKey that doesn't belong to the authKey.
    if (EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, Bytes(key), Bytes(start),
                          direction == Direction::Encrypt) != 1 ||
        EVP_CipherUpdate(context.get(), Bytes(output), &length, Bytes(input), Length(input)) != 1 ||
        EVP_CipherFinal_ex(context.get(), Bytes(output) + length, &rest) != 1)
        throw FormatException("The sealed message was made with another key.");
    output.resize(static_cast<size_t>(length + rest));
    return output;
}

std::string Unwrapped(std::string_view text) {
    if (auto bytes = FromBase64(text)) return *std::move(bytes);
    throw FormatException("The text is no Base64.");
}

// The minimum counts what ToCharacters yields and not bytes; a password of blanks alone is refused
// whatever its length.
void CheckPassword(std::string_view password) {
    if (IsNullOrWhiteSpace(password) || ToCharacters(password).size() < Crypto::MinPasswordLength)
        throw ArgumentException(
            "Must have a password of at least " + std::to_string(Crypto::MinPasswordLength) + " characters!",
            "password");
}

// The same password and salt must give the same key again. The iteration count is not stored in
// the message, so changing it makes messages sealed earlier fail their tag check.
std::string KeyFrom(std::string_view password, std::string_view salt) {
    std::string key(keyLength, '\0');
    PKCS5_PBKDF2_HMAC_SHA1(password.data(), Length(password), Bytes(salt), Length(salt), Crypto::Iterations,
                           Length(key), Bytes(key));
    return key;
}

// The payload stays readable at the front, but the tag covers it as well. With no payload, 5 bytes
// of text give 16 for the start vector, 16 of ciphertext and 32 for the tag, 64 in all.
std::string Seal(std::string_view bytes, std::string_view cryptKey, std::string_view authKey,
                 std::string_view payload) {
    CheckKey(cryptKey, "Key needs to be 256 bit!", "cryptKey");
    CheckKey(authKey, "Key needs to be 256 bit!", "authKey");
    if (bytes.empty()) throw ArgumentException("Secret Message Required!", "secretMessage");
    // A fresh start vector for each message makes equal texts under equal keys come out different.
    std::string start = RandomBytes(blockLength);
    std::string sealed = std::string(payload) + start + Cipher(Direction::Encrypt, bytes, cryptKey, start);
    return sealed + Tag(sealed, authKey);
}

// payloadLength must be the length used for sealing. The tag is computed over the whole front part
// and does not depend on it, so a wrong value is not noticed there but shifts where the start
// vector and the ciphertext are cut.
std::optional<std::string> Open(std::string_view sealed, std::string_view cryptKey, std::string_view authKey,
                                size_t payloadLength) {
    CheckKey(cryptKey, "CryptKey needs to be 256 bit!", "cryptKey");
    CheckKey(authKey, "AuthKey needs to be 256 bit!", "authKey");
    if (sealed.empty()) throw ArgumentException("Encrypted Message Required!", "encryptedMessage");
    // Must come before the cuts below: the sizes are unsigned, and a shorter message would make
    // the subtraction wrap around.
    if (sealed.size() < tagLength + payloadLength + blockLength) return {};
    std::string_view signedPart = sealed.substr(0, sealed.size() - tagLength);
    // Always looks at all of it, so that the time tells nothing.
    if (CRYPTO_memcmp(Tag(signedPart, authKey).data(), sealed.data() + signedPart.size(), tagLength) != 0) return {};
    // Reached only when the tag matches, so altered messages are turned away before any
    // decryption.
    return Cipher(Direction::Decrypt, signedPart.substr(payloadLength + blockLength), cryptKey,
                  signedPart.substr(payloadLength, blockLength));
}

// Each key gets its own salt, so one password yields two different keys. The salts go to Seal as
// the end of the payload, which puts them in the open and under the tag.
std::string SealWithPassword(std::string_view bytes, std::string_view password, std::string_view payload) {
    CheckPassword(password);
    std::string cryptSalt = RandomBytes(saltLength), authSalt = RandomBytes(saltLength);
    return Seal(bytes, KeyFrom(password, cryptSalt), KeyFrom(password, authSalt),
                std::string(payload) + cryptSalt + authSalt);
}

std::optional<std::string> OpenWithPassword(std::string_view sealed, std::string_view password, size_t payloadLength) {
    CheckPassword(password);
    if (sealed.empty()) throw ArgumentException("Encrypted Message Required!", "encryptedMessage");
    // Checked before the keys are derived, since the salts are cut out next and deriving is the
    // slow part. With 8 byte salts and no payload the least is 16 + 16 + 32 = 64 bytes.
    if (sealed.size() < payloadLength + 2 * saltLength + blockLength + tagLength) return {};
    std::string_view salts = sealed.substr(payloadLength);
    // For Open the salts count as payload. They stand in the order SealWithPassword wrote them,
    // first for the cipher key, then for the tag key.
    return Open(sealed, KeyFrom(password, salts.substr(0, saltLength)),
                KeyFrom(password, salts.substr(saltLength, saltLength)), payloadLength + 2 * saltLength);
}

// Only a view: the bytes must outlive its use, whereas ToBytes makes a copy.
std::string_view AsText(const Crypto::Bytes& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
Crypto::Bytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }
std::optional<Crypto::Bytes> ToBytes(const std::optional<std::string>& text) {
    return text ? std::optional(ToBytes(std::string_view(*text))) : std::nullopt;
}

}

std::string Crypto::NewKey() { return RandomBytes(keyLength); }

static std::string Digest(std::string_view text, const EVP_MD* algorithm) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, algorithm, nullptr);
    return ToHex({reinterpret_cast<const char*>(digest), length});
}

std::string Crypto::ComputeSHA256Hash(std::string_view text) { return Digest(text, EVP_sha256()); }

// The MD5 text is forced to lower case, while the SHA-256 text keeps the case that ToHex gives.
// Avatars names files by the latter.
std::string Crypto::ComputeMD5Hash(std::string_view text) { return ToLower(Digest(text, EVP_md5())); }

std::string Crypto::SimpleEncrypt(std::string_view text, std::string_view cryptKey, std::string_view authKey,
                                  std::string_view payload) {
    if (text.empty()) throw ArgumentException("Secret Message Required!", "secretMessage");
    return ToBase64(Seal(text, cryptKey, authKey, payload));
}

std::optional<std::string> Crypto::SimpleDecrypt(std::string_view sealedText, std::string_view cryptKey,
                                                 std::string_view authKey, size_t payloadLength) {
    if (IsNullOrWhiteSpace(sealedText)) throw ArgumentException("Encrypted Message Required!", "encryptedMessage");
    // The unwrapped bytes are a temporary that lives until Open has returned, and the result is a
    // string of its own. Text that is no Base64 throws, unlike an altered message, which gives
    // none.
    return Open(Unwrapped(sealedText), cryptKey, authKey, payloadLength);
}

std::string Crypto::SimpleEncryptWithPassword(std::string_view text, std::string_view password,
                                              std::string_view payload) {
    // Checked here as well as in Seal, so that an empty text is refused before two keys are
    // derived for it.
    if (text.empty()) throw ArgumentException("Secret Message Required!", "secretMessage");
    return ToBase64(SealWithPassword(text, password, payload));
}

std::optional<std::string> Crypto::SimpleDecryptWithPassword(std::string_view sealedText, std::string_view password,
                                                             size_t payloadLength) {
    if (IsNullOrWhiteSpace(sealedText)) throw ArgumentException("Encrypted Message Required!", "encryptedMessage");
    return OpenWithPassword(Unwrapped(sealedText), password, payloadLength);
}

// The byte forms skip Base64: what they return is the sealed message itself, which the text forms
// can't read without wrapping it first.
Crypto::Bytes Crypto::SimpleEncrypt(const Bytes& bytes, std::string_view cryptKey, std::string_view authKey,
                                    std::string_view payload) {
    // The explicit string_view picks the overload: a std::string would convert equally well to a
    // view and to an optional, and the call would be ambiguous.
    return ToBytes(std::string_view(Seal(AsText(bytes), cryptKey, authKey, payload)));
}

std::optional<Crypto::Bytes> Crypto::SimpleDecrypt(const Bytes& sealed, std::string_view cryptKey,
                                                   std::string_view authKey, size_t payloadLength) {
    return ToBytes(Open(AsText(sealed), cryptKey, authKey, payloadLength));
}

Crypto::Bytes Crypto::SimpleEncryptWithPassword(const Bytes& bytes, std::string_view password,
                                                std::string_view payload) {
    return ToBytes(std::string_view(SealWithPassword(AsText(bytes), password, payload)));
}

std::optional<Crypto::Bytes> Crypto::SimpleDecryptWithPassword(const Bytes& sealed, std::string_view password,
                                                               size_t payloadLength) {
    return ToBytes(OpenWithPassword(AsText(sealed), password, payloadLength));
}

}
