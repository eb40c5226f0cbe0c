#pragma once

class CommandLineArgs;
class ScriptState;

// The program's options for scripts: CommandLine["-host"] is the option's value, or true if it has none.
void SetCommandLine(const CommandLineArgs* arguments);
void PublishCommandLine(ScriptState& scripts);
