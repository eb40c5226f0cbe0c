#pragma once

class ScriptState;
class WindowAnimator;

// Lets scripts animate their windows, and values of their own, with this animator.
void BindAnimationsToScripts(ScriptState& scripts, WindowAnimator& animator);
