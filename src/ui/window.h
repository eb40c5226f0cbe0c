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

// What a window's kind and its script choose once; a copy of the window has the same.
struct WindowOptions
{
    enum Centring
    {
        CENTRE_X = 1,
        CENTRE_Y = 2,
    };

    int layer = 3;    // 0 to 6, drawn one after the other; children may have another than their parent
    int centring = 0; // of the title
    bool showBorders = false;
    bool wordWrap = false; // the title's
    bool drawBackgroundColour = false;
    bool useVertexColours = false;
    bool ignoreGlobalAlpha = false;
    bool callParentOnAction = false;
    bool focusOnPress = false;
};

// The base of everything that menus are made of. A window stands in its parent, counts in units of the
// screen (640 x 480), and belongs to the WindowManager.
//
// A control overrides the hooks that it needs. Its script class follows from three static members,
// which it hides: kScriptClass, Keys and Methods.
class Window : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "Window";
    static std::span<const DescriptionKey> Keys() { return {}; }      // beside those of all windows
    static std::span<const MethodTableEntry> Methods() { return {}; } // the same

    // What scripts get from `Type`.
    enum Type
    {
        ROOT = 0,
        FRAME = 1,
        LIST = 2,
        BUTTON = 3, // a ColorButton, too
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

    // The tree. A child leaves the parent that it had; nobody becomes the parent of what he stands in.
    void AddChild(Window& child);
    virtual void RemoveChild(Window& child);
    bool HasChild(const Window& window) const { return window.parent_ == this; }
    Window* GetParent() const { return parent_; }
    const std::vector<Window*>& GetChildren() const { return children_; }
    Vector2 GetAbsolutePosition() const;

    // Who is shown, chosen and heard
    bool IsVisible() const { return isVisible_; }
    bool IsSelected() const { return isSelected_; }
    bool HasFocus() const;
    bool IsPointerOver() const { return isPointerOver_; }
    Window* GetSelectedChild() const { return selectedChild_; }
    // Both reach the first child, too; the others stay as they are.
    virtual void Show();
    virtual void Hide();
    // Without a child the window has itself selected by its parent.
    virtual void SetSelectedChild(Window* child);
    void SetSelected(bool selected) { isSelected_ = selected; }

    // Colours (ARGB)
    void SetColour(uint32_t colour);
    virtual void SetAlpha(float alpha);
    float GetAlpha() const { return static_cast<float>(colour >> 24) / 255.0f; }

    void AttachResource(NamedResource resource); // if there is one, into the slots that take its kind
    void FreeResource(const UiResource& resource);

    // The pointer in units. Nothing moves one yet.
    virtual bool UpdatePointerOver(const Vector2& pointer);
    virtual void Press();

    // Does what the event says, or hands it to the children: the first that takes it ends its way.
    virtual bool HandleEvent(const UiEvent& event);
    void Draw(WindowPainter& painter);

    // What a control is asked. A key is a CONTROLLER_BUTTON_ number, and true says that it was taken.
    virtual bool OnKey(int /*key*/) { return false; }
    virtual void OnActivate() {} // Enter or a press
    virtual void OnChildAction(Window& /*child*/) {}
    virtual void OnFocus(bool /*gained*/) {}
    virtual void OnRegistered() {} // its description is read, its parent has it
    virtual void OnRemoved() {}    // nobody finds it any more; it dies at the end of the update
    virtual bool IsGroup() const { return false; }
    // A new one for `win:Clone(description)`; null from what cannot be copied.
    virtual Window* Clone(const ScriptValueRef& /*description*/) { return nullptr; }
    // An event of the script that was posted; `number` came with it.
    virtual void CallScriptMethod(const char* name, int number);

    // Posts such an event to this window.
    void PostToScript(const char* method, int number = 0);
    // The action of buttons, lists and the like: "onAction", or the parent's OnChildAction.
    void PostAction();

    const Type type;
    const uint32_t handle; // unique until the program ends
    std::string name;      // not unique: menus may use the same
    std::string group;     // the resources' group in which it was made
    std::u16string title;
    Vector2 position; // in the parent
    Vector2 size;
    uint32_t colour = 0xFFFFFFFF;
    std::array<uint32_t, 4> vertexColours; // clockwise from the left upper corner
    float fontScale = 1.0f;
    float textLineAdjust = 0.0f; // each line of a text begins so much further to the right
    WindowOptions options;
    const WindowStyle* style;

protected:
    // Its own picture, when its layer's turn has come; borders are drawn, children come after it.
    virtual void DrawContents(WindowPainter&) {}
    virtual void DrawChildren(WindowPainter& painter);

    // Becomes its parent without taking it among the children: whoever keeps windows in an order of his
    // own draws them and hands them events himself, and forgets them in RemoveChild.
    void Adopt(Window& child);

    // Calls the function that the script gave this window, if there is one: f(window, arguments...).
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
    lua_State* PushScriptMethod(const char* method) const; // null, and nothing pushed, without one
    static void RunScriptMethod(lua_State* state, int arguments);

    Window* parent_ = nullptr;
    std::vector<Window*> children_; // drawn in this order
    Window* selectedChild_ = nullptr;
    std::vector<ResourceSlot*> slots_;
    bool isVisible_ = true;
    bool isSelected_ = false;
    bool isPointerOver_ = false;
};
