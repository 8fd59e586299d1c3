#pragma once

namespace Engine
{

/// Waits for several things at once: calls back when all that were added have come, and once. Adding ends
/// with the object's own life, so that nothing is called too early, and without any thing it calls there and
/// then.
///
///     WhenAll all([this] { Begin(); });
///     load(first, all.Add());
///     load(second, all.Add());
class WhenAll
{
public:
    explicit WhenAll(std::function<void()> done) : state(std::make_shared<State>(1, std::move(done))) {}
    WhenAll(const WhenAll&) = delete;
    WhenAll& operator=(const WhenAll&) = delete;
    ~WhenAll() { Arrive(*state); }

    /// To be called when one more has come, or will never come.
    std::function<void()> Add()
    {
        ++state->left;
        return [state = state, hasCome = std::make_shared<bool>(false)]
        {
            if (!std::exchange(*hasCome, true))
            {
                Arrive(*state);
            }
        };
    }

private:
    struct State
    {
        State(int left, std::function<void()> done) : left(left), done(std::move(done)) {}
        int left;
        std::function<void()> done;
    };
    static void Arrive(State& state)
    {
        if (--state.left == 0)
        {
            std::exchange(state.done, nullptr)();
        }
    }

    std::shared_ptr<State> state;
};

} // namespace Engine
