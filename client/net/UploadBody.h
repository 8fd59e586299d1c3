#pragma once

namespace Client
{

/// A file and some fields as one form, as browsers send it.
struct UploadBody
{
    using Fields = std::vector<std::pair<std::string, std::string>>;

    /// Another one each time.
    static std::string MakeBoundary();
    /// The server learns the file's whole path on the device.
    static std::string Make(const std::string& boundary, const std::string& fileKeyName,
                            const std::string& filePath, std::string_view file, const Fields& fields);
};

} // namespace Client
