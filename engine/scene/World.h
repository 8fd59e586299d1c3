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
    ///
    /// A long frame may come in parts. All but its last are not seen: nothing is drawn, and whoever waits for
    /// the end of the frame goes on waiting.
    void Step(float frameTime, bool isSeen = true);

    /// Ends the program after this frame; "quit" hooks have run by then.
    static void Quit(int exitCode = 0);
    static bool IsQuitting();
    static int GetExitCode();

    /// What the other layers of the engine do in a frame: Step() says when. Each registers from a static
    /// object beside its source.
    enum class Turn
    {
        Input,
        WidgetInput,
        Gestures,
        ScenePress,
        Physics, // frameTime is the fixed step's
        Animation,
        BackKey,
        Widgets,
        Cameras,
        ImmediateWidgets,
        Audio,
        Count
    };
    struct System
    {
        System(Turn turn, const char* name, void (*run)(float frameTime));
    };
    /// What forgets an earlier world's state when a new one begins; registered in the same way.
    struct Start
    {
        explicit Start(void (*forget)());
    };
};

} // namespace Engine
