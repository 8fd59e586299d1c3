#pragma once

namespace Client
{

/// Asset map files: which bundle holds which asset. A file has the length of its text (int32), the text in
/// UTF-8, then a record of four int32 for each entry: start and length of the key, start and length of the
/// value, in UTF-16 units of the text.
class ABExtractItemBuilder
{
public:
    using AssetMapper = std::map<std::string, std::string>;

    /// Of a damaged file, the good records before the damage. Empty for a missing one.
    static AssetMapper BuildAssetMapper(const std::filesystem::path& path, bool* isDamaged = nullptr);
    /// The bytes of such a file.
    static std::string Build(const AssetMapper& assetMapper);
    /// The old file stays until the new one is complete.
    [[nodiscard]] static bool BuildMapperFile(const AssetMapper& assetMapper,
                                              const std::filesystem::path& outputPath);
};

} // namespace Client
