#pragma once

namespace TavSecurity
{

/// How texts travel between client and game server: AES-256 under the digest of a pass phrase, as Base64. The
/// vector is the phrase's own first 16 bytes, and nothing tells whether a text was changed on its way: what
/// comes out is as little to be trusted as what went in.
class BodyCipher
{
public:
    /// std::invalid_argument for a phrase of less than 16 bytes.
    explicit BodyCipher(std::string_view passPhrase);

    std::string Encrypt(std::string_view plain) const;
    /// Nothing for a damaged text or another phrase. std::invalid_argument for what is no Base64.
    std::optional<std::string> Decrypt(std::string_view text) const;

private:
    std::string key;
    std::string vector;
};

} // namespace TavSecurity
