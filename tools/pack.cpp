#include "client/config/ColumnNotes.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "tools/packer/ContentCheck.h"
#include "tools/packer/Packer.h"
#include "tools/tables/ClassGuide.h"
#include "tools/tables/TableGuide.h"

#include <cstdio>

namespace
{

/// Of tables and classes: for who remembers only a part of one.
std::string ListNamesWith(const std::string& part)
{
    std::vector<std::string> names;
    for (const auto& [table, columns] : Client::ColumnNotes::All())
    {
        names.push_back(table);
    }
    for (const Engine::Class* type : Engine::Class::All())
    {
        names.push_back(type->GetName());
    }
    std::string found;
    for (const std::string& name : names)
    {
        found += Engine::ToLower(name).find(Engine::ToLower(part)) != std::string::npos ? " " + name : "";
    }
    return found;
}

} // namespace

/// pack CONTENT OUTPUT: what the client is delivered with, from the content folder, which is looked over
/// first. pack --explain [NAME]: what the columns of a table mean, or what templates set of a component.
int main(int argc, char** argv)
{
    if (argc >= 2 && std::string_view(argv[1]) == "--explain")
    {
        const std::string table = argc > 2 ? argv[2] : "";
        if (!Tools::PrintTables(table) && !Tools::PrintClass(table))
        {
            const std::string similar = ListNamesWith(table);
            std::fprintf(stderr, "there is no table or component %s%s%s\n", table.c_str(),
                         similar.empty() ? "" : "; there are", similar.c_str());
            return 1;
        }
        return 0;
    }
    const bool writesAnyway = argc == 4 && std::string_view(argv[3]) == "--anyway";
    if (argc != 3 && !writesAnyway)
    {
        std::fprintf(stderr,
                     "usage: pack CONTENT OUTPUT [--anyway]  with faults, too\n"
                     "       pack --explain [NAME]     what a table's columns mean, a component's fields\n");
        return 2;
    }
    try
    {
        Tools::Packer packer(argv[1], argv[2]);
        for (const std::string& warning : packer.GetFiles().GetWarnings())
        {
            std::fprintf(stderr, "%s\n", warning.c_str());
        }
        (void)Engine::Display::OpenHeadless(1, 1); // or shaders are looked over without being compiled
        const int faults = Tools::ContentCheck(packer.GetFiles(), argv[1]).Run();
        const bool isWritten = faults == 0 || writesAnyway;
        if (isWritten)
        {
            packer.Run();
            std::printf("%d files written to %s\n", packer.CountWritten(), argv[2]);
        }
        if (faults > 0)
        {
            std::fprintf(stderr, "pack: %d fault%s in %s: %s\n", faults, faults > 1 ? "s" : "", argv[1],
                         isWritten ? "the game starts all the same"
                                   : "nothing was written (--anyway writes all the same)");
        }
        return isWritten ? 0 : 1;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "pack: %s\n", error.what());
        return 1;
    }
}
