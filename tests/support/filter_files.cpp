#include "support/filter_files.h"

#include "core/file.h"
#include "writers/kfs_writer.h"
#include "writers/tga_writer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

FilterFiles::FilterFiles()
{
    std::vector<uint32_t> mask(16 * 16);
    for (size_t i = 0; i < mask.size(); ++i)
        mask[i] = i % 16 < 8 ? 0xFFFFFFFF : 0;
    std::vector<uint32_t> ramp(200);
    std::fill(ramp.begin(), ramp.begin() + 128, 0x00FF0000);
    const KfsFile files[] = {
        StoredFile("data/global/filters/radialblur.tga", WriteTga(16, 16, mask)),
        StoredFile(kRamp, WriteTga(200, 1, ramp)),
    };
    EXPECT_TRUE(KCORE::WriteWholeFile("filters.kfs", WriteKfs(files)));
    KCORE::File::UseKFS("filters.kfs");
}

FilterFiles::~FilterFiles()
{
    KCORE::File::UseKFS(nullptr);
}
