#pragma once

namespace Tools
{

/// Scenes, shaders and assets straight from the content folder, without packing it.
class SourceContent
{
public:
    explicit SourceContent(std::filesystem::path folder);
    ~SourceContent();

    std::optional<std::string> Read(const std::string& path) const;

private:
    std::filesystem::path folder;
};

} // namespace Tools
