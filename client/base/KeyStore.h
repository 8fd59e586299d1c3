#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// A small JSON object in a file, for the few values that must outlive the program. Nothing is kept in
/// memory: what is written is seen by the next read, by anyone. A crash leaves the old content or the new.
class KeyStore
{
public:
    explicit KeyStore(std::filesystem::path file) : file(std::move(file)) {}

    /// Null when there is no such key.
    Engine::Json Read(std::string_view key) const;
    /// False, and nothing is changed, also when what it holds can't be read just now.
    bool Write(std::string_view key, Engine::Json value) const;
    /// Else a null says nothing about the key.
    bool IsReadable() const { return Load().has_value(); }

private:
    /// Nothing when the file is there and can't be read.
    std::optional<Engine::Json> Load() const;

    std::filesystem::path file;
};

} // namespace Client
