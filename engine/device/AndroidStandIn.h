#pragma once

#include "engine/device/AndroidBridge.h"

namespace Engine
{

/// Answers as a phone would, where there is none: it takes its screenshots and photos, and its back key is
/// the keyboard's escape key. It remembers what it was asked.
class AndroidStandIn : public AndroidBridge
{
public:
    Value Call(const std::string& method, const Value::List& arguments) override;
    Value CallStatic(const std::string& className, const std::string& method,
                     const Value::List& arguments) override;

    int keyboardHeight = 0; // pixels, while text is awaited

    /// "onNotificationShowDelay(an int 7, a text …)", the latest last; as many as the last hundred.
    const std::deque<std::string>& GetCalls() const { return calls; }

    /// Calls the receiver's method on a later frame, as the Android side does.
    static void Answer(const std::string& method, Value::List arguments = {});

private:
    void Remember(const std::string& name, const Value::List& arguments);

    std::deque<std::string> calls;
};

} // namespace Engine
