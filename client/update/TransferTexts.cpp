/*
 * Turns byte counts and shares into localized text, each number divided by the unit its text key
 * stands for.
 */
#include "client/update/TransferTexts.h"
#include "client/config/DescriptionFormatter.h"

namespace Client
{

namespace
{

constexpr float Thousand = 1000;
constexpr float Kilobyte = 1024;
constexpr float Megabyte = 1024 * 1024;

} // namespace

std::string TransferTexts::GetTransferProgressString(float current, float total)
{
    const auto& texts = DescriptionFormatter::GetInstance();
    // The total picks the unit for both numbers. A total of 1048576 still reads 1024.00 in
    // kilobytes, while 2097152 reads 2.00 in megabytes.
    const float unit = total <= Megabyte ? Kilobyte : Megabyte;
    return texts.DescFormat(total <= Megabyte ? "ui_update_downloadSize2" : "ui_update_downloadSize1",
                            Engine::ToFixedText(current / unit, 2), Engine::ToFixedText(total / unit, 2));
}

std::string TransferTexts::GetTransferSpeedString(int64_t bytes)
{
    const auto& texts = DescriptionFormatter::GetInstance();
    const auto speed = static_cast<float>(bytes);
    // Plain bytes end at 1000, not 1024, so 1001 already reads 0.98.
    if (speed <= Thousand)
    {
        return texts.DescFormat("ui_update_downloadSpeed3", bytes);
    }
    return speed <= Megabyte
               ? texts.DescFormat("ui_update_downloadSpeed2", Engine::ToFixedText(speed / Kilobyte, 2))
               : texts.DescFormat("ui_update_downloadSpeed", Engine::ToFixedText(speed / Megabyte, 2));
}

std::string TransferTexts::GetPercentage(float share)
{
    const std::string number = Engine::ToFixedText(share * 100, 0);
    // A lone digit gets a zero in front: 0 gives 00%, 1 gives 100%.
    return (number.size() < 2 ? "0" : "") + number + "%";
}

} // namespace Client
