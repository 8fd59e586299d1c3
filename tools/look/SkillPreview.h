#pragma once

#include "engine/core/Json.h"

namespace Tools
{

class SourceContent;

/// A skill without a fight: the hero whose row has it performs it at a second one, again and again, in the
/// middle of the scene. Nobody is hurt.
class SkillPreview
{
public:
    /// std::invalid_argument for a skill that no row has, or that shows nothing.
    SkillPreview(const SourceContent& content, int skill);

    void Step();

private:
    static constexpr int Pause = 150; // frames from one performance to the next

    int frame = 0;
    std::function<void()> perform;
};

} // namespace Tools
