#include "world/plant_database.h"

void PlantDatabase::Read(ByteView bytes, const std::string& path, size_t clusterCount)
{
    ByteReader file(bytes, path);
    file.Take(8, "unused bytes");
    smallest = file.Read<std::array<Size, kKinds>>("the smallest plants");
    largest = file.Read<std::array<Size, kKinds>>("the largest plants");
    for (Range* range : {&x, &y, &z})
        *range = file.Read<Range>("the area of the plants");
    plants = file.ReadArray<PlantInstance>(file.ReadCount(sizeof(PlantInstance), "plants"), "plants");
    runs = file.ReadArray<Run>(file.ReadCount(sizeof(Run), "runs of plants"), "runs of plants");
    if (runs.size() != clusterCount)
        file.Refuse("expected %zu runs of plants, not %zu", clusterCount, runs.size());
    size_t total = 0;
    for (const Run& run : runs)
    {
        total += run.count;
        if (total > plants.size() || run.first > plants.size() - run.count)
            file.Refuse("a run of %u plants from %u on, of %zu", run.count, run.first, plants.size());
    }
    colours.assign(plants.size(), 0xFFFFFFFF);
}

void PlantDatabase::ReadColours(ByteView bytes, const std::string& path)
{
    colours = ByteReader(bytes, path).ReadArray<uint32_t>(plants.size(), "the plants' colours");
}
