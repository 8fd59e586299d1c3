#pragma once

namespace Testing
{

/// What the game logs is shown for tests that fail or crash, and then only the last of it: what went wrong
/// stands above. LOG=1 in the environment shows all of it as it comes.
struct FailureLog
{
    static void Install();
};

} // namespace Testing
