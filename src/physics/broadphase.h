#pragma once

#include "physics/rigid_body.h"

#include <cstdint>
#include <span>
#include <vector>

// Keeps track of all pairs of bodies whose bounds overlap on both horizontal axes. The ends of all bounds are
// in one sorted list per axis, and pairs come and go as the ends of two bodies pass each other. Moving a body
// thus costs only the few ends that it passes. Sentinels spread over the lists give every search a starting
// point nearby.
class Broadphase
{
public:
    // body1 is the one named by the pair's first entry.
    struct Pair
    {
        RigidBody* body1;
        RigidBody* body2;
    };

    Broadphase();

    void SetFrame(const Matrix4& frame);
    void Insert(RigidBody& body);
    void Remove(RigidBody& body);
    void Update(RigidBody& body);
    void UpdateAll(std::span<RigidBody* const> bodies);

    // Makes all pairs available again.
    void BeginStep() { ++step_; }
    // Calls take(other body, pair) for each of the body's pairs that has not been taken in this step.
    // Returning true takes the pair.
    template <typename Take> void ForEachPair(const RigidBody& body, Take&& take);

    bool OverlapInHeight(const RigidBody& a, const RigidBody& b) const;
    int QuerySphere(std::span<RigidBody*> out, const Vector3& centre, float radius) const;

private:
    static constexpr uint32_t kNone = ~0u;
    static constexpr uint32_t kBuckets = 64;

    // A pair is in the lists of both its bodies. An entry combines its number with the side whose list it is
    // in.
    static constexpr uint32_t EntryOf(uint32_t pair, uint32_t side) { return 2 * pair + side; }
    static constexpr uint32_t PairOf(uint32_t entry) { return entry / 2; }
    static constexpr uint32_t SideOf(uint32_t entry) { return entry % 2; }

    // In units of 1/1024 m, in the broadphase's frame.
    struct IntBox
    {
        int32_t centre[3];
        int32_t half[3];
    };
    // The lower end of a box has an even key and the upper end an odd one, so touching boxes are always
    // sorted as overlapping.
    struct EndPoint
    {
        int32_t key = 0;
        uint32_t lower = kNone;
        uint32_t higher = kNone;
    };
    struct Proxy
    {
        RigidBody* body = nullptr;
        IntBox box;
        uint32_t pairs = kNone; // entries, sorted by the number of the body that they name
        int pairCount = 0;
    };
    // Entry 2 * pair + side is in the list of names[1 - side].
    struct PairRecord
    {
        uint32_t names[2];
        uint32_t next[2];
        uint32_t previous[2];
        uint32_t takenInStep;
    };

    static uint32_t MinOf(uint32_t number) { return kBuckets + 2 * number; }
    static uint32_t MaxOf(uint32_t number) { return kBuckets + 2 * number + 1; }
    static uint32_t NumberOf(uint32_t point) { return (point - kBuckets) / 2; }
    static bool IsMax(uint32_t point) { return (point & 1) != 0; }

    IntBox BoundsOf(const RigidBody& body);
    void InsertPoint(int axis, uint32_t point, int32_t key, uint32_t start);
    void LinkAbove(int axis, uint32_t point, uint32_t below, uint32_t above);
    void Unlink(int axis, uint32_t point);
    void MoveEnds(uint32_t number, const IntBox& old);
    void MoveEnd(int axis, uint32_t point, int32_t key);

    bool MayPair(const Proxy& a, const Proxy& b) const;
    void AddPair(uint32_t a, uint32_t b);
    void RemovePair(uint32_t a, uint32_t b);
    void InsertEntry(uint32_t number, uint32_t entry);
    void UnlinkEntry(uint32_t number, uint32_t entry);
    uint32_t FindEntry(uint32_t number, uint32_t named) const;
    void FreePair(uint32_t pair);

    Matrix4 frame_;
    std::vector<EndPoint> points_[2]; // sentinels, then a lower and an upper end for each proxy
    std::vector<Proxy> proxies_;      // by RigidBody::number
    std::vector<uint32_t> freeNumbers_;
    std::vector<PairRecord> pairs_;
    std::vector<uint32_t> freePairs_;
    std::vector<IntBox> oldBoxes_;
    int32_t largestWidth_ = 0; // of all boxes ever added: how far a search must look
    uint32_t step_ = 0;
};

template <typename Take> void Broadphase::ForEachPair(const RigidBody& body, Take&& take)
{
    for (uint32_t entry = proxies_[body.number].pairs; entry != kNone;)
    {
        PairRecord& record = pairs_[PairOf(entry)];
        if (record.takenInStep != step_ &&
            take(*proxies_[record.names[SideOf(entry)]].body,
                 Pair{proxies_[record.names[0]].body, proxies_[record.names[1]].body}))
            record.takenInStep = step_;
        entry = record.next[SideOf(entry)];
    }
}
