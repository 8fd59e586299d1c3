#pragma once

namespace TavSecurity
{

/// The one cipher of every body that the client exchanges with the game server. Any thread may use it once it
/// is initialised; before that its operations throw std::invalid_argument.
class SecurityAgent
{
public:
    /// Throws for a missing phrase and for one of less than 16 bytes.
    static void Initialize(std::string_view key);

    static std::string EncryptString(std::string_view plainText);
    /// Nothing, with a line in the log, for a damaged text. Throws for one that is no Base64.
    static std::optional<std::string> DecodeString(std::string_view cipherText);
};

} // namespace TavSecurity
