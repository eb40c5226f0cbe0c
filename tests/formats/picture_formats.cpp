#include "formats/format.h"

#include "frontend/avi_file.h"
#include "platform/video_decoder.h"
#include "render/dds_file.h"
#include "render/image.h"
#include "writers/avi_writer.h"
#include "writers/dds_writer.h"
#include "writers/tga_writer.h"
#include "writers/vp31_encoder.h"

namespace
{
const std::vector<uint32_t> kPicture(32 * 16, 0x80FF4020);

const FormatRegistration tga({
    "TGA picture",
    [] { return WriteTga(32, 16, kPicture); },
    [](ByteView bytes)
    {
        Image image;
        if (image.LoadTGAFromMemory(bytes))
            image.ToARGB32();
    },
});

const FormatRegistration dds({
    "DDS texture",
    [] { return WriteDds(32, 16, {kPicture}, DdsFormat::Dxt5); },
    [](ByteView bytes)
    {
        if (const auto file = DdsFile::Read(bytes))
            for (int face = 0; face < (file->isCube ? 6 : 1); ++face)
                for (int level = 0; level < file->levels; ++level)
                {
                    const ByteView pixels = file->Level(face, level);
                    Bytes(pixels.begin(), pixels.end());
                }
    },
});

const FormatRegistration film({
    "film",
    []
    {
        Film source{32, 16, 25, {}, {8000, 1, std::vector<float>(640)}};
        Vp31Encoder encoder(32, 16, 25, 30);
        for (const uint32_t colour : {0xFF102030, 0xFFF0E0D0})
            source.frames.push_back(encoder.Encode(std::vector<uint32_t>(32 * 16, colour)));
        return WriteAvi(source);
    },
    [](ByteView bytes)
    {
        AviFile file;
        if (!file.Open(FileWith(bytes), false, true) || !file.HasVideo())
            return;
        file.ReadAhead(2);
        platform::VideoDecoder decoder(file.video.width, file.video.height);
        for (const Bytes* frame = file.NextFrame(); frame; frame = file.NextFrame())
        {
            decoder.Decode(*frame);
            file.PopFrame();
        }
        Bytes piece(file.sound.pieceBytes);
        if (file.HasSound())
            file.FillSound(piece);
    },
});
} // namespace
