#pragma once

#include "core/maths.h"
#include "script/class_bind.h"
#include "ui/description_key.h"
#include "ui/ui_event.h"
#include "ui/ui_resource.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

class WindowPainter;
struct WindowStyle;

// Set once by the kind of window and by its script; copies of the window share them.
struct WindowOptions
{
    enum Centring
    {
        CENTRE_X = 1,
        CENTRE_Y = 2,
    };

    int layer = 3;    // 0 to 6, drawn in that order; children may differ from their parent
    int centring = 0; // of the title
    bool showBorders = false;
    bool wordWrap = false; // for the title
    bool drawBackgroundColour = false;
    bool useVertexColours = false;
    bool ignoreGlobalAlpha = false;
    bool callParentOnAction = false;
    bool focusOnPress = false;
};

// The base class of everything in menus. A window lies in its parent, is laid out in units of a 640 x 480
// screen, and belongs to the WindowManager.
//
// Controls override the hooks they need. Three static members, which they hide, describe them to scripts:
// kScriptClass, Keys and Methods.
class Window : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "Window";
    static std::span<const DescriptionKey> Keys() { return {}; }      // in addition to those of all windows
    static std::span<const MethodTableEntry> Methods() { return {}; } // likewise

    // What `Type` returns to scripts.
    enum Type
    {
        ROOT = 0,
        FRAME = 1,
        LIST = 2,
        BUTTON = 3, // also a ColorButton
        STATUS_BAR = 4,
        CHECK_BOX = 5,
        PROGRESS_BAR = 7,
        EDIT_TEXT = 8,
        SLIDER = 9,
        STATIC_TEXT = 10,
        BUTTON_GROUP = 11,
        SIMPLE_BUTTON = 12,
        VIRTUAL_KEYBOARD = 14,
        LIST_BOX = 15,
        INPUT_HANDLER = 16,
        BUTTON_BAR = 17,
    };

    explicit Window(Type type);
    ~Window() override = default;

    // The tree. A child leaves its old parent. Adding a window to its own descendant does nothing.
    void AddChild(Window& child);
    virtual void RemoveChild(Window& child);
    bool HasChild(const Window& window) const { return window.parent_ == this; }
    Window* GetParent() const { return parent_; }
    const std::vector<Window*>& GetChildren() const { return children_; }
    Vector2 GetAbsolutePosition() const;

    // Visibility, selection and focus.
    bool IsVisible() const { return isVisible_; }
    bool IsSelected() const { return isSelected_; }
    bool HasFocus() const;
    bool IsPointerOver() const { return isPointerOver_; }
    Window* GetSelectedChild() const { return selectedChild_; }
    // These also apply to the first child; the others keep their state.
    virtual void Show();
    virtual void Hide();
    // Null makes the parent select this window.
    virtual void SetSelectedChild(Window* child);
    void SetSelected(bool selected) { isSelected_ = selected; }

    // Colours (ARGB).
    void SetColour(uint32_t colour);
    virtual void SetAlpha(float alpha);
    float GetAlpha() const { return static_cast<float>(colour >> 24) / 255.0f; }

    void AttachResource(NamedResource resource); // fills the slots that take its kind; ignores null
    void FreeResource(const UiResource& resource);

    // The pointer, in units. No mouse is connected to it.
    virtual bool UpdatePointerOver(const Vector2& pointer);
    virtual void Press();

    // Handles the event, or passes it on to the children until one of them takes it.
    virtual bool HandleEvent(const UiEvent& event);
    void Draw(WindowPainter& painter);

    // Hooks for controls. Keys are CONTROLLER_BUTTON_ numbers; return true if the key was used.
    virtual bool OnKey(int /*key*/) { return false; }
    virtual void OnActivate() {} // Enter or a mouse press
    virtual void OnChildAction(Window& /*child*/) {}
    virtual void OnFocus(bool /*gained*/) {}
    virtual void OnRegistered() {} // its description has been read, and it has its parent
    virtual void OnRemoved() {}    // it can no longer be found, and is destroyed at the end of the update
    virtual bool IsGroup() const { return false; }
    // A new window for `win:Clone(description)`, or null if this kind cannot be copied.
    virtual Window* Clone(const ScriptValueRef& /*description*/) { return nullptr; }
    // Handles a posted script event; `number` is its argument.
    virtual void CallScriptMethod(const char* name, int number);

    // Posts such an event to this window.
    void PostToScript(const char* method, int number = 0);
    // What buttons, lists and the like do when activated: "onAction", or the parent's OnChildAction.
    void PostAction();

    const Type type;
    const uint32_t handle; // unique until the program ends
    std::string name;      // need not be unique: several menus may use the same
    std::string group;     // the resource group it was created in
    std::u16string title;
    Vector2 position; // relative to the parent
    Vector2 size;
    uint32_t colour = 0xFFFFFFFF;
    std::array<uint32_t, 4> vertexColours; // clockwise from the top left corner
    float fontScale = 1.0f;
    float textLineAdjust = 0.0f; // each line of text starts this much further to the right
    WindowOptions options;
    const WindowStyle* style;

protected:
    // Draws the window itself when its layer is due, after the borders and before the children.
    virtual void DrawContents(WindowPainter&) {}
    virtual void DrawChildren(WindowPainter& painter);

    // Becomes the child's parent without adding it to the children. For controls that keep windows in an
    // order of their own: they draw them, pass them events, and drop them in RemoveChild.
    void Adopt(Window& child);

    // Calls f(window, arguments...), if the script gave this window such a function.
    template <typename... Arguments> void TellScript(const char* method, const Arguments&... arguments)
    {
        if (lua_State* state = PushScriptMethod(method))
            RunScriptMethod(state, (0 + ... + ScriptResult<Arguments>::Push(state, arguments)));
    }

private:
    friend class ResourceSlot;
    friend class WindowManager;

    bool HandleCommand(const UiEvent& event);
    bool SendToChildren(const UiEvent& event);
    bool IsOutsideParent() const;
    lua_State* PushScriptMethod(const char* method) const; // null, with nothing pushed, if there is none
    static void RunScriptMethod(lua_State* state, int arguments);

    Window* parent_ = nullptr;
    std::vector<Window*> children_; // drawn in this order
    Window* selectedChild_ = nullptr;
    std::vector<ResourceSlot*> slots_;
    bool isVisible_ = true;
    bool isSelected_ = false;
    bool isPointerOver_ = false;
};
