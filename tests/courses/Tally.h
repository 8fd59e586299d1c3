#pragma once

namespace Testing
{

/// What stands at the same place in many objects, in a few words: "0.5 ×3, 1". Of many different numbers
/// there are their count and sum.
class Tally
{
public:
    void Add(const std::string& text) { ++texts[text]; }
    /// One number, or the parts of a place or a colour.
    void Add(const std::vector<double>& numbers);

    std::string Write() const;

    static std::string Write(const std::vector<double>& numbers);

private:
    std::map<std::string, int> texts;
    std::vector<double> sums; // by part
    int numberCount = 0;
};

/// By subject, and by who it is about.
using StateLines = std::map<std::string, std::map<std::string, std::string>>;

} // namespace Testing
