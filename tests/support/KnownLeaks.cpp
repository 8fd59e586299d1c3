/// What libraries keep for good, and the search for leaks would hold against us: the drawing driver its
/// compiled shaders, and the way to the desktop what it has asked a session bus that isn't there. Part of
/// each program that the tests start, as well as of the tests.
extern "C" const char* __lsan_default_suppressions();
const char* __lsan_default_suppressions()
{
    return "leak:libgallium\nleak:libdbus\n";
}

extern "C" const char* __lsan_default_options();
const char* __lsan_default_options()
{
    return "print_suppressions=0";
}
