#pragma once

#include "app/race_records.h"
#include "career/upgrade_modifiers.h"
#include "core/byte_reader.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

class RaceRecorder;

// A recorded event with all that is needed to see it again: its rules and its players, and every
// participant's keys.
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
        PACKED, // a third of it: keys as they stand in memory, which only this program reads
    };

    static Bytes Write(const Head& head, const RaceRecorder& recorder, Form form = WHOLE);

    // Nobody loses his game by a damaged file: without a result the message says what is wrong.
    static std::optional<ReplayFile> Read(Bytes bytes, const std::string& name, std::string& message);

    // Of a file on disk, without its keys. It has no level when it is no replay.
    static PreRace ReadRace(const std::string& path);

    const Head& GetHead() const { return head_; }
    // Players without a car are left out. A lesson also has its events.
    void LoadInto(RaceRecorder& recorder, bool withEvents) const;

private:
    ReplayFile(Bytes bytes, const std::string& name);

    void ReadHead(ByteReader& file);
    void ReadUpgrades(ByteReader& file);
    // Without a recorder it only looks whether all is there. Gives the place behind what it read.
    size_t ReadKeys(RaceRecorder* recorder, bool withEvents) const;

    Bytes bytes_;
    std::string name_;
    Head head_;
    size_t keysAt_ = 0;
};
