/*
 * Times three uses of the Lua interpreter against plainer equivalents: loading data files, calling
 * a method of a bound object and reading a database value. Each Prepare function builds its texts
 * or its interpreter once and returns two closures that own them, so a round repeats only the work
 * to be measured. For methods and the database both sides are chunks of 10,000 iterations in the
 * same interpreter, so the cost of the loop is equal. The registrations at the end add the rows
 * during static initialisation, before main sorts and runs them.
 */
#include "core/property_db.h"
#include "script/class_bind.h"
#include "script/property_db_bind.h"
#include "support/row.h"
#include "writers/database_source.h"

#include <cstdlib>

namespace
{
// Compiles a chunk with the stock functions and stores it as the global `name`.
void Define(const ScriptState& state, const std::string& name, const std::string& text)
{
    // Only compiles: the function stays on the stack until lua_setglobal pops it. A chunk that
    // doesn't compile ends the whole run.
    if (luaL_loadbuffer(state.Interpreter(), text.data(), text.size(), name.c_str()) != 0)
        std::abort();
    lua_setglobal(state.Interpreter(), name.c_str());
}

void RunGlobal(const ScriptState& state, const char* name)
{
    // Pushes the function that lua_call then pops. With no results asked for, the stack doesn't
    // grow from round to round.
    lua_getglobal(state.Interpreter(), name);
    lua_call(state.Interpreter(), 0, 0);
}

// A typical data file, whose comments start with `comment`.
std::string DataScript(int number, const std::string& comment)
{
    std::string text = comment + " Sounds of car " + std::to_string(number) + "\n\nSounds = {\n";
    for (int i = 0; i < 40; ++i)
    {
        const std::string index = std::to_string(i);
        // True for 0, 5, ... 35, so eight of the 40 entries get a comment line. Its unpaired
        // apostrophe must not be taken for the start of a string.
        if (i % 5 == 0)
            text += "    " + comment + " the gear box, it's loud\n";
        // Entry 12 gets Volume = 0.12 and Range = {5, 1200}; entry 0 gets 0.0 and 000, which Lua
        // reads as 0.
        text += "    {Name = \"data/sound/engine" + index + ".wav\", Volume = 0." + index + ", Range = {5, " +
                index + "00}, Loop = true},\n";
    }
    return text + "}\nDistance = 100 " + comment + " metres\n";
}

// Each file gets a new interpreter on both sides; only ours strips the # comments.
BenchRow::Sides PrepareLoad()
{
    // The texts are built here, outside the timed closures, and differ only in the comment sign.
    std::vector<std::string> ours, stock;
    for (int i = 0; i < 100; ++i)
    {
        ours.push_back(DataScript(i, "#"));
        stock.push_back(DataScript(i, "--"));
    }
    const auto loadOurs = [texts = std::move(ours)]
    {
        for (const std::string& text : texts)
        {
            ScriptState state;
            state.LoadBuffer(text, "data");
            lua_call(state.Interpreter(), 0, 0);
        }
    };
    const auto loadStock = [texts = std::move(stock)]
    {
        for (const std::string& text : texts)
        {
            ScriptState state;
            luaL_loadbuffer(state.Interpreter(), text.data(), text.size(), "data");
            lua_call(state.Interpreter(), 0, 0);
        }
    };
    return {loadOurs, loadStock};
}

struct Garage : ScriptObject
{
    // The chunk "ours" finds the object under this name, so the two have to agree.
    static constexpr const char* kScriptClass = "Garage";
    int GetMoney() const { return money; }
    int money = 100;
};

const MethodTableEntry kGarageMethods[] = {Method<&Garage::GetMoney>("GetMoney")};

// The money lies in the userdata itself. luaL_checkudata raises a Lua error for an argument with
// another metatable; the returned 1 is the number of results on the stack.
int StockGetMoney(lua_State* state)
{
    lua_pushinteger(state, *static_cast<int*>(luaL_checkudata(state, 1, "StockGarage")));
    return 1;
}

// The usual way: a userdata whose metatable holds the methods.
void BindStockGarage(lua_State* state)
{
    *static_cast<int*>(lua_newuserdata(state, sizeof(int))) = 100;
    luaL_newmetatable(state, "StockGarage");
    // lua_setfield pops the copy and leaves the metatable. As its own `__index`, it is also where
    // g:GetMoney() finds the method.
    lua_pushvalue(state, -1);
    lua_setfield(state, -2, "__index");
    lua_pushcfunction(state, StockGetMoney);
    lua_setfield(state, -2, "GetMoney");
    lua_setmetatable(state, -2);
    lua_setglobal(state, "StockGarage");
}

BenchRow::Sides PrepareMethod()
{
    // Members are destroyed in reverse order, so the interpreter goes before the object that its
    // global refers to.
    struct Bound
    {
        Garage garage;
        ScriptState state;
    };
    auto bound = std::make_shared<Bound>();
    ClassBind::BindGlobal(bound->state.Interpreter(), bound->garage, {kGarageMethods});
    BindStockGarage(bound->state.Interpreter());
    // The local keeps the lookup of the global out of the loop.
    Define(bound->state, "ours", "local g = Garage; for i = 1, 10000 do g:GetMoney() end");
    Define(bound->state, "stock", "local g = StockGarage; for i = 1, 10000 do g:GetMoney() end");
    return {[bound] { RunGlobal(bound->state, "ours"); }, [bound] { RunGlobal(bound->state, "stock"); }};
}

// A new userdata for every dot, without any lookup.
int BareIndex(lua_State* state)
{
    // Upvalue 1 is the shared metatable, so the result can be indexed again.
    // bare.Data.Physics.Drag makes three userdata, 30,000 in a round, and x ends up with a
    // userdata rather than a number.
    lua_newuserdata(state, sizeof(void*));
    lua_pushvalue(state, lua_upvalueindex(1));
    lua_setmetatable(state, -2);
    return 1;
}

void BindBareIndex(lua_State* state)
{
    lua_newuserdata(state, sizeof(void*));
    lua_newtable(state);
    // This copy becomes the upvalue of the closure, while the original receives the closure as
    // `__index`.
    lua_pushvalue(state, -1);
    lua_pushcclosure(state, BareIndex, 1);
    lua_setfield(state, -2, "__index");
    lua_setmetatable(state, -2);
    lua_setglobal(state, "bare");
}

// The chunk reads only Data.Physics.Drag; renaming it here means renaming it there too.
constexpr std::string_view kDatabase = R"(
Settings.Menu { int Fade = 1 }
Rallion2.Cars { int Count = 8 }
Data.Effect { int Smoke = 1 }
Data.Physics {
    float Gravity = 9.81
    bool Simple = false
    float Drag = 0.3
}
)";

BenchRow::Sides PrepareDatabase()
{
    DatabaseSource source;
    source.Read("bench", kDatabase);
    // The source text is turned into the binary form first, so the row reads from a database
    // loaded in that form.
    PropertyDb::LoadBinaryDatabase(WritePropertyDb(source.Finish()), "bench");
    auto state = std::make_shared<ScriptState>();
    PropertyDbBind::ScriptInit(state->Interpreter());
    BindBareIndex(state->Interpreter());
    Define(*state, "ours", "local x; for i = 1, 10000 do x = db.Data.Physics.Drag end");
    Define(*state, "stock", "local x; for i = 1, 10000 do x = bare.Data.Physics.Drag end");
    return {[state] { RunGlobal(*state, "ours"); }, [state] { RunGlobal(*state, "stock"); }};
}

const BenchRegistration load({"script-load", PrepareLoad});
const BenchRegistration method({"script-method", PrepareMethod});
const BenchRegistration database({"script-db", PrepareDatabase});
} // namespace
