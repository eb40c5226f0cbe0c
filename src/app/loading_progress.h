#pragma once

// Receives the progress of a load, and may show it.
//
// A load consists of stages. Loaders add up to 1 within their stage, and their caller ends it.
class LoadingProgress
{
public:
    virtual void Advance(float share = 0.0f) = 0;
    virtual void NextStage() = 0;

protected:
    ~LoadingProgress() = default;
};
