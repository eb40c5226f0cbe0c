#include "builder/data_set.h"
#include "core/fatal_error.h"
#include "core/kfs_archive.h"
#include "core/mersenne_twister.h"
#include "platform/mixer.h"
#include "render/dds_file.h"
#include "render/image.h"
#include "render/texture.h"
#include "support/asked.h"
#include "support/counting_device.h"
#include "support/damage.h"
#include "support/fatal.h"
#include "support/game_world.h"
#include "support/key_driver.h"
#include "support/mounted_archive.h"
#include "writers/kfs_writer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <iterator>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

// Events with one damaged file of the data set: either the program names it, or the race runs. `DAMAGE=1000
// test_content --gtest_filter='DamagedRace*'` tries that many; FIRST=300 starts with that one, and KIND=.ini
// damages only files of that kind.

namespace
{
// Draws nothing, but reads every texture of a race.
class ReadingDevice : public CountingDevice
{
public:
    TextureRef LoadTexture(TextureRef into, const std::string& name, uint32_t flags) override
    {
        const std::string twin = name.substr(0, name.rfind('.')) + ".dds";
        bool isGood = false;
        if (KCORE::File::Exists(twin))
            isGood = DdsFile::Read(KCORE::File::ReadAll(twin)).has_value();
        else if (Image image; image.LoadTGA(name))
            isGood = !image.ToARGB32().empty();
        if (into)
            into->loadTried = true;
        return isGood ? CountingDevice::LoadTexture(std::move(into), name, flags) : nullptr;
    }
};

// How the program with the damaged file ended.
struct End
{
    enum Kind
    {
        RACED,
        REFUSED, // with a message
        FAILED,  // crashed, hung, or ran out of memory
    };
    Kind kind = FAILED;
    std::string said;
};

class DamagedRace : public testing::Test
{
protected:
    std::string ChooseFile();
    Bytes Read(const std::string& file) const;
    Bytes Damage(const std::string& file);
    Bytes DamageDatabase();
    End Try(const std::string& file, const Bytes& damaged);
    void Race(const std::string& file);
    PreRace EventWith(const std::string& file, const GameFlow& flow);

