#pragma once

#include "script/method.h"

#include <span>

class Window;

// Windows are created from a table, `Frame({Size = {200, 30}, Title = 12})`. Each key they accept is one row,
// and keys are read in the order of the rows:
//
//   const DescriptionKey kKeys[] = {
//       Key<&Slider::maximum>("Maximum"),
//       Key<&Slider::SetValue>("Value"),
//       Key<[](Slider& slider, float seconds) { ... }>("Delay"),
//   };
//
// The type decides what scripts may write for the value, as in script/method.h.
struct DescriptionKey
{
    const char* name;
    void (*read)(Window& window, const ScriptValueRef& value);
};

namespace description_key
{
template <auto function, typename R, typename C, typename P>
void Call(Window& window, const ScriptValueRef& value, native_call::Signature<R, C&, P>)
{
    using Value = std::remove_cvref_t<P>;
    std::invoke(function, static_cast<C&>(window),
                ScriptArgument<Value>::Read(value.Interpreter(), value.Slot()));
}

template <typename C, typename T> void Assign(Window& window, const ScriptValueRef& value, T C::*field)
{
    static_cast<C&>(window).*field = ScriptArgument<T>::Read(value.Interpreter(), value.Slot());
}

template <auto target> void Read(Window& window, const ScriptValueRef& value)
{
    if constexpr (std::is_member_object_pointer_v<decltype(target)>)
        Assign(window, value, target);
    else
        Call<target>(window, value, decltype(native_call::SignatureOf(target)){});
}
} // namespace description_key

// Takes a field, a member function or a captureless lambda.
template <auto target> constexpr DescriptionKey Key(const char* name)
{
    return {name, description_key::Read<target>};
}

// The control's own keys come first, and hide those of the same name that every window has.
void ReadDescription(Window& window, const ScriptValueRef& description, std::span<const DescriptionKey> own);
