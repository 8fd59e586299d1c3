#include "tools/packer/Packer.h"

#include <cstdio>

/// pack CONTENT OUTPUT: what the client is delivered with, from the content folder.
int main(int argc, char** argv)
{
    if (argc != 3)
    {
        std::fprintf(stderr, "usage: pack CONTENT OUTPUT\n");
        return 2;
    }
    try
    {
        Tools::Packer packer(argv[1], argv[2]);
        packer.Run();
        for (const std::string& warning : packer.GetWarnings())
        {
            std::fprintf(stderr, "%s\n", warning.c_str());
        }
        std::printf("%d files written to %s\n", packer.CountWritten(), argv[2]);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "pack: %s\n", error.what());
        return 1;
    }
}
