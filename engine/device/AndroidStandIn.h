#pragma once

#include "engine/device/AndroidBridge.h"

namespace Engine
{

/// Answers as a phone would, where there is none. It remembers what it was asked.
class AndroidStandIn : public AndroidBridge
{
public:
    Value Call(const std::string& method, const Value::List& arguments) override;
    Value CallStatic(const std::string& className, const std::string& method,
                     const Value::List& arguments) override;
    Value CallOn(const Value& object, const std::string& method, const Value::List& arguments) override;
    Value Make(const std::string& className, const Value::List& arguments) override;
    Value ReadStatic(const std::string& className, const std::string& field) override;
    Value GetActivity() override;
    void RunOnUiThread(std::function<void()> task) override;

    /// Plays the methods of a class that isn't Android's own, or only some of one that is: nothing leaves the
    /// answer to the phone.
    using Actor =
        std::function<std::optional<Value>(const std::string& method, const Value::List& arguments)>;
    static bool Play(std::string className, Actor actor);
    /// Opens what another program of the phone would show.
    static inline std::function<void(const std::string& address)> openAddress;

    int keyboardHeight = 0; // pixels, while text is awaited
    int apiLevel = 28;
    std::string language = "en";
    std::string country = "US";
    std::set<std::string> apps; // packages that are installed beside this one

    /// "onNotificationShowDelay(an int 7, a text …)", the latest last; as many as the last thousand.
    const std::deque<std::string>& GetCalls() const { return calls; }
    void ForgetCalls() { calls.clear(); }

    /// Calls the receiver's method on a later frame, as the Android side does.
    static void Answer(const std::string& method, Value::List arguments = {});
    static void AnswerTo(const std::string& receiver, const std::string& method, Value::List arguments = {});

private:
    Value Perform(const std::string& className, const std::string& method, const Value::List& arguments);
    void Remember(const std::string& name, const Value::List& arguments);

    std::deque<std::string> calls;
};

} // namespace Engine
