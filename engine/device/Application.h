#pragma once

namespace Engine
{

/// The program as the device sees it. Whoever starts it sets these once.
struct Application
{
    static inline std::string version = "1.0.0";
    /// Where the program keeps all that it writes. It outlives the run.
    static inline std::filesystem::path persistentFolder = "data";
    /// What the program was delivered with, read only.
    static inline std::filesystem::path builtInFolder = "content";
};

} // namespace Engine
