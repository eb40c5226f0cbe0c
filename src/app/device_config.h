#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

// The launcher's settings, as stored in Savegame/device.cfg.
struct DeviceConfig
{
    static constexpr const char* kFile = "Savegame/device.cfg";
    static constexpr uint32_t kStamp = 0x20060814;

    uint32_t stamp = kStamp;
    int32_t soundOutput = 0; // a platform::SoundOutput
    int32_t soundDriver = 0;
    char soundDriverName[80] = {};
    int32_t speakerType = 1;
    int32_t hardware3D = 0;
    int32_t mixRate = 2;
    std::array<std::byte, 16> adapter{};
    int32_t width = 1024;
    int32_t height = 768;
    int32_t bitsPerPixel = 16;
    int32_t refreshRate = 0; // 0 is the display's default
    int32_t aspectRatio = 0; // 4:3, 16:10, 16:9
    int32_t samples = 0;     // for antialiasing, 0 for none
    int32_t anisotropy = 1;
    int32_t mipFilter = 2; // as RO_MIPFILTER
    int32_t tripleBuffering = 1;
    int32_t postProcessing = 1;
    int32_t adapterKind = 0; // 1 if the CPU draws, 2 for a graphics card, 0 in older files
    int32_t language = 0;
    int32_t unused2 = 0;

    // Truncates the name if necessary; a shorter one is zero-terminated.
    void SetSoundDriver(int32_t driver, const std::string& name);
    bool HasSoundDriverName(const std::string& name) const;

    int32_t MixRateInHz() const;
    // A platform::SpeakerMode.
    int32_t SpeakerMode() const;

    // False, leaving everything unchanged, if the file is missing or of another kind. Speakers and mix rate
    // are always valid after loading.
    bool Load(const std::string& path = kFile);
    [[nodiscard]] bool Save(const std::string& path = kFile) const;
};
static_assert(sizeof(DeviceConfig) == 172 && std::is_trivially_copyable_v<DeviceConfig>);
