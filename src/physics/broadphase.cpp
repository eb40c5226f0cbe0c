/*
 * Finds the pairs of bodies whose boxes overlap in x and z. Each box is turned into whole numbers
 * in a common frame, and its ends are kept in one sorted linked list per axis, together with fixed
 * sentinels that give searches a place to start. As ends move past each other, pairs are added or
 * removed, so little work is needed when bodies move little. Each pair is one record linked into
 * the lists of both its bodies. A body has to be inserted before it is updated or removed, because
 * its number is the index of its data.
 */
#include "physics/broadphase.h"

#include "physics/rigid_body.h"
#include "physics/round_to_int.h"

#include <algorithm>
#include <functional>

namespace
{
constexpr float kUnits = 1024.0f;   // per metre
constexpr float kRange = 768.0f;    // m; the sentinels are between -kRange and kRange
// Centre and half size may both reach this limit, and the doubled key is then 2^30 + 1, which
// still fits in 32 bits.
constexpr int32_t kLimit = 1 << 28; // boxes further out, or with invalid positions, are clamped to this
constexpr int kAxes[2] = {0, 2};    // the lists sort x and z

int32_t Quantise(float metres)
{
    return RoundToInt(metres * kUnits, kLimit);
}

// Lower ends have even keys and upper ends odd ones. Where one box ends at 100 and another starts
// there, the keys are 201 and 200, so the start sorts first and touching boxes overlap, in line
// with the `<=` in Overlap.
int32_t LowerKey(const auto& box, int axis)
{
    return 2 * (box.centre[kAxes[axis]] - box.half[kAxes[axis]]);
}

int32_t UpperKey(const auto& box, int axis)
{
    return 2 * (box.centre[kAxes[axis]] + box.half[kAxes[axis]]) + 1;
}

bool Overlap(const auto& a, const auto& b, int k)
{
    return std::abs(a.centre[k] - b.centre[k]) <= a.half[k] + b.half[k];
}

uint32_t BucketFor(int32_t key, uint32_t buckets)
{
    const float width = kRange * 2.0f / (buckets - 1);
    // Halving undoes the doubling of the key. A key of 0 leads to the middle of the sentinels, and
    // keys out of range to the first or last one. The result is only a starting place, from which
    // the caller walks on.
    const float bucket = (0.5f * key / kUnits + kRange) / width;
    return static_cast<uint32_t>(std::clamp(std::nearbyint(bucket), 0.0f, static_cast<float>(buckets - 1)));
}
} // namespace

Broadphase::Broadphase()
{
    for (std::vector<EndPoint>& points : points_)
    {
        // The sentinels take the first kBuckets indices of each list, so an index below kBuckets
        // is never the end of a box.
        points.resize(kBuckets);
        for (uint32_t i = 0; i < kBuckets; ++i)
        {
            points[i].key = 2 * Quantise(kRange * 2.0f / (kBuckets - 1) * i - kRange);
            points[i].lower = i == 0 ? kNone : i - 1;
            points[i].higher = i == kBuckets - 1 ? kNone : i + 1;
        }
    }
}

void Broadphase::SetFrame(const Matrix4& frame)
{
    frame_ = frame;
    // The stored boxes are relative to the frame, so a new frame makes them all stale. Free slots
    // have no body and are skipped.
    for (const Proxy& proxy : proxies_)
        if (proxy.body)
            Update(*proxy.body);
}

Broadphase::IntBox Broadphase::BoundsOf(const RigidBody& body)
{
    Matrix4 pose;
    MatrixMultiplyAffine(pose, body.pose, frame_);
    const Box bounds = BodyBoundsInFrame(pose, body.shape->box);
    IntBox box;
    for (int k = 0; k < 3; ++k)
    {
        box.centre[k] = Quantise(bounds.centre[k]);
        // A negative half size would put the upper end below the lower one.
        box.half[k] = std::max(Quantise(bounds.half[k]), 0);
    }
    // Tells the searches how far they have to look. Remove does not lower it, so a large body that
    // has left makes later walks longer, but they miss nothing.
    largestWidth_ = std::max({largestWidth_, 2 * box.half[0], 2 * box.half[2]});
    return box;
}

