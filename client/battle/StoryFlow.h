#pragma once

namespace TavGamePlay
{

/// What battles ask of the stories that levels tell. Whoever tells them sets these; until then a story ends as
/// soon as it begins.
struct StoryFlow
{
    static inline std::function<void(int storyId)> Prepare = [](int) {};
    /// Calls back when the story has ended.
    static inline std::function<void(int storyId, std::function<void()> ended)> Begin = [](int, const auto& ended)
    {
        if (ended)
        {
            ended();
        }
    };
    /// Ends a running story and hides what belongs to it.
    static inline std::function<void()> HideAndFinish = [] {};
    static inline std::function<void()> Destroy = [] {};
};

} // namespace TavGamePlay
