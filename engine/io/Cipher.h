#pragma once

namespace Engine
{

/// AES-256 in CBC mode with PKCS7 padding. The key is 32 bytes, the vector 16.
class Cipher
{
public:
    /// 32 bytes from a pass phrase, by PBKDF2 with HMAC-SHA1.
    static std::string DeriveKey(std::string_view passPhrase, std::string_view salt, int iterations);

    static std::string Encrypt(std::string_view plain, std::string_view key, std::string_view vector);
    /// Nothing for damaged data or another key, as far as the padding tells.
    static std::optional<std::string> Decrypt(std::string_view secret, std::string_view key,
                                              std::string_view vector);

    // The same for peers that fill the last block with zero bytes, with keys of 16, 24 or 32 bytes. Those
    // bytes are there after decrypting, too.
    static std::string EncryptWithZeros(std::string_view plain, std::string_view key,
                                        std::string_view vector);
    static std::optional<std::string> DecryptWithZeros(std::string_view secret, std::string_view key,
                                                       std::string_view vector);
};

} // namespace Engine
