#include "tests/support/FailureLog.h"
#include "tests/support/Folders.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <pthread.h>

/// The search for leaks sometimes reads a garbled size for the thread-local data of a library opened at run
/// time (the drawing driver's), and crashes after the last test. Left out, they can't hide a leak either.
/// And memory that was freed stays with the program: to give it back and fetch it again took an eighth of the
/// tests' time. The rest keeps what is used in the processors' caches, for a sixth of that time: 2 MB that
/// were freed are held back, and still tell who uses what he gave up; no more of a new block is filled than
/// most objects have; and a few lines tell where a block comes from (docs/tests.md has the way to all of
/// them). What is undefined ends in an illegal instruction, and is told with its line.
extern "C" const char* __asan_default_options();
const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0:allocator_release_to_os_interval_ms=-1:handle_sigill=1:"
           "quarantine_size_mb=2:thread_local_quarantine_size_kb=64:max_malloc_fill_size=256:"
           "malloc_context_size=4:intercept_memcmp=0";
}

/// Libraries stay until the end. The drawing driver goes with its window, and what it keeps would count as
/// leaked, as nobody is left who knows it.
int dlclose(void* /*library*/) noexcept
{
    return 0;
}

/// For each thread the sanitizer keeps a book of its whole stack, which tests with their thousands of short
/// threads feel: an eighth of the usual size does.
static void KeepStacksSmall()
{
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, 1 << 20);
    pthread_setattr_default_np(&attributes);
    pthread_attr_destroy(&attributes);
}

int main(int argc, char** argv)
{
    KeepStacksSmall();
    // Compiled shaders are kept for the other parts and the next run; not at home, where nobody asked for
    // them.
    setenv("MESA_SHADER_CACHE_DIR", (Testing::BuildFolder() / "shaders").c_str(), 0);
    // For the client, which a test starts.
    setenv("ASAN_OPTIONS", "handle_sigill=1", 0);
    std::filesystem::current_path(Testing::BuildFolder()); // whoever is told no folder writes where he stands
    testing::InitGoogleTest(&argc, argv);
    Testing::FailureLog::Install();
    const int result = RUN_ALL_TESTS();
    // Else it would say that all went well. Only a part of a divided run may have nothing to do.
    const std::string names = GTEST_FLAG_GET(filter);
    if (testing::UnitTest::GetInstance()->test_to_run_count() == 0 && names != "*" &&
        getenv("GTEST_TOTAL_SHARDS") == nullptr)
    {
        std::fprintf(stderr, "no test's whole name fits %s\n", names.c_str());
        return 1;
    }
    return result;
}
