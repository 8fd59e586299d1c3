#pragma once

namespace Client
{

/// What the player sees of an update, and is asked.
class UpdateView
{
public:
    virtual ~UpdateView() = default;

    // The bar starts anew.
    virtual void BeginDownload() = 0;
    virtual void BeginExtraction() = 0;
    virtual void BeginWaiting() = 0; // for something without numbers

    virtual void Describe(const std::string& text) = 0;
    virtual void ShowProgress(float share, const std::string& text) = 0;
    virtual void HideProgressText() = 0;
    virtual void ShowSpeed(int64_t bytesPerSecond) = 0;
    virtual void ShowSize(float done, float all) = 0;
    virtual void HideSize() = 0;

    /// Something went wrong: once more, or not at all.
    virtual void AskAgain(bool isDiskFull, std::function<void()> retry) = 0;
    virtual void End() = 0;
};

} // namespace Client
