#pragma once

namespace Client
{

enum class PackageType : uint8_t
{
    PKG_HANDSHAKE = 1,
    PKG_HANDSHAKE_ACK = 2,
    PKG_HEARTBEAT = 3,
    PKG_DATA = 4,
    PKG_KICK = 5
};

struct Package
{
    PackageType type;
    std::string_view body; // of the bytes that it was read from
};

/// What goes over the game connection: a byte for the type, three for the body's length, the body.
struct PackageProtocol
{
    static constexpr size_t HeaderSize = 4;

    /// std::length_error for a body of 16 MB or more.
    static std::string encode(PackageType type, std::string_view body = {});
    /// Of exactly one package.
    static Package decode(std::string_view bytes);
};

/// Cuts a stream of bytes into whole packages, however it arrives.
class PackageStream
{
public:
    /// Until it returns false: then the rest of the stream is of no interest.
    using Taker = std::function<bool(std::string_view package)>;

    void Feed(std::string_view bytes, const Taker& take);
    /// No package has begun and waits for the rest.
    bool IsWhole() const { return buffer.empty(); }
    /// What has come of the one that waits.
    size_t GetBegun() const { return buffer.size(); }

private:
    std::string buffer; // the package that is not complete yet
    bool isClosed = false;
};

} // namespace Client
