#pragma once

namespace Engine
{

/// What this program shows of itself where a connection is secret, and whom it believes. In PEM; from any
/// thread.
struct Credentials
{
    std::string authorities = {}; // certificates to trust beside the system's, of servers of our own
    std::string own = {};         // a certificate with its key, for servers that let in nobody else

    static void Use(Credentials wanted);
    static Credentials Get();
};

} // namespace Engine
