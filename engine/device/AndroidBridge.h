#pragma once

#include "engine/core/Convert.h"

namespace Engine
{

/// The way to the Android side of the program. What it throws reaches the caller; handles are its own
/// business. The other way round the Android side calls described methods by name, on the node that is named
/// here.
class AndroidBridge
{
public:
    static constexpr const char* ReceiverName = "device";

    virtual ~AndroidBridge() = default;

    /// A method of the activity that is in front. Takes ints, floats and texts.
    virtual Value Call(const std::string& method, const Value::List& arguments) = 0;
    /// A static method of a Java class, which gets the activity as its first argument.
    virtual Value CallStatic(const std::string& className, const std::string& method,
                             const Value::List& arguments) = 0;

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
