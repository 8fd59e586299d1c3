#pragma once

#include "engine/scene/Component.h"

namespace GameOrvani
{

class SDKAlertMessage;

enum class PermissionResult
{
    GRANTED, // long ago
    ALLOW,
    DENY,
    NEVERASK // refused for good
};

/// Asks the player for one of Android's permissions, with a word before and another when he refuses. One
/// request at a time; the last answer for each permission is kept.
class SDKPermission : public Engine::Component
{
public:
    using Answered = std::function<void(PermissionResult)>;

    void SetUp(SDKAlertMessage& a_alert);
    /// Empty messages are left out. Refused for good, an important one leads to the phone's settings.
    void AskPermission(const std::string& permission, const std::string& a_msg1, const std::string& a_msg2,
                       const std::string& a_yes, const std::string& a_no, bool isImportant,
                       Answered a_delegate);
    /// With the publisher's words for yes and no.
    void AskPermission(const std::string& permission, const std::string& a_msg1, const std::string& a_msg2,
                       bool isImportant, Answered a_delegate);
    PermissionResult HasPermission(const std::string& permission);
    void ShowAppSetting();

    /// The phone's answer: the number of a result.
    void AskPermissionFromNative(const std::string& a_result);

private:
    void OnCreated() override;

    struct Request
    {
        std::string permission, msg1, msg2, yes, no;
        bool isImportant = false;
        Answered answered;
        bool isAsked = false; // the phone is to answer
        bool isSecondTime = false;
    };
    void StartFirst();
    void OnMessage1();
    void OnMessage2(bool isYes);
    void AskPhone();
    void Finish(PermissionResult result);

    Engine::Ref<SDKAlertMessage> alert;
    std::deque<Request> requests; // the first is in progress
};

} // namespace GameOrvani
