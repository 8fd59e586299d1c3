#pragma once

namespace Client
{

/// Addresses outside of the game, opened as a desktop does it: in its browser. Whoever asks has checked what
/// kind of address it is.
struct OutsideAddress
{
    static void Open(const std::string& address);
    /// What a desktop has in place of a phone's address: "market://details?id=…" leads to the store's web
    /// page, "application.storePage" in the settings. Empty when there is none.
    static std::string Translate(const std::string& address);
};

} // namespace Client
