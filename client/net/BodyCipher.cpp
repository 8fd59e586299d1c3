/*
 * Turns texts into enciphered Base64 and back, with a key and a vector that the constructor
 * derives once from the pass phrase.
 */
#include "client/net/BodyCipher.h"
#include "engine/io/Base64.h"
#include "engine/io/Cipher.h"
#include "engine/io/Digest.h"

namespace TavSecurity
{

namespace
{

constexpr size_t VectorSize = 16;
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

} // namespace

BodyCipher::BodyCipher(std::string_view passPhrase)
{
    // Checked before the vector is cut, as substr would quietly return fewer than 16 bytes from a
    // shorter phrase.
    if (passPhrase.size() < VectorSize)
    {
        throw std::invalid_argument("SecurityAgent initialize key");
    }
    key = Engine::Sha256(passPhrase);
    vector = passPhrase.substr(0, VectorSize);
}

std::string BodyCipher::Encrypt(std::string_view plain) const
{
    return Engine::ToBase64(Engine::Cipher::Encrypt(plain, key, vector));
}

std::optional<std::string> BodyCipher::Decrypt(std::string_view text) const
{
    const auto secret = Engine::FromBase64(text);
    if (!secret)
    {
        throw std::invalid_argument("the text to decipher is no Base64");
    }
    auto plain = Engine::Cipher::Decrypt(*secret, key, vector);
    // Some writers put a UTF-8 byte order mark before the text. Its three bytes are removed, so
    // that a parser starts at the content.
    if (plain && plain->starts_with(ByteOrderMark))
    {
        plain->erase(0, ByteOrderMark.size());
    }
    return plain;
}

} // namespace TavSecurity
