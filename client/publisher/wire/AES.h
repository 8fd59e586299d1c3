#pragma once

namespace GameOrvani
{

/// The cipher of the packets that pages of the publisher take.
struct AES
{
    /// Base64. The texts' bytes are key and vector; `a_len` is the size of a block in bits, always 128.
    /// Throws for a key of another length than 16, 24 or 32 and a vector of another than 16.
    static std::string EncryptRJ(std::string_view pkey, std::string_view piv, std::string_view clearText,
                                 int a_len = 128);
    /// With the zero bytes that filled the last block. Throws for what is no Base64.
    static std::string DecryptRJ(std::string_view pkey, std::string_view piv, std::string_view encryptedText,
                                 int a_len = 128);
};

} // namespace GameOrvani