void Broadphase::Insert(RigidBody& body)
{
    // Without a free number, the proxies and both lists grow together, so that the number finds
    // its place in each of them.
    if (freeNumbers_.empty())
    {
        freeNumbers_.push_back(static_cast<uint32_t>(proxies_.size()));
        proxies_.emplace_back();
        for (std::vector<EndPoint>& points : points_)
            points.resize(points.size() + 2);
    }
    // The list is kept in falling order, so its last entry is the lowest free number.
    const uint32_t number = freeNumbers_.back();
    freeNumbers_.pop_back();
    body.number = static_cast<int>(number);
    Proxy& proxy = proxies_[number];
    proxy.body = &body;
    proxy.box = BoundsOf(body);

    for (int axis = 0; axis < 2; ++axis)
    {
        const int32_t lower = LowerKey(proxy.box, axis);
        // The lower end starts from the nearest sentinel, and the upper end from the lower one
        // just linked, which is usually close.
        InsertPoint(axis, MinOf(number), lower, BucketFor(lower, kBuckets));
        InsertPoint(axis, MaxOf(number), UpperKey(proxy.box, axis), MinOf(number));
    }

    // A box that overlaps this one ends at most one box width beyond it.
    const int64_t end = int64_t{UpperKey(proxy.box, 0)} + 2 * int64_t{largestWidth_};
    // Starting at its own lower end is enough: a box that begins earlier and reaches this one has
    // its upper end further on. The limit needs 64 bits, since the sum can pass the 32-bit range.
    const std::vector<EndPoint>& points = points_[0];
    for (uint32_t at = points[MinOf(number)].higher; at != kNone && points[at].key <= end;
         at = points[at].higher)
    {
        // Sentinels and the body's own ends are no partners. A box met at both ends is harmless,
        // because AddPair ignores a pair it already has.
        if (at < kBuckets || NumberOf(at) == number)
            continue;
        const Proxy& other = proxies_[NumberOf(at)];
        // Height is not compared here, so a pair may be far apart in y. OverlapInHeight answers
        // that separately.
        if (Overlap(proxy.box, other.box, 0) && Overlap(proxy.box, other.box, 2) && MayPair(proxy, other))
            AddPair(number, NumberOf(at));
    }
}

void Broadphase::Remove(RigidBody& body)
{
    const uint32_t number = static_cast<uint32_t>(body.number);
    for (int axis = 0; axis < 2; ++axis)
    {
        Unlink(axis, MinOf(number));
        Unlink(axis, MaxOf(number));
    }
    // FreePair unlinks the head of this list, so the loop goes on to the next pair until none is
    // left.
    while (proxies_[number].pairs != kNone)
        FreePair(proxies_[number].pairs / 2);
    proxies_[number].body = nullptr;
    // The lowest number is reused first. Pairs are solved in the order of their numbers, so bodies that leave
    // and return in the same order behave as before.
    freeNumbers_.insert(std::ranges::lower_bound(freeNumbers_, number, std::greater()), number);
    body.number = -1;
}

void Broadphase::Update(RigidBody& body)
{
    Proxy& proxy = proxies_[body.number];
    // MoveEnds needs the old box to tell which way the body went.
    const IntBox old = proxy.box;
    proxy.box = BoundsOf(body);
    MoveEnds(static_cast<uint32_t>(body.number), old);
}

void Broadphase::UpdateAll(std::span<RigidBody* const> bodies)
{
    // Updates all boxes first: when ends pass each other on one axis, the other axis is compared with its new
    // positions.
    oldBoxes_.resize(bodies.size());
    for (size_t i = 0; i < bodies.size(); ++i)
    {
        IntBox& box = proxies_[bodies[i]->number].box;
        oldBoxes_[i] = box;
        box = BoundsOf(*bodies[i]);
    }
    // The second pass may only begin once every box is new, and it takes the saved boxes in the
    // same order.
    for (size_t i = 0; i < bodies.size(); ++i)
        MoveEnds(static_cast<uint32_t>(bodies[i]->number), oldBoxes_[i]);
}

void Broadphase::InsertPoint(int axis, uint32_t point, int32_t key, uint32_t start)
{
    std::vector<EndPoint>& points = points_[axis];
    points[point].key = key;
    // Walks up from the starting place, then down. At most one of the two walks moves, so a poor
    // start costs time but not the order.
    uint32_t above = start, below = points[start].lower;
    while (above != kNone && points[above].key < key)
    {
        below = above;
        above = points[above].higher;
    }
    while (below != kNone && key < points[below].key)
    {
        above = below;
        below = points[below].lower;
    }
    LinkAbove(axis, point, below, above);
}

void Broadphase::LinkAbove(int axis, uint32_t point, uint32_t below, uint32_t above)
{
    std::vector<EndPoint>& points = points_[axis];
    // Links are indices and not pointers, so they survive when Insert makes the list larger.
    points[point].lower = below;
    points[point].higher = above;
    if (below != kNone)
        points[below].higher = point;
    if (above != kNone)
        points[above].lower = point;
}

