#pragma once

#include "engine/core/Convert.h"

namespace Engine
{

/// The way to the Android side of the program. What it throws reaches the caller. Arguments and results are
/// numbers, texts, and objects that earlier calls gave. The other way round the Android side calls described
/// methods by name, on the node that is named here or that it was told.
class AndroidBridge
{
public:
    static constexpr const char* ReceiverName = "device";

    virtual ~AndroidBridge() = default;

    /// A method of the activity that is in front.
    virtual Value Call(const std::string& method, const Value::List& arguments) = 0;
    virtual Value CallStatic(const std::string& className, const std::string& method,
                             const Value::List& arguments) = 0;
    virtual Value CallOn(const Value& object, const std::string& method, const Value::List& arguments) = 0;
    virtual Value Make(const std::string& className, const Value::List& arguments) = 0;
    virtual Value ReadStatic(const std::string& className, const std::string& field) = 0;
    virtual Value GetActivity() = 0;
    /// Later, on the thread that draws Android's own dialogs.
    virtual void RunOnUiThread(std::function<void()> task) = 0;

    template <class... Arguments> Value CallWith(const std::string& method, const Arguments&... arguments)
    {
        return Call(method, {ToValue(arguments)...});
    }

    /// A stand-in for a phone unless another was set.
    static AndroidBridge& Get();
    /// Null brings the stand-in back.
    static void Set(AndroidBridge* bridge);
};

} // namespace Engine
