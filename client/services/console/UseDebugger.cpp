/*
 * Feeds the device console with sample values and log lines after the key A goes down. OnFrame
 * starts Run without asking whether an earlier run is still going, and Run pauses between its
 * steps.
 */
#include "client/services/console/UseDebugger.h"
#include "client/services/console/DeviceDebug.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"

namespace DeviceRuntimeDebug
{

using namespace Engine;

namespace
{

constexpr float pause = 2;

void WriteLines(int count, size_t length)
{
    static const std::string keys = "1234567890 qwertyuiop asdfghjkl zxcvbnm ";
    std::string line;
    // The last piece is cut to fit: a length of 250 takes the 40 characters six times, then the
    // first 10.
    while (line.size() < length)
    {
        line += keys.substr(0, length - line.size());
    }
    for (int i = 0; i < count; ++i)
    {
        DeviceDebug::GetInstance().Log(line);
    }
}

} // namespace

void UseDebugger::OnFrame()
{
    if (Input::WentKeyDown(KeyCode::A))
    {
        StartRoutine(Run());
    }
}

Routine UseDebugger::Run()
{
    co_await WaitSeconds(pause);
    DeviceDebug::GetInstance().SetInt(0, "FOV", 43);
    co_await WaitSeconds(pause);
    DeviceDebug::GetInstance().SetFloat(1, "Blur", 0.5f);
    WriteLines(8, 40);
    co_await WaitSeconds(pause);
    // Slot 0 held "FOV" until now, so this replaces a name as well as a value.
    DeviceDebug::GetInstance().SetString(0, "Coc", "1234556");
    WriteLines(20, 80);
    co_await WaitSeconds(pause);
    DeviceDebug::GetInstance().SetInt(2, "FOV", 43);
    WriteLines(1, 250);
    co_await WaitSeconds(pause);
    WriteLines(10, 25);
    // Single lines that grow from 10 to 250 characters.
    for (size_t i = 1; i <= 25; ++i)
    {
        co_await WaitSeconds(pause);
        WriteLines(1, i * 10);
    }
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::UseDebugger, Engine::Component) {}
