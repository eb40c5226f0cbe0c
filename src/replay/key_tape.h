#pragma once

#include "core/bit_stream.h"
#include "replay/key_channels.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

// Memory for recordings, reserved before a race so that nothing allocates while it runs.
class TapeRoom
{
public:
    void Reserve(int tapes, size_t bytes);
    void Free();
    std::vector<uint8_t> Take(); // empty when all are in use
    void GiveBack(std::vector<uint8_t> room);

private:
    std::vector<std::vector<uint8_t>> free_;
};

// One recording's keys in a compressed stream. A key has
// int32_t time;      ms
// Motion motion;     floats only, in the order of Formats()
// marks, kMarkBits   small integers, and their width in bits
template <typename Key> class KeyTape
{
public:
    static inline TapeRoom room;

    KeyTape() : channels_(Key::Formats()) {}
    ~KeyTape() { Release(); }
    KeyTape(const KeyTape&) = delete;
    KeyTape& operator=(const KeyTape&) = delete;

    void Release()
    {
        room.GiveBack(std::exchange(bytes_, {}));
        count = endTime = 0;
        stream_ = {};
    }

    // Empties the tape, and gives it memory if there is any left.
    void Clear()
    {
        if (bytes_.empty())
            bytes_ = room.Take();
        stream_ = BitStream(bytes_);
        channels_.Reset();
        count = endTime = 0;
    }

    bool IsFull() const { return stream_.writePosition / 8 + Key::kMostBytes > bytes_.size(); }

    // False when the tape is full; the recording ends there.
    bool Append(const Key& key)
    {
        if (IsFull())
            return false;
        stream_.WriteUnsigned(static_cast<uint32_t>(key.time), 32);
        channels_.Write(stream_, key.Numbers());
        for (size_t i = 0; i < key.marks.size(); ++i)
            stream_.WriteUnsigned(key.marks[i], Key::kMarkBits[i]);
        ++count;
        endTime = key.time;
        return true;
    }

    // The raw stream, from its start.
    BitStream Stream() const
    {
        BitStream stream = stream_;
        stream.readPosition = 0;
        return stream;
    }

    // Reads from the first key to the last. A tape can have several readers.
    class Reader
    {
    public:
        Reader() : channels_(Key::Formats()) {}
        explicit Reader(const KeyTape& tape) : Reader() { Rewind(tape); }
        explicit Reader(BitStream stream) : Reader() { stream_ = stream; }

        void Rewind(const KeyTape& tape)
        {
            stream_ = tape.Stream();
            channels_.Reset();
        }

        bool HasNext() const { return stream_.readPosition < stream_.writePosition; }
        // False after the last key; `key` is then unchanged.
        bool Next(Key& key)
        {
            if (!HasNext())
                return false;
            key.time = static_cast<int32_t>(stream_.ReadUnsigned(32));
            auto numbers = key.Numbers();
            channels_.Read(stream_, numbers);
            key.SetNumbers(numbers);
            for (size_t i = 0; i < key.marks.size(); ++i)
                key.marks[i] = static_cast<uint8_t>(stream_.ReadUnsigned(Key::kMarkBits[i]));
            return true;
        }

    private:
        BitStream stream_;
        KeyChannels channels_;
    };

    uint32_t count = 0;
    int32_t endTime = 0; // of the last key

private:
    std::vector<uint8_t> bytes_;
    BitStream stream_;
    KeyChannels channels_;
};
