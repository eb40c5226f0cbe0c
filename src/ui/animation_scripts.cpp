#include "ui/animation_scripts.h"

#include "script/script_error.h"
#include "ui/window_animator.h"
#include "ui/window_manager.h"

namespace
{
WindowAnimator* animator = nullptr; // used by the script functions

// The window may be removed while it is animated.
class WindowElement : public AnimatedElement
{
public:
    explicit WindowElement(const Window& window) : handle_(window.handle) {}

    void SetPosition(const Vector2& place) override { Get()->position = place; }
    void SetSize(const Vector2& size) override { Get()->size = size; }
    void SetAlpha(float alpha) override { Get()->SetAlpha(alpha); }
    bool IsGone() const override { return !Get(); }

private:
    Window* Get() const { return GetWindowManager()->FindWindow(handle_); }

    const uint32_t handle_;
};

// Passes the value to a script function: setter(object, value, 0).
class ValueElement : public AnimatedElement
{
public:
    ValueElement(const ScriptValueRef& object, const ScriptValueRef& setter)
        : object_(object), setter_(setter)
    {
    }

    void SetValue(float value) override
    {
        lua_State* state = setter_.Interpreter();
        setter_.Push(state);
        object_.Push(state);
        lua_pushnumber(state, value);
        lua_pushnumber(state, 0.0f);
        CallScript(state, 3, 0);
    }

private:
    ScriptRegistryRef object_, setter_;
};

// {x, y}, or one number.
struct Amount
{
    Vector2 value;
    operator const Vector2&() const { return value; }
};
} // namespace

template <> struct ScriptArgument<Amount>
{
    static Amount Read(lua_State* state, int slot)
    {
        if (lua_istable(state, slot))
            return {ScriptArgument<Vector2>::Read(state, slot)};
        return {{ScriptArgument<float>::Read(state, slot), 0.0f}};
    }
};

namespace
{
using Kind = WindowAnimator::Kind;
using Interpolation = WindowAnimator::Interpolation;

// `before` is an animation to stop where it is.
int AddAnimatedWindow(const Window& window, int kind, int interpolation, const Amount& from, const Amount& to,
                      float seconds, float delay, std::optional<int> before)
{
    if (before)
        animator->Stop(*before);
    const int id = animator->Add(std::make_unique<WindowElement>(window), static_cast<Kind>(kind),
                                 static_cast<Interpolation>(interpolation));
    animator->StartVector(id, from, to, seconds);
    animator->SetDelay(id, delay);
    return id;
}

// The getter is never called, since both ends are given.
int AddAnimatedValue(ScriptValueRef object, ScriptValueRef /*getter*/, ScriptValueRef setter,
                     int interpolation, const Amount& from, const Amount& to, float seconds)
{
    std::unique_ptr<AnimatedElement> element = setter.IsFunction()
                                                   ? std::make_unique<ValueElement>(object, setter)
                                                   : std::make_unique<AnimatedElement>();
    const int id = animator->Add(std::move(element), WindowAnimator::ANIM_VALUE,
                                 static_cast<Interpolation>(interpolation));
    animator->StartVector(id, from, to, seconds);
    return id;
}

const MethodTableEntry kFunctions[] = {
    Method<AddAnimatedWindow>("AddAnimatedWindow"),
    Method<AddAnimatedValue>("AddAnimatedValue"),
    Method<[](Required<int> id) { return animator->IsActive(id); }>("IsAnimationActive"),
};

constexpr ScriptConstant kConstants[] = {
    {"ANIM_POSITION", WindowAnimator::ANIM_POSITION}, {"ANIM_SIZE", WindowAnimator::ANIM_SIZE},
    {"ANIM_ALPHA", WindowAnimator::ANIM_ALPHA},       {"ANIM_VALUE", WindowAnimator::ANIM_VALUE},
    {"INTERP_LINEAR", WindowAnimator::INTERP_LINEAR}, {"INTERP_POW", WindowAnimator::INTERP_POW},
    {"INTERP_LOOP", WindowAnimator::INTERP_LOOP},
};
} // namespace

void BindAnimationsToScripts(ScriptState& scripts, WindowAnimator& used)
{
    animator = &used;
    SetFunctions(scripts.Interpreter(), nullptr, kFunctions);
    SetConstants(scripts.Interpreter(), nullptr, kConstants);
}
