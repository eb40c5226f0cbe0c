#pragma once

class Window;

// Something that happens to a window. It waits in the WindowManager's queue until the frame's update, so the
// code that posts one finishes before anything reacts to it.
struct UiEvent
{
    enum Type
    {
        Key,
        ChildAction,  // a child whose action goes to its parent
        ScriptMethod, // a function that scripts gave their window, such as "onAction"
        Focus,
        Show,
        Hide,
    };

    Type type = Key;
    Window* target = nullptr; // null for keys while no window has the focus
    // The key, a CONTROLLER_BUTTON_ number; or the argument for the script function.
    int number = 0;
    const char* method = nullptr; // must be a literal
    Window* child = nullptr;
};
