#include "app/device_config.h"

#include "core/file.h"
#include "core/own_file.h"

#include <algorithm>
#include <cstring>

namespace
{
// Indexed by the launcher's choice.
constexpr int32_t kSpeakerModes[] = {2, 4, 1, 3, 5, 0};
constexpr int32_t kMixRates[] = {11025, 22050, 44100, 48000};

bool IsIndexOf(const auto& table, int32_t index)
{
    return index >= 0 && index < static_cast<int32_t>(std::size(table));
}
} // namespace

void DeviceConfig::SetSoundDriver(int32_t driver, const std::string& name)
{
    soundDriver = driver;
    std::fill(std::begin(soundDriverName), std::end(soundDriverName), '\0');
    name.copy(soundDriverName, sizeof soundDriverName - 1);
}

bool DeviceConfig::HasSoundDriverName(const std::string& name) const
{
    constexpr size_t kLongest = sizeof soundDriverName - 1;
    return name.substr(0, kLongest) == std::string_view(soundDriverName, strnlen(soundDriverName, kLongest));
}

int32_t DeviceConfig::MixRateInHz() const
{
    return kMixRates[mixRate];
}

int32_t DeviceConfig::SpeakerMode() const
{
    return kSpeakerModes[speakerType];
}

bool DeviceConfig::Load(const std::string& path)
{
    const Bytes bytes = ReadOwnFile(path);
    DeviceConfig stored;
    if (bytes.size() != sizeof stored)
        return false;
    std::memcpy(&stored, bytes.data(), sizeof stored);
    if (stored.stamp != kStamp)
        return false;

    if (!IsIndexOf(kSpeakerModes, stored.speakerType))
        stored.speakerType = DeviceConfig().speakerType;
    if (!IsIndexOf(kMixRates, stored.mixRate))
        stored.mixRate = DeviceConfig().mixRate;
    *this = stored;
    return true;
}

bool DeviceConfig::Save(const std::string& path) const
{
    return KCORE::WriteWholeFile(path, std::as_bytes(std::span(this, 1)));
}
