#include "world/effect_map.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "world/track.h"

#include <algorithm>

void EffectMap::Load(const std::string& folder)
{
    const std::string path = folder + "/effectmap.4b";
    if (!KCORE::File::Exists(path))
        return;
    Bytes cells = KCORE::File::ReadAll(path);
    for (const int side : {256, 512})
        if (cells.size() == static_cast<size_t>(side) * side / 2)
        {
            cells_ = CellMap(std::move(cells), side);
            return;
        }
    FatalError("%s: expected 32768 or 131072 bytes, not %zu", path.c_str(), cells.size());
}

int EffectMap::Sample(const Vector3& position, float length) const
{
    const Track* track = GetCurrentTrack();
    if (cells_.IsEmpty() || !track)
        return 0;
    RayQuery query;
    query.maxDistance = length;
    query.surfaces = track->physicsSurfaces.data();
    query.nearest = query.wantUV = true;
    RayHit hit;
    if (!track->collisionMesh.CastRay(query, position, {0, -1, 0}, &hit, CollideMapped))
        return 0;
    const auto cell = [side = cells_.Side()](float place)
    { return std::clamp(static_cast<int>(place * static_cast<float>(side) - 0.5f), 0, side - 1); };
    return cells_.At(cell(hit.U), cell(hit.V));
}
