#pragma once

// Runs the whole program, from the command line to the exit code.
int RunProgram(int argc, char** argv);
