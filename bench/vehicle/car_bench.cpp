/*
 * Times the loading of eight cars with their textures, and one impact on a car body. The first row
 * runs its own loading closure once through LoadedFiles, so the yardstick reads exactly the files
 * that were opened. The second compares a deformation with a plain copy of the same vertices. Both
 * mount the archive and acquire the texture manager before they build a BenchCar, whose
 * constructor does all of the loading.
 */
#include "core/file.h"
#include "render/bare_opengl.h"
#include "render/texture_manager.h"
#include "support/counting_device.h"
#include "support/loaded_files.h"
#include "support/mounted_archive.h"
#include "support/row.h"
#include "vehicle/car_lights.h"
#include "vehicle/car_model.h"
#include "writers/crash_writer.h"

#include <deque>
#include <memory>

namespace
{
constexpr float kMass = 1200.0f;

struct BenchCar
{
    // The order matters: the chassis gets its mass before the model is loaded with it, and the
    // lights need the crash groups that model.Load fills. The number chooses the folder, the tyre
    // mesh and the tyre skin together.
    BenchCar(int number, int skin)
    {
        chassis.SetMass(kMass);
        const std::string folder = Folder(number);
        model.Load({.look = {.folder = folder, .skin = skin, .isComputerDriver = true, .tyreSkin = number},
                    .tyreMesh = number,
                    .chassisMass = kMass},
                   chassis, parts, crashGroups);
        lights.Load(folder, model, crashGroups.Body());
    }
    static std::string Folder(int number) { return "data/cars/car_" + std::to_string(number) + "/"; }

    RigidBody chassis;
    CarModel model;
    CrashGroups crashGroups;
    CarParts parts;
    CarLights lights;
};

// The cars of a race: eight of two kinds, each with its own skin.
constexpr int kCars = 8;
// Alternates between 1 and 2, so there are four cars of each kind.
int NumberOf(int car)
{
    return 1 + car % 2;
}
// Cars 0 to 6 get skins 1 to 7 and car 7 gets skin 1 again. Car 0 is of kind 1 and car 7 of kind
// 2, so no pair of kind and skin occurs twice.
int SkinOf(int car)
{
    return 1 + car % 7;
}

const BenchRegistration loadCars({"load-cars", []
                                  {
                                      std::shared_ptr<KDX9Device> device = OpenBenchDevice();
                                      KCORE::File::UseKFS(nullptr);
                                      KCORE::File::UseKFS(DataSetPath().c_str());
                                      AcquireTextureManager();
                                      const auto load = [device]
                                      {
                                          // A deque doesn't move its elements when it grows, so
                                          // references to the parts of a car stay valid.
                                          std::deque<BenchCar> cars;
                                          for (int i = 0; i < kCars; ++i)
                                              cars.emplace_back(NumberOf(i), SkinOf(i));
                                          TextureManager& textures = *GetTextureManager();
                                          // The count is taken once, before the loop; each turn
                                          // then loads one pending texture.
                                          for (int i = textures.GetCount(TEXTURES_CARS); i > 0; --i)
                                              textures.LoadNextPending(TEXTURES_CARS);
                                          // Without this, textures from one round would still be
                                          // there in the next.
                                          textures.ReleaseGroup(TEXTURES_CARS);
                                      };
                                      // Calls `load` once right here, before the first round.
                                      const auto files = std::make_shared<LoadedFiles>(load);
                                      return BenchRow::Sides{load, [files] { files->Read(); }};
                                  }});

// One impact on a body of 5,000 vertices.
const BenchRegistration
    dent({"dent", []
          {
              KCORE::File::UseKFS(nullptr);
              KCORE::File::UseKFS(DataSetPath().c_str());
              AcquireTextureManager();
              auto device = std::make_shared<CountingDevice>();
              auto car = std::make_shared<BenchCar>(2, 1);
              // A reference into `car`. The first closure owns the car and the second has only the
              // reference, so the two have to stay together in one Sides.
              CrashMesh& metal = *car->crashGroups.Body()->meshes[0];
              // With a stride of 32 bytes, 5,000 vertices would make 160,000 bytes.
              const size_t bytes = metal.vertices.size() * metal.surface.stride;
              auto copy = std::make_shared<Bytes>(bytes);
              return BenchRow::Sides{
                  [device, car, &metal] {
                      // The impulse is 10 * 1200 = 12,000. The mesh isn't restored between rounds,
                      // so each impact meets the result of the earlier ones.
                      metal.Deform(
                          {{.position = {0.3f, 0.4f, 1.9f}, .normal = {0, 0, -1}, .impulse = 10 * kMass}});
                  },
                  [&metal, copy]
                  {
                      std::memcpy(copy->data(), metal.surface.vertexData, copy->size());
                      Keep(copy->front());
                  }};
          }});
} // namespace
