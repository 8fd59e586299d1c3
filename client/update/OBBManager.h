#pragma once

namespace UpdateExtraction
{
class Extraction;
}

namespace Client
{

/// The archive that a store keeps beside the program on Android, for what is too large to be in it.
class OBBManager
{
public:
    static OBBManager& GetInstance();

    static std::string GetOBBFileName();
    bool IsOBBFileExist() const;
    /// Unpacks it into the data folder, on a thread of its own. The function is for when there is none, and
    /// is called at once.
    void ExtractOBBFiles(const std::function<void()>& extractCallBack);

private:
    OBBManager();
    ~OBBManager();

    std::unique_ptr<UpdateExtraction::Extraction> extraction; // while it is at work
};

} // namespace Client
