/*
 * Computes MD5 and SHA-256 digests through OpenSSL. MD5 goes through a running sum, so that a file
 * can be added in chunks without being held in memory whole, and comes out as hexadecimal text;
 * SHA-256 is done in one call and stays raw bytes.
 */
#include "engine/io/Digest.h"

#include <fstream>
#include <openssl/evp.h>

namespace Engine
{

namespace
{

// Add may be called many times, Finish once and last, as it ends the computation.
class Md5Sum
{
public:
    Md5Sum() { EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr); }
    void Add(std::string_view data) { EVP_DigestUpdate(context.get(), data.data(), data.size()); }
    std::string Finish()
    {
        std::string digest(static_cast<size_t>(EVP_MD_get_size(EVP_md5())), '\0');
        EVP_DigestFinal_ex(context.get(), reinterpret_cast<unsigned char*>(digest.data()), nullptr);
        return ToHex(digest);
    }

private:
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context{EVP_MD_CTX_new(), &EVP_MD_CTX_free};
};

} // namespace

std::string ToHex(std::string_view bytes)
{
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const char byte : bytes)
    {
        // A char may be signed, and a negative value would give a wrong index. The byte 0xAB gives
        // 10 and 11, so "ab".
        const auto value = static_cast<unsigned char>(byte);
        text += {digits[value >> 4], digits[value & 15]};
    }
    return text;
}

std::string Md5(std::string_view data)
{
    Md5Sum sum;
    sum.Add(data);
    return sum.Finish();
}

std::string Md5OfFile(const std::filesystem::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    // On Linux a folder can be opened as a stream, though not read, so it is ruled out separately.
    if (!stream || std::filesystem::is_directory(file))
    {
        return {};
    }
    Md5Sum sum;
    std::array<char, 65536> chunk;
    // The last, short read sets the stream's fail state but still delivers bytes, so the count
    // decides: 70000 bytes come as 65536 and 4464, then 0 ends it.
    while (stream.read(chunk.data(), chunk.size()), stream.gcount() > 0)
    {
        sum.Add({chunk.data(), static_cast<size_t>(stream.gcount())});
    }
    return sum.Finish();
}

std::string Sha256(std::string_view data)
{
    std::string digest(static_cast<size_t>(EVP_MD_get_size(EVP_sha256())), '\0');
    EVP_Digest(data.data(), data.size(), reinterpret_cast<unsigned char*>(digest.data()), nullptr,
               EVP_sha256(), nullptr);
    return digest;
}

} // namespace Engine
