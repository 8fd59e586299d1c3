/*
 * Finds out what began to sound, and which endless sounds ended, by comparing what sounds now with
 * the list kept from the last call. Listen() replaces that list, so a sound it has told is not
 * told again by Keep(), which calls it too. Keep() counts the news of each call until Take()
 * writes and empties them.
 */
#include "tests/courses/SoundWatch.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/courses/Course.h"

namespace Testing
{

std::vector<std::string> SoundWatch::Listen()
{
    std::vector<std::string> news;
    std::vector<Sound> now;
    for (const auto* source : Engine::AudioSource::GetAllSounding())
    {
        if (source->IsPlaying() && source->GetClip())
        {
            now.push_back({source, source->GetClip()->GetName(), source->GetTime(), source->IsLooping()});
        }
    }
    const auto isIn = [](const std::vector<Sound>& list, const Sound& one, bool isSameTurn)
    {
        return std::ranges::any_of(list,
                                   [&](const Sound& other)
                                   {
                                       // A clip whose time has gone back was started again: from
                                       // 0.9 to 0.1 is news, from 0.1 to 0.9 is not. Endless ones
                                       // go back with every round, so source and name are enough.
                                       return other.source == one.source && other.name == one.name &&
                                              (!isSameTurn || one.isEndless || other.time <= one.time);
                                   });
    };
    for (const Sound& sound : now)
    {
        if (!isIn(sounds, sound, true))
        {
            news.push_back(Engine::Concat(sound.name, " at ", Course::Round(sound.source->GetVolume(), 2)));
        }
    }
    for (const Sound& sound : sounds)
    {
        if (sound.isEndless && !isIn(now, sound, false))
        {
            news.push_back(sound.name + " stops");
        }
    }
    sounds = std::move(now);
    return news;
}

void SoundWatch::Keep()
{
    for (const std::string& sound : Listen())
    {
        ++kept[sound];
    }
}

std::string SoundWatch::Take()
{
    std::string text;
    for (const auto& [sound, count] : std::exchange(kept, {}))
    {
        text += Engine::Concat(text.empty() ? "" : ", ", sound, count > 1 ? Engine::Concat(" ×", count) : "");
    }
    return text;
}

} // namespace Testing
