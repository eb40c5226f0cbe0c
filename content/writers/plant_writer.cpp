#include "writers/plant_writer.h"

#include "writers/byte_writer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <map>

namespace
{
constexpr float kClusterSide = 5.0f; // clusters that reach more than 3 m across a node's plane may disappear

struct Range
{
    float minimum = std::numeric_limits<float>::max(), maximum = std::numeric_limits<float>::lowest();

    void Add(float value)
    {
        minimum = std::min(minimum, value);
        maximum = std::max(maximum, value);
    }
    uint32_t Step(float value, float steps) const
    {
        const float size = maximum - minimum;
        return size > 0 ? static_cast<uint32_t>(std::lrint((value - minimum) / size * steps)) : 0;
    }
    float At(uint32_t step, float steps) const
    {
        return minimum + static_cast<float>(step) * (maximum - minimum) / steps;
    }
};

struct Placed
{
    const PlantSource::Plant* plant;
    uint32_t x, z;
    Vector3 place;
};

struct Cluster
{
    std::vector<const Placed*> plants;
    std::array<Range, 3> box;

    float Middle(int axis) const { return (box[axis].minimum + box[axis].maximum) / 2; }
};

class Writer
{
public:
    explicit Writer(const PlantSource& source) : source_(source)
    {
        constexpr float kSteps = 4095;
        for (const PlantSource::Plant& plant : source.plants)
        {
            x_.Add(plant.x);
            z_.Add(plant.z);
        }
        for (const PlantSource::Plant& plant : source.plants)
        {
            const uint32_t x = x_.Step(plant.x, kSteps), z = z_.Step(plant.z, kSteps);
            Vector3 place{x_.At(x, kSteps), 0, z_.At(z, kSteps)};
            place.y = source.groundAt(place.x, place.z);
            y_.Add(place.y);
            placed_.push_back({&plant, x, z, place});
        }
        MakeClusters();
    }

    PlantFiles Write()
    {
        PlantFiles files;
        files.tree = Tree();
        WriteGeometry(files);
        return files;
    }

private:
    void MakeClusters()
    {
        std::map<std::pair<int, int>, Cluster> squares;
        for (const Placed& placed : placed_)
        {
            const auto square = [](float place)
            { return static_cast<int>(std::floor(place / kClusterSide)); };
            Cluster& cluster = squares[{square(placed.place.x), square(placed.place.z)}];
            cluster.plants.push_back(&placed);
            const PlantSource::Size& size = source_.largest[placed.plant->kind];
            for (const float side : {-1.0f, 1.0f})
            {
                cluster.box[0].Add(placed.place.x + side * size.halfWidth);
                cluster.box[2].Add(placed.place.z + side * size.halfWidth);
            }
            cluster.box[1].Add(placed.place.y);
            cluster.box[1].Add(placed.place.y + size.height);
        }
        for (auto& [square, cluster] : squares)
            clusters_.push_back(std::move(cluster));
    }

    // Splits the clusters in half, and each half again. Node n has the children 2n and 2n + 1.
    void Split(std::vector<uint32_t>& words, size_t node, std::vector<uint32_t> clusters) const
    {
        if (words.size() < node)
            words.resize(node);
        if (clusters.size() == 1)
        {
            words[node - 1] = clusters[0] * 32 | 3;
            return;
        }
        std::array<Range, 3> spread;
        for (const uint32_t i : clusters)
            for (const int axis : {0, 2})
                spread[axis].Add(clusters_[i].Middle(axis));
        const int axis =
            spread[0].maximum - spread[0].minimum > spread[2].maximum - spread[2].minimum ? 0 : 2;
        const auto middle = clusters.begin() + static_cast<std::ptrdiff_t>(clusters.size() / 2);
        std::ranges::nth_element(clusters, middle, {}, [&](uint32_t i) { return clusters_[i].Middle(axis); });
        words[node - 1] =
            (std::bit_cast<uint32_t>(clusters_[*middle].Middle(axis)) & ~3u) | static_cast<uint32_t>(axis);
        Split(words, 2 * node, {clusters.begin(), middle});
        Split(words, 2 * node + 1, {middle, clusters.end()});
    }

    Bytes Tree() const
    {
        ByteWriter file;
        file.Write(std::array<uint32_t, 3>{});
        file.Write(static_cast<uint32_t>(clusters_.size()));
        std::array<Range, 3> bounds;
        for (size_t i = 0; i < clusters_.size(); ++i)
        {
            const std::array<Range, 3>& box = clusters_[i].box;
            for (int axis = 0; axis < 3; ++axis)
                file.Write(clusters_[i].Middle(axis));
            for (int axis = 0; axis < 3; ++axis)
            {
                file.Write((box[axis].maximum - box[axis].minimum) / 2);
                bounds[axis].Add(box[axis].minimum);
                bounds[axis].Add(box[axis].maximum);
            }
            constexpr uint32_t kWithTheGround = 0; // visible together with the stage's first surface
            file.Write(kWithTheGround);
            file.Write(static_cast<uint32_t>(i));
        }
        file.Write(uint32_t{0});
        for (const Range& range : bounds)
            file.Write(clusters_.empty() ? 0.0f : range.minimum);
        for (const Range& range : bounds)
            file.Write(clusters_.empty() ? 0.0f : range.maximum);
        std::vector<uint32_t> words, all(clusters_.size());
        for (uint32_t i = 0; i < all.size(); ++i)
            all[i] = i;
        if (!all.empty())
            Split(words, 1, all);
        file.Write(static_cast<uint32_t>(words.size()));
        file.WriteArray(std::span<const uint32_t>(words));
        return file.Take();
    }

    void WriteGeometry(PlantFiles& files) const
    {
        ByteWriter file, colours;
        file.Write(std::array<uint32_t, 2>{});
        file.Write(source_.smallest);
        file.Write(source_.largest);
        for (const Range& range : {x_, y_, z_})
            file.Write(placed_.empty() ? std::array{0.0f, 1.0f} : std::array{range.minimum, range.maximum});
        file.Write(static_cast<uint32_t>(placed_.size()));
        std::vector<std::array<uint32_t, 2>> runs;
        uint32_t first = 0;
        for (const Cluster& cluster : clusters_)
        {
            for (const Placed* placed : cluster.plants)
            {
                const PlantSource::Plant& plant = *placed->plant;
                file.Write(placed->x | placed->z << 12 | static_cast<uint32_t>(plant.column) << 24 |
                           static_cast<uint32_t>(plant.kind) << 26 |
                           static_cast<uint32_t>(plant.phase) << 28);
                file.Write(static_cast<uint16_t>(y_.Step(placed->place.y, 65535)));
                file.Write(static_cast<uint8_t>(std::lrint(plant.turn * 255)));
                file.Write(static_cast<uint8_t>(std::lrint(plant.size * 255)));
                colours.Write(plant.colour);
            }
            runs.push_back({static_cast<uint32_t>(cluster.plants.size()), first});
            first += runs.back()[0];
        }
        file.Write(static_cast<uint32_t>(runs.size()));
        file.WriteArray(std::span<const std::array<uint32_t, 2>>(runs));
        files.geometry = file.Take();
        files.colours = colours.Take();
    }

    const PlantSource& source_;
    Range x_, y_, z_;
    std::vector<Placed> placed_;
    std::vector<Cluster> clusters_;
};
} // namespace

PlantFiles WritePlants(const PlantSource& source)
{
    return Writer(source).Write();
}
