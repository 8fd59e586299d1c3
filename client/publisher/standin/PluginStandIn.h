#pragma once

#include "engine/core/Json.h"
#include "engine/core/Value.h"

namespace GameOrvani
{

/// Answers as the publisher's Android plug-in would, where there is no phone: dialogs, permissions, banner
/// and floating menu are shown in the game's own interface.
class PluginStandIn
{
public:
    struct Question
    {
        std::string text;
        std::string yes;
        std::string no; // none: one button
    };
    using Answer = std::function<void(bool isYes)>;

    /// Whoever answers the phone's dialogs: the player, or a test.
    static inline std::function<void(const Question&, Answer)> ask;
    /// As on a phone on which the game was never started.
    static void Forget();

    // The plug-in's classes.
    static Engine::Value PlayProxy(const std::string& method, const Engine::Value::List& arguments);
    static Engine::Value PlayMessage(const std::string& method, const Engine::Value::List& arguments);
    static Engine::Value PlayPlugin(const std::string& method, const Engine::Value::List& arguments);
    static Engine::Value PlayChooser(const std::string& method, const Engine::Value::List& arguments);

private:
    static void Ask(const Question& question, Answer answer);
    static void StartBanner();
    static void AskPermission(const std::string& permission);
    static void ForgetRefusal(const std::string& permission);
    static void Capture(const std::string& file, const std::string& user);

    struct State
    {
        std::string menuReceiver, permissionReceiver, captureReceiver, messageReceiver, shareReceiver;
        Engine::Json menu, banner;
        bool isBannerShown = false;
        std::set<std::string> granted;
        std::map<std::string, int> refusals;
    };
    static State state;
};

} // namespace GameOrvani
