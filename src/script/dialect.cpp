#include "script/dialect.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace
{
// The level of a long bracket opening at `position`: 0 for [[, 1 for [=[, -1 if there is none.
int LongBracketLevel(std::string_view text, size_t position)
{
    const size_t second = text.find_first_not_of('=', position + 1);
    if (second == std::string_view::npos || text[second] != '[')
        return -1;
    return static_cast<int>(second - position - 1);
}

size_t SkipLongBracket(std::string_view text, size_t position, int level)
{
    const std::string close = "]" + std::string(level, '=') + "]";
    const size_t end = text.find(close, position + level + 2);
    return end == std::string_view::npos ? text.size() : end + close.size();
}

size_t SkipLine(std::string_view text, size_t position)
{
    return std::min(text.find_first_of("\r\n", position), text.size());
}

size_t SkipQuoted(std::string_view text, size_t position)
{
    const char quote = text[position++];
    while (position < text.size() && text[position] != quote)
        position += text[position] == '\\' ? 2 : 1;
    return std::min(position + 1, text.size());
}

size_t SkipDashes(std::string_view text, size_t position)
{
    if (text.substr(position, 2) != "--")
        return position + 1;
    position += 2;
    const int level = position < text.size() && text[position] == '[' ? LongBracketLevel(text, position) : -1;
    return level >= 0 ? SkipLongBracket(text, position, level) : SkipLine(text, position);
}

// True for characters that may begin a comment, a string or a long bracket.
constexpr auto kMayOpen = []
{
    std::array<bool, 256> table{};
    for (unsigned char c : {'#', '"', '\'', '-', '['})
        table[c] = true;
    return table;
}();

// The start of the next # comment. `position` must be outside strings and comments.
size_t FindHashComment(std::string_view text, size_t position)
{
    while (true)
    {
        while (position < text.size() && !kMayOpen[static_cast<unsigned char>(text[position])])
            ++position;
        if (position == text.size())
            return position;
        switch (text[position])
        {
        case '#':
            return position;
        case '"':
        case '\'':
            position = SkipQuoted(text, position);
            break;
        case '-':
            position = SkipDashes(text, position);
            break;
        case '[':
        {
            const int level = LongBracketLevel(text, position);
            position = level >= 0 ? SkipLongBracket(text, position, level) : position + 1;
            break;
        }
        }
    }
}

const char* ReadPiece(lua_State*, void* text, size_t* size)
{
    const std::string_view piece = static_cast<ScriptText*>(text)->NextPiece();
    *size = piece.size();
    return piece.data();
}

// A script's text, returned piece by piece by a function of the script. Strings and comments may span pieces,
// so the compiler gets whole lines. After an error it stops asking.
class PiecewiseText
{
public:
    static const char* Read(lua_State* state, void* text, size_t* size)
    {
        return static_cast<PiecewiseText*>(text)->ReadMore(state, size);
    }

private:
    const char* ReadMore(lua_State* state, size_t* size)
    {
        const char* piece = ReadPiece(state, &pieces_, size);
        while (*size == 0 && !isRead_)
        {
            text_.clear();
            do
                Ask(state);
            while (!isRead_ && !EndsOutside());
            pieces_ = ScriptText(text_);
            piece = ReadPiece(state, &pieces_, size);
        }
        return piece;
    }

    void Ask(lua_State* state)
    {
        luaL_checkstack(state, 2, "too many nested functions");
        lua_pushvalue(state, 1);
        lua_call(state, 0, 1);
        if (!lua_isnil(state, -1) && !lua_isstring(state, -1))
            luaL_error(state, "reader function must return a string");
        size_t length = 0;
        const char* piece = lua_tolstring(state, -1, &length);
        isRead_ = length == 0;
        text_.append(piece ? piece : "", length);
        lua_pop(state, 1);
    }

    // True if the text ends with a whole line outside strings and comments: another # would then begin a
    // comment.
    bool EndsOutside()
    {
        if (!text_.ends_with('\n') || text_[0] == LUA_SIGNATURE[0])
            return false;
        const size_t end = text_.size();
        text_ += '#';
        size_t hash = 0;
        while ((hash = FindHashComment(text_, hash)) < end)
            hash = SkipLine(text_, hash);
        text_.pop_back();
        return hash == end;
    }

    std::string text_;
    ScriptText pieces_{""};
    bool isRead_ = false;
};

int FunctionOrMessage(lua_State* state, int status)
{
    if (status == 0)
        return 1;
    lua_pushnil(state);
    lua_insert(state, -2);
    return 2;
}

int Load(lua_State* state)
{
    const char* chunkName = luaL_optstring(state, 2, "=(load)");
    luaL_checktype(state, 1, LUA_TFUNCTION);
    lua_settop(state, 2);
    PiecewiseText text;
    return FunctionOrMessage(state, lua_load(state, PiecewiseText::Read, &text, chunkName));
}

int LoadString(lua_State* state)
{
    size_t length = 0;
    const char* text = luaL_checklstring(state, 1, &length);
    const char* chunkName = luaL_optstring(state, 2, text);
    return FunctionOrMessage(state, CompileScript(state, {text, length}, chunkName));
}
} // namespace

ScriptText::ScriptText(std::string_view text)
    : left_(text), compiled_(!text.empty() && text[0] == LUA_SIGNATURE[0]),
      linesStandAlone_(text.find('\\') == text.npos && text.find("[[") == text.npos &&
                       text.find("[=") == text.npos)
{
}

std::string_view ScriptText::NextPiece()
{
    while (!left_.empty())
    {
        const size_t hash = compiled_ ? left_.npos : left_.find('#');
        if (hash == left_.npos)
            return std::exchange(left_, {});
        const size_t from = linesStandAlone_ ? left_.rfind('\n', hash) + 1 : 0;
        const size_t end = FindHashComment(left_, from);
        const std::string_view piece = left_.substr(0, end);
        left_.remove_prefix(SkipLine(left_, end));
        if (!piece.empty())
            return piece;
    }
    return {};
}

int CompileScript(lua_State* state, std::string_view text, const char* chunkName)
{
    ScriptText pieces(text);
    return lua_load(state, ReadPiece, &pieces, chunkName);
}

void RegisterCompileFunctions(lua_State* state)
{
    lua_register(state, "load", Load);
    lua_register(state, "loadstring", LoadString);
}
