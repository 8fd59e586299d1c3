/*
 * Checks that log calls made from a script arrive in the engine's log with the right severity,
 * text and subject. A listener keeps the latest line, and each script call in the table is
 * compared with it.
 */
#include "client/base/lmDebug.h"
#include "tests/support/Scripts.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using Engine::Log;
using Severity = Log::Severity;

class ScriptLog : public Testing::SteppedWorld
{
};

TEST_F(ScriptLog, KeepsWhatKindOfLineItIsAndWhomItIsAbout)
{
    Log::Line last;
    const int notice = Log::OnLine([&last](const Log::Line& line) { last = line; });
    Testing::Scripts scripts;
    scripts.Set("wolf", &Engine::Node::Create("wolf"));
    // A second argument names whom the line is about and ends up in the stack text. A lone
    // argument is the message, even if it is a node, which is then written as its type.
    const std::tuple<const char*, Severity, const char*, const char*> cases[] = {
        {"Log('a')", Severity::Info, "a", ""},
        {"Log('a', wolf)", Severity::Info, "a", "about wolf"},
        {"LogWarning('b')", Severity::Warning, "b", ""},
        {"LogWarning('b', wolf)", Severity::Warning, "b", "about wolf"},
        {"LogError('c')", Severity::Error, "c", ""},
        {"LogError('c', wolf)", Severity::Error, "c", "about wolf"},
        {"LogException('d')", Severity::Exception, "d", ""},
        {"LogException('d', wolf)", Severity::Exception, "d", "about wolf"},
        {"Log(2.5)", Severity::Info, "2.5", ""},
        {"Log(wolf)", Severity::Info, "Engine.Node", ""},
    };
    for (const auto& [call, severity, message, stack] : cases)
    {
        // Emptied first, so a call that logs nothing can't pass on the line before it.
        last = {};
        scripts.Run(std::string("lmDebug.") + call);
        EXPECT_EQ(std::tie(last.severity, last.message, last.stack),
                  std::tuple(severity, std::string(message), std::string(stack)))
            << call;
    }
    // The listener writes into a local variable and must not outlive it.
    Log::RemoveNotice(notice);
}

} // namespace
