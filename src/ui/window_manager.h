#pragma once

#include "render/texture_manager.h"
#include "script/script_binding.h"
#include "ui/window.h"
#include "ui/window_scripts.h"

#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// How the borders of windows look. Their pieces are the resources "border_up_left" and so on.
struct WindowStyle
{
    std::string name;
    uint32_t pointerColour = 0xFFFF89FB; // of a ColorButton's edge
    uint32_t selectedColour = 0xFF45FF37;
};

// Owns all windows and resources of the menus, and brings events to them. Scripts know it as `wm`.
//
// New windows and resources belong to the current group: a menu sets its own while it is made, and
// finds them by it when it goes.
class WindowManager
{
public:
    WindowManager();
    ~WindowManager();

    static lua_State* Interpreter(); // null where there are no scripts

    // Windows. One for native code, or one that scripts know, made as its description says.
    template <std::derived_from<Window> T> T& Make();
    template <std::derived_from<Window> T> T& Make(const ScriptValueRef& description);
    // With all that stands in it. Nobody finds it any more, scripts included; who is inside one of its
    // functions can still return from it.
    void Remove(Window& window);
    Window* FindWindow(std::string_view name) const; // the newest
    Window* FindWindow(uint32_t handle) const;
    const std::vector<std::unique_ptr<Window>>& GetWindows() const { return windows_; }
    Window& GetRoot() const { return *root_; }
    void Activate(Window& window); // stands in the root from now on, and is shown
    void Deactivate(Window& window);

    // Who hears the keys: the root without a window.
    void SetFocus(Window* window);
    Window* GetFocus() const { return focus_; }
    // Hears instead of the root what nobody has the focus for.
    void SetExclusive(Window* window) { exclusive_ = window; }

    // Resources. A name that is known gives the one that has it, which moves to the current group.
    UiResource& MakePicture(const std::string& name, UiResource::Kind kind, const std::string& fileName);
    UiResource& MakeColour(const std::string& name, uint32_t colour);
    UiResource& MakeFont(const std::string& name, BitmapFont& font);
    UiResource* FindResource(const std::string& name) const;
    void DeleteResource(UiResource& resource);
    void DeleteGroup(const std::string& group); // its resources
    void LoadResources();

    void SetGroup(const std::string& name = "SYSTEM", int textures = TEXTURES_FRONT_END);
    const std::string& GetGroup() const { return group_; }

    // Events
    void PostKey(int key); // a CONTROLLER_BUTTON_ number
    void Post(const UiEvent& event) { events_.push_back(event); }
    void Repost(); // the one that is being told, again with the next update
    // Moves the clock on and tells what was posted, and what that posts.
    void Update(uint32_t milliseconds);
    void Dispatch();

    // 2D drawing has begun.
    void DrawLayer(int layer);
    float GetTime() const { return static_cast<float>(milliseconds_) * 0.001f; }

    WindowStyle* FindStyle(std::string_view name); // the default style when there is none of that name
    void AddStyle(const std::string& name) { styles_.push_back({name}); }

    void EnterMenu() { isRunning = true, menuResult = 0; }
    void QuitMenu(int result);

    bool isRunning = false; // events wait until it is, and nothing is drawn
    int menuResult = -1;
    float globalAlpha = 1.0f;
    float light = 1.0f; // of all windows, also those that ignore the other
    std::string statusText = "Ready.";
    std::u16string textInput; // what was typed last, for scripts and keyboards

private:
    void Register(std::unique_ptr<Window> window, const ScriptValueRef* description,
                  std::span<const DescriptionKey> keys);
    UiResource& AddResource(std::unique_ptr<UiResource> resource);
    bool CanHearKeys(const Window* window) const;
    void Forget(const Window& window);

    std::deque<WindowStyle> styles_{{"default"}}; // windows point to them
    std::string group_ = "SYSTEM";
    int textureGroup_ = TEXTURES_FRONT_END;

    std::unordered_map<std::string, std::unique_ptr<UiResource>> resources_;
    std::vector<std::unique_ptr<Window>> windows_; // the oldest first
    std::vector<std::unique_ptr<Window>> removed_; // until the end of the update
    std::unique_ptr<Window> root_;
    Window* focus_ = nullptr;
    Window* exclusive_ = nullptr;
    int unnamedWindows_ = 0;

    std::deque<UiEvent> events_, reposted_;
    const UiEvent* current_ = nullptr;
    uint32_t milliseconds_ = 0;
    Material plain_;
    ScriptBinding scripts_{BindWindowsToScripts};
};

void AcquireWindowManager();
void ReleaseWindowManager();
WindowManager* GetWindowManager(); // null while there are no menus

template <std::derived_from<Window> T> T& WindowManager::Make()
{
    auto window = std::make_unique<T>();
    T& made = *window;
    Register(std::move(window), nullptr, {});
    return made;
}

template <std::derived_from<Window> T> T& WindowManager::Make(const ScriptValueRef& description)
{
    auto window = std::make_unique<T>();
    T& made = *window;
    ClassBind::Store(description.Interpreter(), made, T::kScriptClass);
    lua_pop(description.Interpreter(), 1);
    Register(std::move(window), &description, T::Keys());
    return made;
}
