/*
 * Decides what becomes of a fetched file, keeping digest and tries per path until a final verdict.
 */
#include "client/update/SecondLook.h"
#include "engine/core/Log.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

namespace Client
{

SecondLook::Verdict SecondLook::Judge(const std::filesystem::path& file, bool isRight)
{
    constexpr int mostTries = 4;
    Seen& last = seen[file];
    // The old digest meets the new one here; equal bytes twice count as Good.
    if (isRight || std::exchange(last.digest, Engine::Md5OfFile(file)) == last.digest)
    {
        seen.erase(file);
        return Verdict::Good;
    }
    Engine::Log::Warning("not what the server has announced: " + file.filename().string());
    Engine::Files::Delete(file);
    // Three times Again, then Damaged.
    if (++last.tries < mostTries)
    {
        return Verdict::Again;
    }
    seen.erase(file);
    return Verdict::Damaged;
}

} // namespace Client
