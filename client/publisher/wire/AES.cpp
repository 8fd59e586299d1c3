#include "client/publisher/wire/AES.h"
#include "engine/io/Base64.h"
#include "engine/io/Cipher.h"

namespace GameOrvani
{

namespace
{

void CheckBlock(int bits)
{
    if (bits != 128)
    {
        throw std::invalid_argument("blocks have 128 bits");
    }
}

} // namespace

std::string AES::EncryptRJ(std::string_view pkey, std::string_view piv, std::string_view clearText, int a_len)
{
    CheckBlock(a_len);
    return Engine::ToBase64(Engine::Cipher::EncryptWithZeros(clearText, pkey, piv));
}

std::string AES::DecryptRJ(std::string_view pkey, std::string_view piv, std::string_view encryptedText,
                           int a_len)
{
    CheckBlock(a_len);
    const auto secret = Engine::FromBase64(encryptedText);
    auto clear = secret ? Engine::Cipher::DecryptWithZeros(*secret, pkey, piv) : std::nullopt;
    if (!clear)
    {
        throw std::invalid_argument("this is no packet");
    }
    return std::move(*clear);
}

} // namespace GameOrvani
