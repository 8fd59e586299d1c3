#include "tests/support/FailureLog.h"
#include "tests/support/Folders.h"

#include <gtest/gtest.h>

/// The search for leaks sometimes reads a garbled size for the thread-local data of a library opened at run
/// time (the drawing driver's), and crashes after the last test. Left out, they can't hide a leak either.
/// And memory that was freed stays with the program: to give it back and fetch it again took an eighth of the
/// tests' time. So did to hold back 256 MB of it, where 16 still tell who uses what he gave up.
/// What is undefined ends in an illegal instruction, and is told with its line.
extern "C" const char* __asan_default_options();
const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0:allocator_release_to_os_interval_ms=-1:quarantine_size_mb=16:"
           "malloc_context_size=12:handle_sigill=1";
}

int main(int argc, char** argv)
{
    // Compiled shaders are kept for the other parts and the next run; not at home, where nobody asked for
    // them.
    setenv("MESA_SHADER_CACHE_DIR", (Testing::BuildFolder() / "shaders").c_str(), 0);
    setenv("ASAN_OPTIONS", "handle_sigill=1", 0);          // for the client, which a test starts
    std::filesystem::current_path(Testing::BuildFolder()); // whoever is told no folder writes where he stands
    testing::InitGoogleTest(&argc, argv);
    Testing::FailureLog::Install();
    return RUN_ALL_TESTS();
}
