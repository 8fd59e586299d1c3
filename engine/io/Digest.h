#pragma once

namespace Engine
{

/// Two lower-case digits a byte, high half first.
std::string ToHex(std::string_view bytes);

/// The MD5 digest as 32 lower-case hexadecimal digits.
std::string Md5(std::string_view data);
/// The same of a file's bytes; empty when it cannot be read.
std::string Md5OfFile(const std::filesystem::path& file);

/// The 32 bytes of the SHA-256 digest.
std::string Sha256(std::string_view data);

} // namespace Engine
