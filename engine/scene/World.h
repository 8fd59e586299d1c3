#pragma once

namespace Engine
{

/// The running program: one at a time, made by main or by a test. Everything of the scene lives in it.
class World
{
public:
    World();
    World(const World&) = delete;
    ~World();

    /// One frame, in its fixed order:
    /// results of background work, scene changes → fixed steps (components, physics, contacts) → frame
    /// updates in order of creation → routines that are due → animation with its clip events → late updates →
    /// drawing → end-of-frame routines → freed memory.
    void Step(float frameTime);

    /// Ends the program after this frame; "quit" hooks have run by then.
    static void Quit(int exitCode = 0);
    static bool IsQuitting();
    static int GetExitCode();

    /// Where the other layers of the engine take their turn. Register from a static object beside the layer's
    /// source.
    enum class Turn
    {
        Start,     // once, when a world begins: forget the last one's state; frameTime is 0
        Input,     // before anything else of the frame
        FixedStep, // after the components' fixed steps; frameTime is the step's
        Animation, // after routines
        Late,      // after the late updates
        Draw,
        End // after the end-of-frame routines
    };
    struct System
    {
        System(Turn turn, const char* name, void (*run)(float frameTime));
    };
};

} // namespace Engine
