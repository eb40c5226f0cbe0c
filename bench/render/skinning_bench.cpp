/*
 * Compares `SkeletalAnimation::Sample`, which is given a seat matrix and fills in a driver's bone
 * matrices, with bare GLM products of seat and pose. `Steering` makes the animation, and `Field`
 * loads it and samples the poses for GLM beforehand, so the GLM side does no sampling while it is
 * timed. Both sides step through the same frames and ask `SteeringOf` for each driver's position,
 * 1,760 bone matrices in a run.
 */
#include "render/skeletal_animation.h"
#include "support/row.h"
#include "writers/animation_writer.h"

#include <glm/glm.hpp>
#include <glm/gtc/type_ptr.hpp>

#include <array>
#include <memory>

// The bone matrices of eight seated drivers, compared with the same products in GLM.

namespace
{
constexpr int kDrivers = 8, kBones = 11, kKeys = 121, kFrames = 20;

AnimationSource Steering()
{
    AnimationSource source{
        .end = kKeys, .frameCount = kKeys, .bones = std::vector<AnimationSource::Bone>(kBones)};
    for (int bone = 0; bone < kBones; ++bone)
    {
        // Every bone hangs from the one before it, and -1 leaves bone 0 without a parent.
        source.bones[bone].parent = bone - 1;
        for (int key = 0; key < kKeys; ++key)
        {
            Quaternion turn;
            // The angle grows with key and bone: key 50 turns bone 2 by 1 radian, while bone 0
            // does not turn at all.
            QuaternionFromAxisAngle({0, 0, 1}, turn, 0.01f * static_cast<float>(key * bone));
            source.bones[bone].keys.push_back({key, {0.1f, 0.2f, 0.3f}, turn});
        }
    }
    return source;
}

struct Field
{
    SkeletalAnimation animation{WriteAnimation(Steering()), "bench.ksa"};
    std::array<Matrix4, kDrivers> seats;
    std::array<std::array<Matrix4, kBones>, kDrivers> skins;
    // The same poses and positions for the yardstick.
    std::vector<std::array<glm::mat4, kBones>> glmPoses{kKeys};
    std::array<glm::mat4, kDrivers> glmSeats;
    std::array<std::array<glm::mat4, kBones>, kDrivers> glmSkins;

    Field()
    {
        for (int driver = 0; driver < kDrivers; ++driver)
        {
            MatrixRotationEuler(seats[driver], 0.1f, 0.5f * static_cast<float>(driver), 0.2f);
            seats[driver].SetTranslation({5.0f * static_cast<float>(driver), 1, 2});
            // Copies the 16 floats in the order they have in memory, without transposing them.
            glmSeats[driver] = glm::make_mat4(seats[driver][0]);
        }
        for (int key = 0; key < kKeys; ++key)
        {
            std::array<Matrix4, kBones> pose;
            // Sampled with a default matrix in place of a seat, since the GLM side multiplies by
            // the seat itself. Each pose lies half a step after its key: number 88 is taken at
            // 88.5 / 120.
            animation.Sample(SkeletalAnimation::FROM_START_TO_END, Matrix4(),
                             (static_cast<float>(key) + 0.5f) / (kKeys - 1), pose);
            for (int bone = 0; bone < kBones; ++bone)
                glmPoses[key][bone] = glm::make_mat4(pose[bone][0]);
        }
    }
};

// Spreads the drivers over the animation and moves them on by five steps a frame. The result stays
// below 1: driver 2 in frame 3 gives 89 / 121, about 0.736.
float SteeringOf(int driver, int frame)
{
    return static_cast<float>((driver * 37 + frame * 5) % kKeys) / kKeys;
}

const BenchRegistration
    skinning({"skinning", []
              {
                  auto field = std::make_shared<Field>();
                  return BenchRow::Sides{
                      [field]
                      {
                          for (int frame = 0; frame < kFrames; ++frame)
                          {
                              for (int driver = 0; driver < kDrivers; ++driver)
                                  field->animation.Sample(SkeletalAnimation::FROM_START_TO_END,
                                                          field->seats[driver], SteeringOf(driver, frame),
                                                          field->skins[driver]);
                              // The next frame overwrites these matrices, and nothing else here
                              // reads them.
                              Keep(field->skins);
                          }
                      },
                      [field]
                      {
                          for (int frame = 0; frame < kFrames; ++frame)
                          {
                              for (int driver = 0; driver < kDrivers; ++driver)
                              {
                                  // Rounds down to a prepared pose: 0.736 becomes number 88. The
                                  // highest position, 120 / 121, gives 119, so the index stays
                                  // inside the vector.
                                  const auto& pose = field->glmPoses[static_cast<int>(
                                      SteeringOf(driver, frame) * static_cast<float>(kKeys - 1))];
                                  for (int bone = 0; bone < kBones; ++bone)
                                      field->glmSkins[driver][bone] = field->glmSeats[driver] * pose[bone];
                              }
                              Keep(field->glmSkins);
                          }
                      }};
              }});
} // namespace
