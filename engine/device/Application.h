#pragma once

namespace Engine
{

/// The program as the device sees it. Whoever starts it sets these once.
struct Application
{
    /// The numbers are known to content and scripts.
    enum class Platform
    {
        MacEditor = 0,
        Mac = 1,
        Windows = 2,
        WindowsEditor = 7,
        IPhone = 8,
        Android = 11,
        Browser = 17
    };

    /// This is the Android build, wherever it runs.
    static inline Platform platform = Platform::Android;
    static inline std::string version = "1.0.4";
    /// Where the program keeps all that it writes. It outlives the run.
    static inline std::filesystem::path persistentFolder = "data";
    /// What the program was delivered with, read only.
    static inline std::filesystem::path builtInFolder = "content";
    /// The content sources of the desktop project; the project is what is around them.
    static inline std::filesystem::path dataFolder = "Assets";
};

} // namespace Engine
