#pragma once

#include "app/device_config.h"
#include "app/version_info.h"
#include "core/byte_reader.h"
#include "platform/dialog.h"
#include "platform/window.h"
#include "render/display_mode.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class KDX9Device;

// The machine's graphics and sound hardware, as far as the launcher needs it.
struct Hardware
{
    struct Adapter
    {
        std::string name;
        std::array<std::byte, 16> id{};
        uint32_t capabilities = 0; // DEVCAP_... bits
        int maxAnisotropy = 1;
        std::vector<DisplayMode> modes;
        platform::ScreenSize desktop{};
    };
    struct SoundOutput
    {
        int32_t code = 0; // a platform::SoundOutput
        std::string name;
        std::vector<std::string> drivers;
    };

    std::vector<Adapter> adapters;
    std::vector<SoundOutput> soundOutputs; // only outputs with a driver
    int32_t defaultSoundOutput = 0;
    std::string userLanguage; // "de"
};

Hardware AskHardware(const std::vector<std::unique_ptr<KDX9Device>>& devices);

// The dialog before the game: graphics, sound and language, stored in a DeviceConfig. This is only the logic;
// platform::RunDialog draws it.
class Launcher : public platform::DialogModel
{
public:
    enum Control
    {
        ADAPTER,
        DISPLAY_MODE,
        REFRESH_RATE,
        SAMPLES,
        ANISOTROPY,
        ASPECT_RATIO,
        TRIPLE_BUFFERING,
        POST_PROCESSING,
        SOUND_OUTPUT,
        SOUND_DRIVER,
        SPEAKER_TYPE,
        MIX_RATE,
        HARDWARE_3D,
        LANGUAGE,
    };

    // Loads the stored choices. If there are none, or they no longer fit the machine, it chooses defaults and
    // saves the options. There must be at least one adapter.
    Launcher(Hardware hardware, VersionInfo version);

    platform::DialogPage GetPage() const override;
    void Choose(int control, int value) override;
    void ClickPicture() override;

    // What PLAY stores and start-up uses; always valid on this machine.
    const DeviceConfig& GetConfig() const { return config_; }
    int GetAdapter() const { return adapter_; }
    const DisplayMode& GetMode() const;

private:
    // Each adapter keeps its choices while the player looks at another.
    struct AdapterChoices
    {
        int mode = 0;
        int refreshRate = 0;
        int samples = 0;
        int anisotropy = 1;
    };

    // False if the stored language or mode no longer exists.
    bool FindStoredChoices();
    void CheckSoundDriver();
    void ApplyFirstRunDefaults();
    void ChooseQuality();
    void ChooseMode(); // the first display's own, if possible
    void BuildAdapterTable();
    void UseAdapter(int adapter);
    void UseMode(int mode);
    void UseSoundOutput(int32_t output);
    const Hardware::SoundOutput* FindSoundOutput() const;

    platform::DialogGroup GetVideoGroup() const;
    platform::DialogGroup GetAudioGroup() const;
    platform::DialogGroup GetLanguageGroup() const;

    Hardware hardware_;
    VersionInfo version_;
    DeviceConfig config_;
    std::vector<AdapterChoices> choices_;
    int adapter_ = 0;
};

// The font rasteriser trusts its input, so a damaged font is rejected here.
Bytes ReadFontFile(const std::string& path);

// Shows the dialog with the game's images and fonts.
platform::DialogAnswer ShowLauncher(Launcher& launcher);
