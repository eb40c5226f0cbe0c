#include "writers/crash_writer.h"

#include "writers/byte_writer.h"

Bytes WriteCrashData(const CrashSource& source)
{
    ByteWriter file;
    file.Write(static_cast<uint32_t>(source.meshes.size()));
    for (const CrashSource::Mesh& mesh : source.meshes)
    {
        file.WriteText(mesh.node + "_crash");
        file.Write('\0');
        file.Write(static_cast<uint32_t>(mesh.surfaces.size()));
        for (const CrashSource::Surface& surface : mesh.surfaces)
        {
            file.Write(static_cast<uint32_t>(surface.points.size()));
            file.Write(static_cast<uint32_t>(surface.vertices.size()));
            file.WriteBytes(surface.vertices);
            file.WriteArray(std::span<const CrashSource::Point>(surface.points));
        }
    }
    return file.Take();
}
