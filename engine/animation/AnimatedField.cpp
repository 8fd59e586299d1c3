/*
 * Lets a clip read and write a component's field through the class descriptions, whatever its
 * type, as a Vector4. The constructor looks up component and member once, checks that the member
 * can be written and has a supported type, and stores its first value as the rest. A later Set
 * turns the four numbers back into the field's own type and hands the result to the member's
 * setter.
 */
#include "engine/animation/AnimatedField.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

/// The structs of up to four single-precision numbers.
struct Form
{
    const Class* type;
    Vector4 (*spread)(const Value&);
    Value (*gather)(Vector4);
};
const Form* FindForm(const Type& type)
{
    // Built at the first call and kept, so the returned pointers stay valid. Unused numbers are 0:
    // a Vector2 of 3 and 4 spreads to 3, 4, 0, 0, and gathering drops the last two.
    static const std::array forms{
        Form{FindClass<Vector2>(),
             [](const Value& value) { return Vector4(FromValue<Vector2>(value), 0, 0); },
             [](Vector4 numbers) { return ToValue(Vector2(numbers)); }},
        Form{FindClass<Vector3>(), [](const Value& value) { return Vector4(FromValue<Vector3>(value), 0); },
             [](Vector4 numbers) { return ToValue(Vector3(numbers)); }},
        Form{FindClass<Vector4>(), [](const Value& value) { return FromValue<Vector4>(value); },
             [](Vector4 numbers) { return ToValue(numbers); }},
        Form{FindClass<Color>(),
             [](const Value& value)
             {
                 const auto color = FromValue<Color>(value);
                 return Vector4(color.r, color.g, color.b, color.a);
             },
             [](Vector4 numbers) {
                 return ToValue(Color{numbers.x, numbers.y, numbers.z, numbers.w});
             }}};
    const Class* wanted = type.kind == Type::Kind::Copy ? type.getClass() : nullptr;
    const auto found =
        std::find_if(forms.begin(), forms.end(), [wanted](const Form& form) { return form.type == wanted; });
    // A type of another kind leaves wanted null, which must not match a form whose class was not
    // found.
    return wanted != nullptr && found != forms.end() ? &*found : nullptr;
}

bool IsNumber(const Type& type)
{
    return type.kind == Type::Kind::Float || type.kind == Type::Kind::Double ||
           type.kind == Type::Kind::Int || type.kind == Type::Kind::Bool;
}

} // namespace

AnimatedField::AnimatedField(Node* node, const std::string& type, const std::string& field)
{
    const Class* wanted = Class::Find(type);
    component = node != nullptr && wanted != nullptr ? node->Get(*wanted) : nullptr;
    member = component ? wanted->FindMember(field) : nullptr;
    if (member == nullptr || !member->set || (!IsNumber(*member->type) && FindForm(*member->type) == nullptr))
    {
        // A null member is what makes Set do nothing; rest stays at zeros.
        member = nullptr;
        Log::Warning(Concat("a clip changes ", field, " of a ", type, ", which ",
                            node != nullptr ? node->GetName() : "its node", " does not have as a number"));
        return;
    }
    // Only after the checks, since Get uses member and component without testing them.
    rest = Get();
}

Vector4 AnimatedField::Get() const
{
    const Value value = member->get(component.Get());
    if (const Form* form = FindForm(*member->type))
    {
        return form->spread(value);
    }
    const float number = member->type->kind == Type::Kind::Bool ? (value.AsBool() ? 1.0f : 0.0f)
                                                                : static_cast<float>(value.AsDouble());
    return {number, 0, 0, 0};
}

void AnimatedField::Set(Vector4 value) const
{
    if (member == nullptr || !component)
    {
        return;
    }
    const Form* form = FindForm(*member->type);
    // Only x counts for a single number. A bool turns true above 0.5, so exactly 0.5 is false, and
    // an int is rounded rather than cut off.
    const Value result = form != nullptr                          ? form->gather(value)
                         : member->type->kind == Type::Kind::Bool ? Value::OfBool(value.x > 0.5f)
                         : member->type->kind == Type::Kind::Int
                             ? Value::OfInt(RoundToInt(static_cast<double>(value.x)))
                             : Value::OfFloat(value.x);
    member->set(component.Get(), std::array{result});
}

} // namespace Engine
