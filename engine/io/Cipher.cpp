/*
 * Encrypts and decrypts whole strings with AES in CBC mode through OpenSSL. The four public
 * methods for data share Run, which checks the sizes and does the work; they differ in direction,
 * in padding and in what a failure becomes: an exception when encrypting, nothing when decrypting.
 */
#include "engine/io/Cipher.h"

#include <openssl/evp.h>

namespace Engine
{

namespace
{

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

const EVP_CIPHER* FindCipher(size_t keySize)
{
    // Run has checked the size before, so what is left here is 32.
    return keySize == 16 ? EVP_aes_128_cbc() : keySize == 24 ? EVP_aes_192_cbc() : EVP_aes_256_cbc();
}

std::optional<std::string> Run(std::string_view data, std::string_view key, std::string_view vector,
                               bool encrypt, bool isPadded = true)
{
    // The shorter keys are accepted only without padding.
    const bool isKey = key.size() == 32 || (!isPadded && (key.size() == 16 || key.size() == 24));
    // OpenSSL counts lengths in int; the margin of 32 keeps the size with an added block within
    // that range.
    if (!isKey || vector.size() != 16 || data.size() > size_t(std::numeric_limits<int>::max()) - 32)
    {
        return std::nullopt;
    }
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(),
                                                                             &EVP_CIPHER_CTX_free);
    // Padding adds up to a whole block: 16 bytes of plain text become 32.
    std::string result(data.size() + 16, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    int length = 0;
    int rest = 0;
    // The final step writes behind what the update wrote, hence the offset. With padding, it is
    // also the step that fails on decrypting when the padding is wrong; without, it fails when the
    // data is no multiple of 16 bytes.
    if (EVP_CipherInit_ex(context.get(), FindCipher(key.size()), nullptr, Bytes(key), Bytes(vector),
                          encrypt ? 1 : 0) != 1 ||
        EVP_CIPHER_CTX_set_padding(context.get(), isPadded ? 1 : 0) != 1 ||
        EVP_CipherUpdate(context.get(), out, &length, Bytes(data), static_cast<int>(data.size())) != 1 ||
        EVP_CipherFinal_ex(context.get(), out + length, &rest) != 1)
    {
        return std::nullopt;
    }
    // Cuts off the spare room and, after decrypting, the padding.
    result.resize(static_cast<size_t>(length + rest));
    return result;
}

} // namespace

std::string Cipher::DeriveKey(std::string_view passPhrase, std::string_view salt, int iterations)
{
    // The size of this string is also the length that is asked of PBKDF2.
    std::string key(32, '\0');
    if (PKCS5_PBKDF2_HMAC_SHA1(passPhrase.data(), static_cast<int>(passPhrase.size()), Bytes(salt),
                               static_cast<int>(salt.size()), iterations, static_cast<int>(key.size()),
                               reinterpret_cast<unsigned char*>(key.data())) != 1)
    {
        throw std::runtime_error("no key can be derived");
    }
    return key;
}

std::string Cipher::Encrypt(std::string_view plain, std::string_view key, std::string_view vector)
{
    auto secret = Run(plain, key, vector, true);
    if (!secret)
    {
        throw std::invalid_argument("a key of 32 and a vector of 16 bytes are needed");
    }
    return std::move(*secret);
}

std::optional<std::string> Cipher::Decrypt(std::string_view secret, std::string_view key,
                                           std::string_view vector)
{
    return Run(secret, key, vector, false);
}

std::string Cipher::EncryptWithZeros(std::string_view plain, std::string_view key, std::string_view vector)
{
    constexpr size_t block = 16;
    std::string filled(plain);
    // Fills up to whole blocks: 20 bytes become 32, while 32 stay 32 and empty text stays empty.
    // Run adds no padding, so the length has to fit already.
    filled.resize((plain.size() + block - 1) / block * block, '\0');
    auto secret = Run(filled, key, vector, true, false);
    if (!secret)
    {
        throw std::invalid_argument("a key of 16, 24 or 32 and a vector of 16 bytes are needed");
    }
    return std::move(*secret);
}

std::optional<std::string> Cipher::DecryptWithZeros(std::string_view secret, std::string_view key,
                                                    std::string_view vector)
{
    // There is no padding to check: a secret of 20 bytes gives nothing, but another key of a valid
    // size gives other bytes, not a failure.
    return Run(secret, key, vector, false, false);
}

} // namespace Engine
