#pragma once

namespace Engine
{

/// dynamic_cast for what is asked again and again: the answer for a class never changes, so it is kept. For
/// the main thread.
template <class T, class From> T* QuickCast(From* object)
{
    struct Answer
    {
        const std::type_info* type;
        ptrdiff_t offset;
    };
    constexpr ptrdiff_t no = std::numeric_limits<ptrdiff_t>::max();
    // By address, which each build gives anew. Two share a place, or those that are asked for in turn would
    // drive each other out.
    static std::array<std::array<Answer, 2>, 64> answers{};
    const std::type_info* type = &typeid(*object);
    auto& [answer, older] =
        answers[reinterpret_cast<uintptr_t>(type) / alignof(std::type_info) % answers.size()];
    auto* address = reinterpret_cast<std::conditional_t<std::is_const_v<From>, const char, char>*>(object);
    if (answer.type != type)
    {
        std::swap(answer, older);
    }
    if (answer.type != type)
    {
        const auto* found = dynamic_cast<const T*>(object);
        answer = {type, found != nullptr ? reinterpret_cast<const char*>(found) - address : no};
    }
    return answer.offset != no ? reinterpret_cast<T*>(address + answer.offset) : nullptr;
}

} // namespace Engine
