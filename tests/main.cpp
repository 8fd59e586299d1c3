#include "tests/support/FailureLog.h"

#include <gtest/gtest.h>

/// The search for leaks sometimes reads a garbled size for the thread-local data of a library opened at run
/// time (the drawing driver's), and crashes after the last test. Left out, they can't hide a leak either.
/// And memory that was freed stays with the program: to give it back and fetch it again took an eighth of the
/// tests' time.
extern "C" const char* __asan_default_options();
const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0:allocator_release_to_os_interval_ms=-1";
}

int main(int argc, char** argv)
{
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 0); // or Mesa fills one at home, and it counts as a leak
    testing::InitGoogleTest(&argc, argv);
    Testing::FailureLog::Install();
    return RUN_ALL_TESTS();
}
