#pragma once

class CommandLineArgs;
class ScriptState;

// The program's options as scripts see them: CommandLine["-host"] is the option's
// value, or true when it has none.
void SetCommandLine(const CommandLineArgs* arguments);
void PublishCommandLine(ScriptState& scripts);
