/*
 * Records the memory requests of a Lua interpreter that runs a menu-like script, then replays them
 * against BinHeap and the system allocator. Record serves as the interpreter's allocator for that
 * single run and turns addresses into slot numbers. Replay uses the slots as indices into an array
 * of pointers, so no interpreter runs while time is taken. Both sides share the array, so a replay
 * has to end with every entry null again; that is why the trace goes on until lua_close has freed
 * everything.
 */
#include "core/bin_heap.h"
#include "script/script_state.h"
#include "support/row.h"

#include <cstdlib>
#include <unordered_map>

namespace
{
// An interpreter's request to its allocator: resizes the block in `slot`.
struct Request
{
    uint32_t slot;
    uint32_t size;
};

struct Trace
{
    std::vector<Request> requests;
    std::unordered_map<void*, uint32_t> slots;
    uint32_t slotCount = 0;
};

void* Record(void* data, void* memory, size_t, size_t size)
{
    auto& trace = *static_cast<Trace*>(data);
    // Takes the old address out of the map, since the system may hand it out again for another
    // block. For null there is nothing to take.
    const auto known = trace.slots.extract(memory);
    if (!memory && size == 0)
        return nullptr;
    // A new block gets the next number and keeps it when it moves. One that is allocated with 16
    // bytes, grown to 32 and freed gives {0, 16}, {0, 32}, {0, 0}.
    const uint32_t slot = memory ? known.mapped() : trace.slotCount++;
    trace.requests.push_back({slot, static_cast<uint32_t>(size)});
    if (size == 0)
        return std::free(memory), nullptr;
    void* const moved = std::realloc(memory, size);
    trace.slots[moved] = slot;
    return moved;
}

// Similar to menus: windows with fields and functions that come and go, and concatenated texts.
constexpr char kMenu[] = R"(
    local open = {}
    for frame = 1, 300 do
        local window = {name = "window" .. frame, items = {}, color = {1, 0.5, 0.25, 1}}
        for i = 1, 20 do
            window.items[i] = {text = "item " .. i * frame, onAction = function() return window.name end}
        end
        open[frame % 40 + 1] = window
        local text = ""
        for _, item in ipairs(window.items) do text = text .. item.text .. item.onAction() end
    end
)";

Trace RecordTrace()
{
    Trace trace;
    // The interpreter keeps the address of `trace`, which therefore has to stay in place until
    // lua_close.
    lua_State* state = lua_newstate(Record, &trace);
    luaopen_base(state);
    // The - 1 leaves out the terminating zero of the array.
    if (luaL_loadbuffer(state, kMenu, sizeof kMenu - 1, "menu") != 0 || lua_pcall(state, 0, 0, 0) != 0)
        std::abort();
    lua_close(state);
    return trace;
}

template <typename Realloc> void Replay(const Trace& trace, std::vector<void*>& pieces, Realloc&& realloc)
{
    // Entries start as null, so the first request for a slot allocates and one of size 0 frees.
    for (const Request& request : trace.requests)
        pieces[request.slot] = realloc(pieces[request.slot], request.size);
}

// Frees explicitly, because what std::realloc does with size 0 depends on the implementation.
void* SystemRealloc(void* memory, size_t size)
{
    if (size != 0)
        return std::realloc(memory, size);
    std::free(memory);
    return nullptr;
}

BenchRow::Sides Prepare()
{
    auto trace = std::make_shared<Trace>(RecordTrace());
    auto pieces = std::make_shared<std::vector<void*>>(trace->slotCount);
    auto heap = std::make_shared<BinHeap>(8 << 20);
    const auto ours = [heap](void* memory, size_t size) { return heap->Realloc(memory, size); };
    return {[=] { Replay(*trace, *pieces, ours); }, [=] { Replay(*trace, *pieces, SystemRealloc); }};
}

const BenchRegistration row({"script-heap", Prepare});
} // namespace
