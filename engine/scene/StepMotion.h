#pragma once

namespace Engine
{

class Node;

/// Frames seldom fall on the end of a fixed step. What the last step has moved is seen on its way there, so
/// that it goes evenly at any frame rate: late updates and drawing find it between two steps, all others
/// where it is.
class StepMotion
{
public:
    /// From here on until the end it counts who moves.
    static void BeginStep();
    static void EndStep();
    static bool IsInStep() { return isInStep; }

    /// Before its first move in this step.
    static void Note(Node& node);
    /// It has not come here: it was put here.
    static void Jump(Node& node);

    /// Moves them back by what is left of the step; `share` of it is over.
    static void Show(float share);
    static void PutBack();

private:
    static inline bool isInStep = false;
};

} // namespace Engine
