#pragma once

// Hears how far a load has come, and shows it or not.
//
// A load consists of stages. Loaders add up shares of their stage to 1; whoever calls them ends it.
class LoadingProgress
{
public:
    virtual void Advance(float share = 0.0f) = 0;
    virtual void NextStage() = 0;

protected:
    ~LoadingProgress() = default;
};
