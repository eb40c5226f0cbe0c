#pragma once

// Runs the whole program and returns its exit code.
int RunProgram(int argc, char** argv);
