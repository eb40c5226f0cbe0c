#pragma once

#include "script/method.h"

#include <span>

class Window;

// A window is made from a table, `Frame({Size = {200, 30}, Title = 12})`. Each key that it may have is
// one row, and they are read in the order of the rows:
//
//   const DescriptionKey kKeys[] = {
//       Key<&Slider::maximum>("Maximum"),
//       Key<&Slider::SetValue>("Value"),
//       Key<[](Slider& slider, float seconds) { ... }>("Delay"),
//   };
//
// What a script may write for a value follows from the type, as in script/method.h.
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

// A field, a member function or a lambda without captures.
template <auto target> constexpr DescriptionKey Key(const char* name)
{
    return {name, description_key::Read<target>};
}

// The control's own keys first; they hide those of all windows that have the same names.
void ReadDescription(Window& window, const ScriptValueRef& description, std::span<const DescriptionKey> own);
