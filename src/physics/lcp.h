#pragma once

// The forces that a joint's rows apply, found exactly: a small linear
// complementarity problem, solved by Dantzig's principal pivoting.

constexpr int kMaxLcpRows = 6;

struct LcpProblem
{
    int rows = 0;
    int unbounded = 0;                 // so many of them, the first ones, have no bounds
    float a[kMaxLcpRows][kMaxLcpRows]; // symmetric, positive definite
    float b[kMaxLcpRows];
    float lo[kMaxLcpRows]; // at most 0
    float hi[kMaxLcpRows]; // at least 0
    // The row whose x scales this one's bounds: it comes earlier, and counts with
    // the x that it has when the first such row is reached. -1: fixed bounds.
    int findex[kMaxLcpRows];
};

// Finds x with A x = b + w, where for each row either lo < x < hi and w = 0, or
// x = lo and w >= 0, or x = hi and w <= 0.
void DantzigLcp(LcpProblem& problem, float (&x)[kMaxLcpRows]);
