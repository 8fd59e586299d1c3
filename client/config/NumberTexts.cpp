/*
 * Turns durations, discounts and counts into display texts, with the wording or units chosen by
 * the current language where they differ.
 */
#include "client/config/NumberTexts.h"
#include "client/base/Language.h"
#include "client/config/DescriptionFormatter.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

template <class... Parts> std::string Translate(std::string_view key, const Parts&... parts)
{
    return DescriptionFormatter::GetInstance().DescFormat(key, parts...);
}

std::string TwoDigits(int number)
{
    return Engine::Concat(number < 10 ? "0" : "", number);
}

} // namespace

std::string NumberTexts::FormatDurationToMinute(float duration)
{
    // The fraction of a second is dropped first. 125 gives "02:05"; from 3600 on the hours lead,
    // so 3725 gives "01:02:05".
    const int seconds = Engine::ToInt(duration);
    const std::string rest = TwoDigits(seconds % 3600 / 60) + ":" + TwoDigits(seconds % 60);
    return seconds < 3600 ? rest : TwoDigits(seconds / 3600) + ":" + rest;
}

std::string NumberTexts::FormatDurationToMinuteWithLanguage(float duration)
{
    const int seconds = Engine::ToInt(duration);
    return Translate("ui_duration_to_minute", seconds % 3600 / 60, TwoDigits(seconds % 60));
}

std::string NumberTexts::FormatDiscount(float discount)
{
    // English shows the reduction in percent, other languages the tenths still to pay: 0.75 gives
    // -25 or 7.5.
    return Engine::ToText(Language::IsEnglish() ? (1 - discount) * -100 : discount * 10);
}

std::string NumberTexts::FormatNumber(int number)
{
    if (!Language::IsEnglish())
    {
        // Integer division cuts off the rest: 25000 passes 2 here, but 25 as thousands in English.
        // Negative numbers stay below the first limit and are written out in full.
        return number < 10000 ? Engine::ToText(number) : Translate("ui_tenThousand", number / 10000);
    }
    return number < 1000      ? Engine::ToText(number)
           : number < 1000000 ? Translate("ui_thousand", number / 1000)
                              : Translate("ui_million", number / 1000000);
}

} // namespace Client
