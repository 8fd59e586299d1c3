#pragma once

namespace Client
{

/// Addresses outside of the game, opened as a desktop does it: in its browser. Whoever asks has checked what
/// kind of address it is.
struct OutsideAddress
{
    /// "market://details?id=…" leads to the store's web page, "application.storePage" in the settings.
    static void Open(const std::string& address);
};

} // namespace Client
