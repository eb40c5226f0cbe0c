#include "script/script_binding.h"

#include "script/script_host.h"

#include <vector>

namespace
{
std::vector<ScriptBinding*> bindings;
}

ScriptBinding::ScriptBinding(Function bind) : bind_(std::move(bind))
{
    bindings.push_back(this);
    if (ScriptHost* host = GetScriptHost(); host && host->GetState())
        bind_(*host->GetState());
}

ScriptBinding::~ScriptBinding()
{
    std::erase(bindings, this);
}

void ScriptBinding::BindAll(ScriptState& scripts)
{
    for (const ScriptBinding* binding : bindings)
        binding->bind_(scripts);
}
