#pragma once

class Window;

// What happens to windows. It waits in the WindowManager's queue until the picture's update
// comes to it, so whoever posts one is done before anybody acts on it.
struct UiEvent
{
    enum Type
    {
        Key,
        ChildAction,  // a child whose action is its parent's
        ScriptMethod, // one of the functions that scripts give their windows: "onAction"
        Focus,
        Show,
        Hide,
    };

    Type type = Key;
    Window* target = nullptr;     // none for keys while no window has them
    int number = 0;               // the key, a CONTROLLER_BUTTON_ number; or what the function is told
    const char* method = nullptr; // a literal
    Window* child = nullptr;
};
