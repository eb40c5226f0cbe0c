#pragma once

#include "app/event_manager.h"
#include "core/exported.h"
#include "script/script_object.h"

#include <functional>
#include <optional>
#include <vector>

// The menus' way into the event queue, the global `Event`: scripts send and post
// events, listen to them and run timers. It exists while the front end does.
class ScriptEventInterface : public ScriptObject
{
public:
    static constexpr const char* kScriptClass = "Event";

    ScriptEventInterface(EventManager& events, ScriptState& script);
    ~ScriptEventInterface() override;

    // The menu that is shown; 0 before there is one. A timer ends with the menu that
    // was shown when it began, unless the script wants to keep it.
    int currentMenuContext = 0;

    // Hears why a callback ended early. The game itself goes on without it.
    static inline std::function<void(const char* message)> onFailure;

    // The collector's function in the registry's table EVENTLISTENERMETA: ends the timer
    // whose id an object of that type holds.
    EXPORTED static int lua_TimerGC(lua_State* state);

    // The script functions
    int AddListener(ScriptValueRef function, uint32_t mask, std::optional<ScriptValueRef> userValue);
    void RemoveListener(int id);
    int AddTimer(ScriptValueRef function, int periodMs, std::optional<ScriptValueRef> userValue, bool oneShot,
                 bool keep);
    void RemoveTimer(int id);
    void SendEvent(ScriptValueRef description);
    void PostEvent(ScriptValueRef description);
    void ResetTimer(int id) { events_.ResetTimer(id); }

private:
    struct Callback
    {
        ScriptRegistryRef function;
        ScriptRegistryRef userValue;
    };
    struct Listener
    {
        int id;
        uint32_t mask;
        Callback callback;
        bool removed = false;
    };
    struct Timer
    {
        int id; // the queue's
        int menuContext;
        bool oneShot;
        Callback callback;
    };

    static int OnEvent(const GameEvent* event, void* userData);
    void Deliver(const GameEvent& event, const ScriptEvent& type);
    void Call(const Callback& callback, int eventSlot);
    static Callback MakeCallback(ScriptValueRef function, const std::optional<ScriptValueRef>& userValue);

    EventManager& events_;
    lua_State* state_;
    std::vector<Listener> listeners_;
    std::vector<Timer> timers_;
    int lastListener_ = 0;
    int deliveries_ = 0; // listeners leave when the outermost one has ended
};
