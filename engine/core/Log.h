#pragma once

namespace Engine
{

/// The engine's log. Off, it neither prints nor gives notice.
class Log
{
public:
    enum class Severity
    {
        Info,
        Warning,
        Error,
        Exception
    };
    struct Line
    {
        Severity severity;
        std::string message;
        std::string stack; // where it came from, as far as known
    };

    static void Info(std::string_view message);
    static void Warning(std::string_view message);
    static void Error(std::string_view message);
    /// An error that the engine's tick has caught. It also goes to standard error, whatever the switch says.
    static void Caught(std::string_view where, std::string_view what, std::string_view stack = {});
    static void Write(Severity severity, std::string_view message, std::string_view stack = {});

    static void SwitchOn(bool on);
    static bool IsOn();
    /// The whole log stays on, whoever switches it off (a setting of the user's).
    static void KeepOn(bool keep);

    /// Called for each printed line, on the thread that prints it; lines printed meanwhile give no notice.
    static int OnLine(std::function<void(const Line&)> notice);
    static void RemoveNotice(int token);
};

} // namespace Engine
