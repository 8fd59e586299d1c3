#pragma once

#include "engine/io/ArchiveWriter.h"

#include <gtest/gtest.h>

namespace Testing
{

/// Names and what the files of these names hold. The folders above the archive are made.
template <class Entries = std::initializer_list<std::pair<std::string, std::string>>>
void WriteArchive(const std::filesystem::path& archive, const Entries& entries, int level = 9,
                  const std::string& password = {})
{
    std::filesystem::create_directories(archive.parent_path());
    Engine::ArchiveWriter writer(archive, level, password);
    for (const auto& [name, data] : entries)
    {
        ASSERT_TRUE(writer.Add(name, data));
    }
    ASSERT_TRUE(writer.Finish());
}

} // namespace Testing
