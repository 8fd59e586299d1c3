/*
 * Sums up many values in a few words. Each value is counted by its text; numbers are also added
 * part by part, so that Write() can give their count and sum once there are more than six
 * different texts.
 */
#include "tests/courses/Tally.h"
#include "engine/core/Text.h"
#include "tests/courses/Course.h"

namespace Testing
{

void Tally::Add(const std::vector<double>& numbers)
{
    Add(Write(numbers));
    ++numberCount;
    sums.resize(std::max(sums.size(), numbers.size()));
    for (size_t i = 0; i < numbers.size(); ++i)
    {
        sums[i] += numbers[i];
    }
}

std::string Tally::Write() const
{
    constexpr size_t most = 6;
    std::string text;
    int others = 0;
    size_t letters = 0;
    size_t told = 0;
    for (const auto& [one, count] : texts)
    {
        if (numberCount > 0 && texts.size() > most)
        {
            return Engine::Concat(numberCount, " numbers, together ", Write(sums));
        }
        // Texts beyond the sixth are not written: one of 5 letters that was met 3 times adds 3 and
        // 15.
        if (++told > most)
        {
            others += count;
            letters += one.size() * static_cast<size_t>(count);
            continue;
        }
        text += (text.empty() ? "" : ", ") + one + (count > 1 ? Engine::Concat(" ×", count) : "");
    }
    return others == 0 ? text : Engine::Concat(text, ", and ", others, " of ", letters, " letters");
}

std::string Tally::Write(const std::vector<double>& numbers)
{
    std::string text;
    for (const double number : numbers)
    {
        const double size = std::abs(number);
        // Small numbers keep more places: 0.0042 has four, 3.14159 becomes 3.14, 123.46 becomes
        // 123.5 and 4096 stays whole.
        const int places = size < 0.01 ? 4 : size < 10 ? 2 : size < 1000 ? 1 : 0;
        text += (text.empty() ? "" : " ") + Course::Round(number, places);
    }
    return text;
}

} // namespace Testing
