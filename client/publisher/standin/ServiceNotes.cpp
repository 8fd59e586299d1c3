/*
 * Logs each note and keeps the latest 1000 behind one mutex, until Take hands them over and leaves
 * the list empty.
 */
#include "client/publisher/standin/ServiceNotes.h"
#include "engine/core/Log.h"

namespace GameOrvani
{

namespace
{

std::mutex mutex;
std::vector<std::string> notes;

} // namespace

void ServiceNotes::Add(const std::string& line)
{
    Engine::Log::Info("service: " + line);
    constexpr size_t memory = 1000;
    const std::lock_guard lock(mutex);
    // Full: the oldest note makes room, so the list stays at 1000.
    if (notes.size() == memory)
    {
        notes.erase(notes.begin());
    }
    notes.push_back(line);
}

std::vector<std::string> ServiceNotes::Take()
{
    const std::lock_guard lock(mutex);
    return std::exchange(notes, {});
}

} // namespace GameOrvani
