#pragma once

namespace Client
{

/// Puts back what the data folder has lost, as the program was delivered with it. The version files then tell
/// that version, so that an update fetches a newer one again.
class ContentRepair
{
public:
    /// Tables, texts and scripts that are missing or empty, and texts that cannot be made out. False when one
    /// could not be written.
    [[nodiscard]] static bool PutBackLost(const std::string& locale);
    /// Once the game has found that there are any.
    [[nodiscard]] static bool PutBackDamagedTables();
};

} // namespace Client