void Broadphase::Unlink(int axis, uint32_t point)
{
    std::vector<EndPoint>& points = points_[axis];
    // The point's own links stay as they were and are stale until LinkAbove sets them again.
    const EndPoint& end = points[point];
    if (end.lower != kNone)
        points[end.lower].higher = end.higher;
    if (end.higher != kNone)
        points[end.higher].lower = end.lower;
}

void Broadphase::MoveEnds(uint32_t number, const IntBox& old)
{
    const IntBox& box = proxies_[number].box;
    for (int axis = 0; axis < 2; ++axis)
    {
        // The leading end moves first, so that the two never pass each other.
        const bool up = box.centre[kAxes[axis]] >= old.centre[kAxes[axis]];
        // From 10 to 12 on to 20 to 22, the upper end goes to 22 first. Otherwise the lower end
        // would climb over it on the way.
        if (up)
            MoveEnd(axis, MaxOf(number), UpperKey(box, axis));
        MoveEnd(axis, MinOf(number), LowerKey(box, axis));
        if (!up)
            MoveEnd(axis, MaxOf(number), UpperKey(box, axis));
    }
}

void Broadphase::MoveEnd(int axis, uint32_t point, int32_t key)
{
    std::vector<EndPoint>& points = points_[axis];
    const bool up = key > points[point].key;
    // An upper end going up or a lower end going down makes the box reach further, which can only
    // start overlaps. The other two cases can only end them.
    const bool grows = up == IsMax(point);
    uint32_t below = points[point].lower, above = points[point].higher;
    const auto passes = [&](uint32_t at)
    { return at != kNone && (up ? points[at].key < key : key < points[at].key); };
    // The key is stored even if the order stays the same. In that case the links are still right
    // and the work ends here.
    points[point].key = key;
    if (!passes(up ? above : below))
        return;

    Unlink(axis, point);
    const uint32_t number = NumberOf(point);
    for (uint32_t at = up ? above : below; passes(at); at = up ? above : below)
    {
        // Only a lower end and an upper end passing each other change an overlap. Two ends of the
        // same kind, sentinels and the body's own other end are passed without effect.
        if (at >= kBuckets && IsMax(at) != IsMax(point) && NumberOf(at) != number)
        {
            const Proxy &mine = proxies_[number], &other = proxies_[NumberOf(at)];
            // A gap on one axis is enough to end a pair, but a new pair has to overlap on the
            // other axis too.
            if (!grows)
                RemovePair(number, NumberOf(at));
            else if (Overlap(mine.box, other.box, kAxes[1 - axis]) && MayPair(mine, other))
                AddPair(number, NumberOf(at));
        }
        // These two always enclose the gap where the point will be linked, one step further with
        // each end passed.
        below = up ? at : points[at].lower;
        above = up ? points[at].higher : at;
    }
    LinkAbove(axis, point, below, above);
}

bool Broadphase::MayPair(const Proxy& a, const Proxy& b) const
{
    // Bodies with the same owner never pair. An owner of 0 means none, so two such bodies still
    // can.
    if (a.body->ownerId != 0 && a.body->ownerId == b.body->ownerId)
        return false;
    // It is enough if one body's mask includes the other's category; the wish need not be mutual.
    return ((a.body->collideMask & b.body->category) | (a.body->category & b.body->collideMask)) != 0;
}

void Broadphase::AddPair(uint32_t a, uint32_t b)
{
    // Either list would show whether the pair exists, so the shorter one is searched.
    if (proxies_[b].pairCount < proxies_[a].pairCount)
        std::swap(a, b);
    if (FindEntry(a, b) != kNone)
        return;
    if (freePairs_.empty())
    {
        freePairs_.push_back(static_cast<uint32_t>(pairs_.size()));
        pairs_.emplace_back();
    }
    const uint32_t pair = freePairs_.back();
    freePairs_.pop_back();
    // Each side names the other body: for bodies 3 and 7, the entry in 3's list names 7 and the
    // one in 7's list names 3. The step starts one behind, so a new record does not carry the
    // current one.
    pairs_[pair] = {{b, a}, {kNone, kNone}, {kNone, kNone}, step_ - 1};
    InsertEntry(a, EntryOf(pair, 0));
    InsertEntry(b, EntryOf(pair, 1));
}

void Broadphase::RemovePair(uint32_t a, uint32_t b)
{
    if (proxies_[b].pairCount < proxies_[a].pairCount)
        std::swap(a, b);
    // A pair that was never made is ignored, which MoveEnd relies on when boxes part that did not
    // overlap on the other axis or may not pair.
    if (const uint32_t entry = FindEntry(a, b); entry != kNone)
        FreePair(PairOf(entry));
}

