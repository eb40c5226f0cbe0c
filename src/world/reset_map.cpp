#include "world/reset_map.h"

#include "core/fatal_error.h"
#include "core/file.h"
#include "script/script_state.h"

void ResetMap::Load(const std::string& folder)
{
    const std::string cells = folder + "/resetmap.4b", corners = folder + "/resetmap.ked";
    if (!KCORE::File::Exists(cells))
        return;
    Bytes bytes = KCORE::File::ReadAll(cells);
    // In a file that is too short, the missing part allows everything.
    bytes.resize(kSide * kSide / 2);
    cells_ = CellMap(std::move(bytes), kSide);

    ScriptState script;
    script.RunFile(corners);
    corner_ = script.GetGlobalVector2("ResetMapTopLeft");
    const Vector2 opposite = script.GetGlobalVector2("ResetMapBottomRight");
    const float width = opposite.x - corner_.x, depth = opposite.y - corner_.y;
    if (width == 0.0f || depth == 0.0f)
        FatalError("%s: expected two corners, but the map has no width or no depth", corners.c_str());
    scale_ = {kSide / width, kSide / depth};
}

int ResetMap::Lookup(const Vector3& position) const
{
    const float column = (position.x - corner_.x) * scale_.x, row = (position.z - corner_.y) * scale_.y;
    const bool isInside = column >= 0.0f && column < kSide && row >= 0.0f && row < kSide;
    return isInside && !cells_.IsEmpty() ? cells_.At(static_cast<int>(column), static_cast<int>(row)) : 0;
}
