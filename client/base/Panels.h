#pragma once

#include "engine/core/Value.h"

namespace Client
{

/// What the shared services ask of the panel manager, which stands above them and sets these. A question that
/// nobody can show is passed over.
struct Panels
{
    struct Question
    {
        std::string text;
        std::function<void()> confirm = {};
        std::function<void()> cancel = {};
        bool hasOneButton = false;
    };

    static inline std::function<void(const std::string& panel, const Engine::Value::List& parameters)>
        ShowPanel;
    /// The same for a panel that is kept for the next time.
    static inline std::function<void(const std::string& panel, const Engine::Value::List& parameters)>
        ShowKeptPanel;
    /// Takes everything off the screen.
    static inline std::function<void()> ClearAll;
    static inline std::function<void(const std::string& panel, const std::string& text)> ShowTip;
    static inline std::function<void(const std::string& panel)> CloseTip;
    static inline std::function<void(const Question& question)> Ask;
    /// The device's back key: closes what is on top.
    static inline std::function<void()> CloseByDevice;
    static inline std::function<void()> AskToQuit;

    template <class... Parameters, class... Arguments>
    static void Call(const std::function<void(Parameters...)>& service, Arguments&&... arguments)
    {
        if (service)
        {
            service(std::forward<Arguments>(arguments)...);
        }
    }
};

} // namespace Client