uint32_t Broadphase::FindEntry(uint32_t number, uint32_t named) const
{
    // The list is sorted by the names, so the search can stop at the first one that is not
    // smaller.
    uint32_t entry = proxies_[number].pairs;
    while (entry != kNone && pairs_[PairOf(entry)].names[SideOf(entry)] < named)
        entry = pairs_[PairOf(entry)].next[SideOf(entry)];
    return entry != kNone && pairs_[PairOf(entry)].names[SideOf(entry)] == named ? entry : kNone;
}

void Broadphase::InsertEntry(uint32_t number, uint32_t entry)
{
    PairRecord& record = pairs_[PairOf(entry)];
    const int side = SideOf(entry);
    Proxy& proxy = proxies_[number];
    uint32_t previous = kNone, next = proxy.pairs;
    while (next != kNone && pairs_[PairOf(next)].names[SideOf(next)] < record.names[side])
    {
        previous = next;
        next = pairs_[PairOf(next)].next[SideOf(next)];
    }
    // Without a previous entry this one becomes the head, which is stored in the proxy and not in
    // a record.
    record.previous[side] = previous;
    record.next[side] = next;
    (previous == kNone ? proxy.pairs : pairs_[PairOf(previous)].next[SideOf(previous)]) = entry;
    if (next != kNone)
        pairs_[PairOf(next)].previous[SideOf(next)] = entry;
    ++proxy.pairCount;
}

void Broadphase::UnlinkEntry(uint32_t number, uint32_t entry)
{
    const uint32_t previous = pairs_[PairOf(entry)].previous[SideOf(entry)],
                   next = pairs_[PairOf(entry)].next[SideOf(entry)];
    Proxy& proxy = proxies_[number];
    (previous == kNone ? proxy.pairs : pairs_[PairOf(previous)].next[SideOf(previous)]) = next;
    if (next != kNone)
        pairs_[PairOf(next)].previous[SideOf(next)] = previous;
    --proxy.pairCount;
}

void Broadphase::FreePair(uint32_t pair)
{
    // The names are crosswise: entry 0 is in the list of the body that side 1 names, and the other
    // way round. Both must be unlinked before the record can be reused.
    UnlinkEntry(pairs_[pair].names[1], EntryOf(pair, 0));
    UnlinkEntry(pairs_[pair].names[0], EntryOf(pair, 1));
    freePairs_.push_back(pair);
}

bool Broadphase::OverlapInHeight(const RigidBody& a, const RigidBody& b) const
{
    const IntBox &boxA = proxies_[a.number].box, &boxB = proxies_[b.number].box;
    // Strict, unlike Overlap: boxes that only touch in height do not count.
    return std::abs(boxA.centre[1] - boxB.centre[1]) < boxA.half[1] + boxB.half[1];
}

int Broadphase::QuerySphere(std::span<RigidBody*> out, const Vector3& centre, float radius) const
{
    // The search uses the cube around the sphere, so bodies near its corners are found although
    // the sphere does not reach them.
    const Vector3 inFrame = TransformPoint(centre, frame_);
    IntBox box;
    for (int k = 0; k < 3; ++k)
    {
        box.centre[k] = Quantise(inFrame[k]);
        box.half[k] = Quantise(radius);
    }

    const std::vector<EndPoint>& points = points_[0];
    const int32_t lower = LowerKey(box, 0);
    // The nearest sentinel can lie above the lower end, so the walk first goes back until nothing
    // relevant is skipped.
    uint32_t at = BucketFor(lower, kBuckets);
    while (points[at].lower != kNone && lower < points[at].key)
        at = points[at].lower;

    size_t count = 0;
    const int64_t end = int64_t{UpperKey(box, 0)} + 2 * int64_t{largestWidth_};
    // Stops when the output is full, so further bodies may be left out.
    for (; at != kNone && points[at].key <= end && count < out.size(); at = points[at].higher)
    {
        // Counting upper ends only reports each body once. A box that overlaps the query has its
        // upper end after the start, at most one largest width past the query's own.
        if (at < kBuckets || !IsMax(at))
            continue;
        const Proxy& proxy = proxies_[NumberOf(at)];
        if (Overlap(box, proxy.box, 0) && Overlap(box, proxy.box, 1) && Overlap(box, proxy.box, 2))
            out[count++] = proxy.body;
    }
    return static_cast<int>(count);
}