    const std::string archive_ = DataSetPath();
    const KfsArchive files_{archive_};
    WorkFolder folder_;
    std::mt19937 random_;
};

bool Contains(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}

// Picks each kind of file that a race reads equally often.
std::string DamagedRace::ChooseFile()
{
    constexpr const char* kKinds[] = {".4b",  ".act", ".bin", ".cfg", ".dat", ".db",  ".dds", ".font", ".gen",
                                      ".ini", ".ked", ".kgm", ".ksa", ".sha", ".tga", ".w32", ".wav"};
    constexpr const char* kOthers[] = {"data/video/", "data/menu/cars/", "data/launcher/",
                                       "data/tracks/stunt", "/stunts/"};
    const char* wanted = std::getenv("KIND");
    const char* kind = wanted ? wanted : kKinds[random_() % std::size(kKinds)];
    while (true)
    {
        const std::string file(files_.Directory().NameOf(random_() % files_.Directory().CountFiles()));
        if (file.ends_with(kind) &&
            std::ranges::none_of(kOthers, [&](const char* part) { return Contains(file, part); }))
            return file;
    }
}

std::string TextOf(ByteView bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

Bytes DamagedRace::Read(const std::string& file) const
{
    KCORE::File::UseKFS(archive_.c_str());
    Bytes bytes = KCORE::File::ReadAll(file);
    KCORE::File::UseKFS(nullptr);
    return bytes;
}

// With wrong values, wherever the database's source accepts them.
Bytes DamagedRace::DamageDatabase()
{
    Bytes bytes;
    while (bytes.empty())
        FatalMessageOf(
            [&]
            {
                bytes = MakeGameDatabase(
                    [this](std::string& text)
                    {
                        if (random_() % 8 == 0)
                            GarbleText(text, random_);
                    });
            });
    return bytes;
}

Bytes DamagedRace::Damage(const std::string& file)
{
    if (file.ends_with(".db") && random_() % 4 != 0)
        return DamageDatabase();
    Bytes bytes = Read(file);
    if (bytes.empty())
        return bytes;
    if (random_() % 4 == 0)
        bytes.resize(random_() % bytes.size());
    else if (file.ends_with(".ked") || file.ends_with(".ini") || file.ends_with(".sha") ||
             file.ends_with(".cfg"))
    {
        std::string text = TextOf(bytes);
        GarbleText(text, random_);
        bytes = ToBytes(text);
    }
    else
    {
        // Its numbers are at the front.
        const size_t head = random_() % 2 ? std::min<size_t>(bytes.size(), 256) : bytes.size();
        Bytes front(bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(head));
        Garble(front, random_);
        std::ranges::copy(front, bytes.begin());
    }
    return bytes;
}

// On the file's track, or with its car.
PreRace DamagedRace::EventWith(const std::string& file, const GameFlow& flow)
{
    const ScriptState& scripts = *GetScriptHost()->GetState();
    PreRace event{.mode = GM_SINGLE_RACE, .level = 1, .laps = 1};
    for (int level = 1; level <= 9; ++level)
    {
        PreRace there{.level = level};
        LevelSettings place;
        place.Read(scripts, there);
        if (Contains(file, NormalizePath(place.stagePath, PathForm::Archive)))
            event.level = level;
    }
    for (int car = 0; car < flow.profile.garage.GetNumCars(); ++car)
        if (Contains(file, "/car_" + std::to_string(car + 1) + "/"))
            event.car = car;
    return event;
}

// In a process of its own, up to ten seconds into the race.
void DamagedRace::Race(const std::string& file)
{
    alarm(900); // ends a hang, whether it waits or loops
    const rlimit seconds = {300, 300};
    setrlimit(RLIMIT_CPU, &seconds);
    const int before = CountFailures();
#ifndef __SANITIZE_ADDRESS__
    const rlimit memory = {rlim_t{4} << 30, rlim_t{4} << 30};
    setrlimit(RLIMIT_AS, &memory);
#endif
    setenv("TMPDIR", folder_.Path().c_str(), 1);
    FatalErrorHandler handler(
        [](const std::string& message)
        {
            std::fputs(message.c_str(), stderr);
            _exit(End::REFUSED);
        });
    {
        ReadingDevice device;
        SoundSystem::Init(platform::OUTPUT_MANUAL, 0, platform::SPEAKERS_STEREO, 22050, false);
        GameWorld world(GameWorld::WHOLE, {.pads = 0, .archive = folder_.Path() / "damaged.kfs"});
        SoundSystem::InitSounds();
        world.flow->StartGame();
        world.Next() = EventWith(file, *world.flow);
        world.EnterRace();
        HoldKey(CONTROL_ACCELERATE, true);
        GetEventManager()->SendEvent({.id = EVENT_COUNTDOWN_SET, .arg = 100});
        for (int picture = 0; picture < 500 && GetRaceStatus().phase != PHASE_OVER; ++picture)
        {
            GameWorld::timeNs += 10'000'000;
            world.RunPass();
        }
        world.BackToMenus();
    }
    _exit(CountFailures() == before ? End::RACED : End::FAILED);
}

End DamagedRace::Try(const std::string& file, const Bytes& damaged)
{
    for (const auto& left : std::filesystem::directory_iterator(folder_.Path()))
        std::filesystem::remove_all(left);
    const KfsFile patch = StoredFile(file, damaged);
    const Bytes archive = WriteKfs({&patch, 1});
    std::ofstream("damaged.kfs", std::ios::binary)
        .write(reinterpret_cast<const char*>(archive.data()), static_cast<std::streamsize>(archive.size()));
    const pid_t child = fork();
    if (child == 0)
    {
        const int output = open("said", O_CREAT | O_WRONLY | O_TRUNC, 0600);
        dup2(output, STDOUT_FILENO);
        dup2(output, STDERR_FILENO);
        try
        {
            Race(file);
        }
        catch (const std::exception& error) // out of memory
        {
            std::fprintf(stderr, "%s\n", error.what());
            _exit(End::FAILED);
        }
    }
    int status = 0;
    waitpid(child, &status, 0);
    std::ifstream said("said");
    End end{.said = {std::istreambuf_iterator(said), {}}};
    if (WIFSIGNALED(status))
        end.said += std::string("\nended by ") + strsignal(WTERMSIG(status));
    else if (WEXITSTATUS(status) == End::RACED || WEXITSTATUS(status) == End::REFUSED)
        end.kind = static_cast<End::Kind>(WEXITSTATUS(status));
    return end;
}
} // namespace

TEST_F(DamagedRace, RunsOrSaysWhatIsWrong)
{
    const int first = Asked("FIRST", 0), count = Asked("DAMAGE", 8);
    for (int number = first; number < first + count; ++number)
    {
        random_.seed(static_cast<uint32_t>(number));
        const std::string file = ChooseFile();
        const End end = Try(file, Damage(file));
        EXPECT_NE(end.kind, End::FAILED) << "damage " << number << ", " << file << ":\n" << end.said;
        // Or something that the file should have defined: a table, a texture, a part of a car, a value
        // another script needs.
        const auto names = [&](const char* what) { return Contains(end.said, what); };
        const bool isNamed = Contains(NormalizePath(end.said, PathForm::Archive), file) ||
                             names("PropertyDb") || names("Data.") || names("Cannot find") ||
                             names("vertexcolors") || names("not found") || names("career.ked:") ||
                             names("menus/");
        EXPECT_TRUE(end.kind != End::REFUSED || isNamed)
            << "damage " << number << ", " << file << " is not in the message:\n"
            << end.said;
        if (std::getenv("DAMAGE"))
            std::printf("%5i %s %s %s\n", number, end.kind == End::RACED ? "raced  " : "refused",
                        file.c_str(), end.said.substr(0, 200).c_str());
    }
}

TEST_F(DamagedRace, EndsWithTheFileAndTheMistake)
{
    const struct
    {
        const char *file, *text, *instead, *message;
    } cases[] = {
        {"data/cars/car_1/body.ini",
         "CollisionTopMax =", "CollisionTopMax = { 0, 0, 0 } Other =", "body.ini: CollisionTop goes from"},
        {"data/cars/car_1/panels.ini", "Mass", "Mess", "panels.ini: panel "},
        {"data/cars/car_1/lights.ini", "Lights", "Lamps", "lights.ini"},
        {"data/tracks/arena/arena1/a/data/startpoints.ked", "x = {", "x = { 5,",
         "startpoints.ked: no car can stand"},
        {"data/tracks/arena/arena1/a/data/startpoints.ked", "Count = 8", "Count = 0",
         "startpoints.ked: expected at least one"},
    };
    for (const auto& c : cases)
    {
        std::string text = TextOf(Read(c.file));
        ASSERT_TRUE(Contains(text, c.text)) << c.file;
        text.replace(text.find(c.text), std::strlen(c.text), c.instead);
        const End end = Try(c.file, ToBytes(text));
        EXPECT_EQ(end.kind, End::REFUSED) << c.file;
        EXPECT_THAT(end.said, testing::HasSubstr(c.message));
    }
}
