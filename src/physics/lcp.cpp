#include "physics/lcp.h"

#include <algorithm>
#include <cmath>

namespace
{
// Far more than six rows need. Prevents rounding errors from making two pivots undo each other forever.
constexpr int kMaxPivots = 64;

// The part of A for the free rows, factored as L D L'. Rows are in the order in which they became free.
class FreeRows
{
public:
    explicit FreeRows(const LcpProblem& problem) : problem_(problem) {}

    int Count() const { return count_; }
    int operator[](int i) const { return rows_[i]; }

    void Add(int row)
    {
        rows_[count_] = row;
        Factor(count_++);
    }

    void Remove(int position)
    {
        std::copy(rows_ + position + 1, rows_ + count_, rows_ + position);
        --count_;
        for (int i = position; i < count_; ++i)
            Factor(i);
    }

    // Replaces the right-hand side v with the solution. Both are in the order of the free rows.
    void Solve(float* v) const
    {
        for (int i = 1; i < count_; ++i)
            for (int j = 0; j < i; ++j)
                v[i] -= l_[i][j] * v[j];
        for (int i = 0; i < count_; ++i)
            v[i] *= inverseD_[i];
        for (int i = count_ - 2; i >= 0; --i)
            for (int j = i + 1; j < count_; ++j)
                v[i] -= l_[j][i] * v[j];
    }

private:
    // Calculates row i of L and D from the rows above it.
    void Factor(int i)
    {
        const float* a = problem_.a[rows_[i]];
        float d = a[rows_[i]];
        float scaled[kMaxLcpRows]; // L times D
        for (int j = 0; j < i; ++j)
        {
            scaled[j] = a[rows_[j]];
            for (int k = 0; k < j; ++k)
                scaled[j] -= l_[j][k] * scaled[k];
            l_[i][j] = scaled[j] * inverseD_[j];
            d -= l_[i][j] * scaled[j];
        }
        inverseD_[i] = 1.0f / d;
    }

    const LcpProblem& problem_;
    int rows_[kMaxLcpRows];
    int count_ = 0;
    float l_[kMaxLcpRows][kMaxLcpRows];
    float inverseD_[kMaxLcpRows];
};

class Dantzig
{
public:
    Dantzig(LcpProblem& problem, float (&x)[kMaxLcpRows]) : p_(problem), x_(x), free_(problem) {}

    void Solve()
    {
        SolveUnbounded();
        bool boundsAreScaled = false;
        for (int row = p_.unbounded; row < p_.rows; ++row)
        {
            if (p_.findex[row] >= 0 && !boundsAreScaled)
            {
                ScaleBounds(row);
                boundsAreScaled = true;
            }
            Settle(row);
        }
    }

private:
    enum class State
    {
        Free,
        AtLo,
        AtHi,
    };

    // What limits a change of the forces: `row` reaches `state`.
    struct Event
    {
        float step;
        int row;
        State state;
    };

    void SolveUnbounded()
    {
        float v[kMaxLcpRows];
        for (int row = 0; row < p_.unbounded; ++row)
        {
            free_.Add(row);
            state_[row] = State::Free;
            w_[row] = 0.0f;
            v[row] = p_.b[row];
        }
        free_.Solve(v);
        std::copy(v, v + p_.unbounded, x_);
    }

    void ScaleBounds(int first)
    {
        for (int row = first; row < p_.rows; ++row)
        {
            if (p_.findex[row] < 0)
                continue;
            p_.hi[row] = std::fabs(p_.hi[row] * x_[p_.findex[row]]);
            p_.lo[row] = -p_.hi[row];
        }
    }

    // Solves one more row, while all earlier ones stay solved.
    void Settle(int row)
    {
        x_[row] = 0.0f;
        w_[row] = -p_.b[row];
        for (int j = 0; j < row; ++j)
            w_[row] += p_.a[row][j] * x_[j];

        if (p_.lo[row] == 0.0f && w_[row] >= 0.0f)
            state_[row] = State::AtLo;
        else if (p_.hi[row] == 0.0f && w_[row] <= 0.0f)
            state_[row] = State::AtHi;
        else
            for (int pivot = 0; pivot < kMaxPivots && !Move(row); ++pivot)
                ;
    }

    // Changes the row's force until something limits it. True once the row itself is settled.
    bool Move(int row)
    {
        const float direction = w_[row] <= 0.0f ? 1.0f : -1.0f;
        float dx[kMaxLcpRows]; // for the free rows, in their order
        for (int i = 0; i < free_.Count(); ++i)
            dx[i] = -p_.a[free_[i]][row] * direction;
        free_.Solve(dx);

        float dw[kMaxLcpRows];
        for (int j = 0; j <= row; ++j)
        {
            if (j != row && state_[j] == State::Free)
                continue;
            dw[j] = p_.a[j][row] * direction;
            for (int i = 0; i < free_.Count(); ++i)
                dw[j] += p_.a[j][free_[i]] * dx[i];
        }

        const Event end = FirstEvent(row, direction, dx, dw);
        x_[row] += end.step * direction;
        for (int i = 0; i < free_.Count(); ++i)
            x_[free_[i]] += end.step * dx[i];
        for (int j = 0; j <= row; ++j)
            if (j == row || state_[j] != State::Free)
                w_[j] += end.step * dw[j];
        Enter(end, row);
        return end.row == row;
    }

    Event FirstEvent(int row, float direction, const float* dx, const float* dw) const
    {
        Event first{-w_[row] / dw[row], row, State::Free};
        const auto consider = [&](float step, int which, State state)
        {
            if (step < first.step)
                first = {step, which, state};
        };

        if (direction > 0.0f)
            consider(p_.hi[row] - x_[row], row, State::AtHi);
        else
            consider(x_[row] - p_.lo[row], row, State::AtLo);

        for (int j = p_.unbounded; j < row; ++j)
        {
            const bool turns =
                (state_[j] == State::AtLo && dw[j] < 0.0f) || (state_[j] == State::AtHi && dw[j] > 0.0f);
            if (turns && p_.lo[j] != p_.hi[j])
                consider(-w_[j] / dw[j], j, State::Free);
        }
        for (int i = p_.unbounded; i < free_.Count(); ++i)
        {
            const int j = free_[i];
            if (dx[i] < 0.0f)
                consider((p_.lo[j] - x_[j]) / dx[i], j, State::AtLo);
            else if (dx[i] > 0.0f)
                consider((p_.hi[j] - x_[j]) / dx[i], j, State::AtHi);
        }
        return first;
    }

    void Enter(const Event& end, int row)
    {
        if (end.state == State::Free)
        {
            w_[end.row] = 0.0f;
            free_.Add(end.row);
        }
        else
        {
            x_[end.row] = end.state == State::AtLo ? p_.lo[end.row] : p_.hi[end.row];
            if (end.row != row)
                RemoveFree(end.row);
        }
        state_[end.row] = end.state;
    }

    void RemoveFree(int row)
    {
        int position = p_.unbounded;
        while (free_[position] != row)
            ++position;
        free_.Remove(position);
    }

    LcpProblem& p_;
    float (&x_)[kMaxLcpRows];
    float w_[kMaxLcpRows];
    State state_[kMaxLcpRows]{}; // a row that was given up keeps its force
    FreeRows free_;
};
} // namespace

void DantzigLcp(LcpProblem& problem, float (&x)[kMaxLcpRows])
{
    Dantzig(problem, x).Solve();
}
