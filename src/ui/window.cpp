#include "ui/window.h"

#include "script/script_error.h"
#include "ui/window_manager.h"
#include "ui/window_painter.h"

#include <algorithm>
#include <cmath>

namespace
{
uint32_t lastHandle = 0;

uint32_t AlphaBits(float alpha)
{
    return static_cast<uint32_t>(std::lrint(std::clamp(alpha, 0.0f, 1.0f) * 255.0f)) << 24;
}
} // namespace

Window::Window(Type type)
    : type(type), handle(++lastHandle), group(GetWindowManager()->GetGroup()),
      style(GetWindowManager()->FindStyle({}))
{
    vertexColours.fill(colour);
}

void Window::AddChild(Window& child)
{
    for (const Window* above = this; above; above = above->parent_)
        if (above == &child)
            return;
    if (HasChild(child))
        return;
    Adopt(child);
    children_.push_back(&child);
}

void Window::Adopt(Window& child)
{
    if (child.parent_)
        child.parent_->RemoveChild(child);
    child.parent_ = this;
}

void Window::RemoveChild(Window& child)
{
    if (!HasChild(child))
        return;
    std::erase(children_, &child);
    child.parent_ = nullptr;
    if (selectedChild_ == &child)
        selectedChild_ = nullptr;
}

Vector2 Window::GetAbsolutePosition() const
{
    return parent_ ? parent_->GetAbsolutePosition() + position : position;
}

bool Window::HasFocus() const
{
    return GetWindowManager()->GetFocus() == this;
}

void Window::Show()
{
    if (isVisible_)
        return;
    isVisible_ = true;
    isPointerOver_ = false;
    SendToChildren({.type = UiEvent::Show});
}

void Window::Hide()
{
    isVisible_ = false;
    isPointerOver_ = false;
    if (HasFocus())
        GetWindowManager()->SetFocus(nullptr);
    SendToChildren({.type = UiEvent::Hide});
}

void Window::SetSelectedChild(Window* child)
{
    if (!child)
        return parent_ ? parent_->SetSelectedChild(this) : SetSelected(true);
    if (selectedChild_)
        selectedChild_->SetSelected(false);
    selectedChild_ = child;
    child->SetSelected(true);
}

void Window::SetColour(uint32_t argb)
{
    colour = argb;
    if (options.useVertexColours)
        vertexColours.fill(argb);
}

void Window::SetAlpha(float alpha)
{
    colour = (colour & 0xFFFFFF) | AlphaBits(alpha);
}

void Window::AttachResource(NamedResource resource)
{
    for (ResourceSlot* slot : slots_)
        if (resource && slot->Takes(resource.resource->kind))
            slot->Set(resource);
}

void Window::FreeResource(const UiResource& resource)
{
    for (ResourceSlot* slot : slots_)
        if (*slot == &resource)
            slot->Set(nullptr);
}

bool Window::UpdatePointerOver(const Vector2& pointer)
{
    if (!isVisible_)
        return false;
    const Vector2 inside = pointer - GetAbsolutePosition();
    isPointerOver_ = inside.x >= 0.0f && inside.x <= size.x && inside.y >= 0.0f && inside.y <= size.y;
    for (Window* child : children_)
        isPointerOver_ |= child->UpdatePointerOver(pointer);
    return isPointerOver_;
}

void Window::Press()
{
    if (!isPointerOver_)
        return;
    OnActivate();
    if (options.focusOnPress && !HasFocus())
        GetWindowManager()->Post({.type = UiEvent::Focus, .target = this});
}

bool Window::HandleCommand(const UiEvent& event)
{
    switch (event.type)
    {
    case UiEvent::Key:
        return false;
    case UiEvent::ChildAction:
        return OnChildAction(*event.child), true;
    case UiEvent::ScriptMethod:
        return CallScriptMethod(event.method, event.number), true;
    case UiEvent::Focus:
        if (isVisible_)
            GetWindowManager()->SetFocus(this);
        return isVisible_;
    case UiEvent::Show:
        return Show(), true;
    case UiEvent::Hide:
        return Hide(), true;
    }
    return false;
}

bool Window::HandleEvent(const UiEvent& event)
{
    if (HandleCommand(event))
        return true;
    if (!isVisible_)
        return false;
    return (event.type == UiEvent::Key && OnKey(event.number)) || SendToChildren(event);
}

bool Window::SendToChildren(const UiEvent& event)
{
    // A child's script may remove others in the loop.
    for (size_t i = 0; i < children_.size(); ++i)
        if (children_[i]->HandleEvent(event))
            return true;
    return false;
}

bool Window::IsOutsideParent() const
{
    return parent_ && (position.x > parent_->size.x || position.y > parent_->size.y ||
                       position.x + size.x < 0.0f || position.y + size.y < 0.0f);
}

void Window::Draw(WindowPainter& painter)
{
    if (!isVisible_ || IsOutsideParent())
        return;
    if (options.layer == painter.layer)
    {
        painter.FadeWithMenus(!options.ignoreGlobalAlpha);
        if (style && options.showBorders)
            painter.DrawBorders(WindowPainter::RectOf(*this));
        DrawContents(painter);
    }
    DrawChildren(painter);
}

void Window::DrawChildren(WindowPainter& painter)
{
    for (Window* child : children_)
        child->Draw(painter);
}

void Window::CallScriptMethod(const char* name, int)
{
    TellScript(name);
}

void Window::PostToScript(const char* method, int number)
{
    GetWindowManager()->Post(
        {.type = UiEvent::ScriptMethod, .target = this, .number = number, .method = method});
}

void Window::PostAction()
{
    if (options.callParentOnAction && parent_)
        GetWindowManager()->Post({.type = UiEvent::ChildAction, .target = parent_, .child = this});
    else
        PostToScript("onAction");
}

lua_State* Window::PushScriptMethod(const char* method) const
{
    lua_State* state = WindowManager::Interpreter();
    if (!state)
        return nullptr;
    if (!ClassBind::Find(state, this).IsNil())
    {
        lua_getfield(state, -1, method);
        if (lua_isfunction(state, -1))
        {
            lua_insert(state, -2);
            return state;
        }
        lua_pop(state, 1);
    }
    lua_pop(state, 1);
    return nullptr;
}

void Window::RunScriptMethod(lua_State* state, int arguments)
{
    CallScript(state, 1 + arguments, 0);
}
