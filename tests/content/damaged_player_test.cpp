#include "content/menu_walker.h"
#include "content/saved_career.h"
#include "core/fatal_error.h"
#include "frontend/avi_player.h"
#include "support/asked.h"
#include "support/counting_device.h"
#include "support/damage.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fcntl.h>
#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

// Evenings with one damaged file of the player's own: a career, the options, high scores, key bindings or a
// replay. None may keep the player from playing. `DAMAGE=500 test_content --gtest_filter='DamagedPlayer*'`
// tries that many; FIRST=300 starts with that one.
namespace
{
namespace fs = std::filesystem;

// Starts the game, walks through the menus, and watches the replays.
[[noreturn]] void PlayAnEvening(const GameWorldExtras& extras, unsigned seed)
{
    alarm(900); // ends a hang
    const int before = CountFailures();
    FatalErrorHandler handler(
        [](const std::string& message)
        {
            std::fputs(message.c_str(), stderr);
            _exit(1);
        });
    CountingDevice device;
    GameWorld world(GameWorld::WHOLE, extras);
    world.WaitForMenu();
    std::string fault;
    {
        MenuWalker walker(world, seed);
        for (int key = 0; key < 60 && walker.Fault().empty(); ++key)
            walker.Press();
        fault = walker.Fault();
    }
    std::fputs(fault.c_str(), stderr);
    world.Evaluate("GetReplays()[1] and LoadReplay(GetReplays()[1].Name)");
    for (int pass = 0; pass < 500; ++pass)
        world.RunPass();
    _exit(fault.empty() && CountFailures() == before ? 0 : 1);
}

void Damage(const fs::path& file, std::mt19937& random)
{
    std::ifstream in(file, std::ios::binary);
    std::string text{std::istreambuf_iterator(in), {}};
    if (random() % 4 == 0)
        text.resize(random() % (text.size() + 1));
    else if (file.extension() == ".cfg" && random() % 2)
        GarbleText(text, random);
    else if (!text.empty())
    {
        // The numbers are at the front.
        Bytes front(std::min<size_t>(text.size(), random() % 2 ? 700 : text.size()));
        std::memcpy(front.data(), text.data(), front.size());
        for (int i = 0; i < 4; ++i)
            Garble(front, random);
        std::memcpy(text.data(), front.data(), front.size());
    }
    std::ofstream(file, std::ios::binary) << text;
}
} // namespace

TEST(DamagedPlayer, CanPlayOn)
{
    AviPlayer::SetReady(true);
    const SavedCareer career(MIDDLE_CAREER);
    const WorkFolder folder;
    const fs::path saves = career.Extras().saves.parent_path(), damaged = folder.Path() / "damaged";
    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(saves))
        if (entry.is_regular_file())
            files.push_back(fs::relative(entry.path(), saves));
    std::ranges::sort(files);
    ASSERT_GT(files.size(), 4u);
    const int first = Asked("FIRST", 0), count = Asked("DAMAGE", 12);
    for (int number = first; number < first + count; ++number)
    {
        std::mt19937 random(static_cast<unsigned>(number));
        fs::remove_all(damaged);
        fs::copy(saves, damaged, fs::copy_options::recursive);
        const fs::path& file = files[static_cast<size_t>(number) % files.size()];
        Damage(damaged / file, random);
        const pid_t child = fork();
        if (child == 0)
        {
            const int output = open((damaged / "said").c_str(), O_CREAT | O_WRONLY | O_TRUNC, 0600);
            dup2(output, STDOUT_FILENO);
            dup2(output, STDERR_FILENO);
            setenv("TMPDIR", damaged.c_str(), 1);
            PlayAnEvening({.pads = 2, .saves = damaged / "Savegame", .replays = damaged / "Replays"},
                          random());
        }
        int status = 0;
        waitpid(child, &status, 0);
        std::ifstream said(damaged / "said");
        EXPECT_EQ(status, 0) << "damage " << number << ", " << file << ":\n"
                             << std::string(std::istreambuf_iterator(said), {});
    }
    AviPlayer::SetReady(false);
}
