/*
 * Keeps one set of credentials for the whole process behind a mutex; readers get a copy, which a
 * later Use() can't change.
 */
#include "engine/net/Credentials.h"

namespace Engine
{

namespace
{

std::mutex mutex;
Credentials used;

} // namespace

void Credentials::Use(Credentials wanted)
{
    const std::lock_guard lock(mutex);
    used = std::move(wanted);
}

Credentials Credentials::Get()
{
    const std::lock_guard lock(mutex);
    return used;
}

} // namespace Engine
