#pragma once

// Finds the exact forces for a joint's rows: a small linear complementarity problem, solved by Dantzig's
// principal pivoting.

constexpr int kMaxLcpRows = 6;

struct LcpProblem
{
    int rows = 0;
    int unbounded = 0;                 // number of leading rows without bounds
    float a[kMaxLcpRows][kMaxLcpRows]; // symmetric, positive definite
    float b[kMaxLcpRows];
    float lo[kMaxLcpRows]; // at most 0
    float hi[kMaxLcpRows]; // at least 0
    // The row whose x scales this one's bounds, or -1 for fixed bounds. It must be an earlier row. Its x is
    // taken when the first row with an index is reached.
    int findex[kMaxLcpRows];
};

// Finds x with A x = b + w, where each row has either lo < x < hi and w = 0, or x = lo and w >= 0, or x = hi
// and w <= 0.
void DantzigLcp(LcpProblem& problem, float (&x)[kMaxLcpRows]);
