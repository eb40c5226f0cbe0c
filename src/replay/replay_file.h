#pragma once

#include "app/race_records.h"
#include "career/upgrade_modifiers.h"
#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

class RaceRecorder;

// A recorded event with everything needed to watch it: its rules, its players, and their keys.
class ReplayFile
{
public:
    struct Head
    {
        PreRace race;
        std::array<PlayerInfo, kMaxPlayers> players;
        uint32_t numPlayers = 0;
        std::array<UpgradeModifiers, kMaxPlayers> upgrades{};
    };

    enum Form
    {
        WHOLE,
        PACKED, // raw streams, a third of the size; only this game reads them
    };

    static Bytes Write(const Head& head, const RaceRecorder& recorder, Form form = WHOLE);

    // A damaged file must not end the game: there is no result, and `message` says what is wrong.
    static std::optional<ReplayFile> Read(Bytes bytes, const std::string& name, std::string& message);

    // Reads a file's race without its keys. The level is 0 if it is no replay.
    static PreRace ReadRace(const std::string& path);

    const Head& GetHead() const { return head_; }
    void LoadInto(RaceRecorder& recorder) const; // skips players without a car

private:
    ReplayFile(Bytes bytes, const std::string& name);

    void ReadHead(ByteReader& file);
    void ReadUpgrades(ByteReader& file);
    // Only checks the keys if `recorder` is null. Returns the position after them.
    size_t ReadKeys(RaceRecorder* recorder) const;

    Bytes bytes_;
    std::string name_;
    Head head_;
    size_t keysAt_ = 0;
};
