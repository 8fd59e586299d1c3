#pragma once

namespace Client
{

/// The texts of the current locale, by key.
class RegionTextLoader
{
public:
    static RegionTextLoader& GetInstance();

    /// Replaces all texts by those of a locale file. A file that is damaged leaves none; the reason is
    /// logged.
    [[nodiscard]] bool LoadFile(const std::string& filePath);
    /// Empty for a key without a text.
    const std::string& GetDescripton(std::string_view id) const;

private:
    std::unordered_map<std::string, std::string> texts;
};

} // namespace Client
