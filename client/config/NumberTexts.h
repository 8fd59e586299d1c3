#pragma once

namespace Client
{

/// Times, prices and large numbers as players read them.
struct NumberTexts
{
    /// "05:09", from one hour on "01:05:09".
    static std::string FormatDurationToMinute(float duration);
    /// The same in the player's language, without whole hours.
    static std::string FormatDurationToMinuteWithLanguage(float duration);
    /// What is left to pay as a share: "-20" per cent in English, "8" tenths in Chinese.
    static std::string FormatDiscount(float discount);
    /// Large numbers in thousands and millions, or in ten thousands.
    static std::string FormatNumber(int number);
};

} // namespace Client
