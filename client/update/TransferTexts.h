#pragma once

namespace Client
{

/// Amounts and speeds of transfers as a player reads them, in the unit that fits.
struct TransferTexts
{
    static std::string GetTransferProgressString(float current, float total);
    static std::string GetTransferSpeedString(int64_t bytes);
    /// "05%"
    static std::string GetPercentage(float share);
};

} // namespace Client
