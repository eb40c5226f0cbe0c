#include "writers/animation_writer.h"

#include "writers/byte_writer.h"

Bytes WriteAnimation(const AnimationSource& source)
{
    ByteWriter file;
    file.Write(uint32_t{0});
    file.Write(static_cast<uint32_t>(source.bones.size()));
    file.Write(source.start);
    file.Write(source.end);
    file.Write(source.frameCount);
    for (const AnimationSource::Bone& bone : source.bones)
    {
        file.Write(static_cast<uint32_t>(bone.keys.size()));
        file.Write(int32_t{bone.parent});
        file.Write(bone.bind);
        file.WriteArray(std::span<const AnimationSource::Key>(bone.keys));
    }
    return file.Take();
}
