#pragma once

namespace Client
{

/// The texts of the current locale, by key.
class RegionTextLoader
{
public:
    static RegionTextLoader& GetInstance();

    /// Replaces all texts by those of a locale file, and fills its gaps with what the program came with. A
    /// file that is damaged leaves none; the reason is logged.
    [[nodiscard]] bool LoadFile(const std::string& filePath);
    /// Every letter of that file can be made out.
    bool IsWhole() const { return isWhole; }
    /// Empty for a key without a text.
    const std::string& GetDescripton(std::string_view id) const;

private:
    std::unordered_map<std::string, std::string> texts;
    bool isWhole = false;
};

} // namespace Client
