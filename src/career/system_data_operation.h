#pragma once

#include "career/career_files.h"

// A simpler way to load and save a career: all but the last step happens at once, and no event is posted.
// Scripts poll the state and know its numbers.
class SystemDataOperation
{
public:
    enum State
    {
        SYSTEMDATA_NONE = 0,
        SYSTEMDATA_READING_PLAYER = 1,
        SYSTEMDATA_NOT_READ = 3,
        SYSTEMDATA_WRITING_PLAYER = 4,
        SYSTEMDATA_NOT_WRITTEN = 6,
        SYSTEMDATA_FORMATTING = 7,
        SYSTEMDATA_FORMATTED = 8,
        SYSTEMDATA_NOT_FORMATTED = 9,
        SYSTEMDATA_WRITING_OPTIONS = 10,
        SYSTEMDATA_LOADED = 16,
        SYSTEMDATA_SAVED = 17,
        SYSTEMDATA_LOAD_FAILED = 18,
        SYSTEMDATA_SAVE_FAILED = 19,
    };

    explicit SystemDataOperation(CareerFiles& files) : files_(files) {}

    void BeginRead(int slot);
    void BeginWrite(int slot); // -1 uses the first free slot
    void BeginFormat();
    void Forget() { state_ = SYSTEMDATA_NONE; }
    // Called by the front end every frame.
    void Update();

    State GetState() const { return state_; }

private:
    CareerFiles& files_;
    State state_ = SYSTEMDATA_NONE;
    int slotToRead_ = 0;
};
