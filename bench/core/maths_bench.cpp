#include "core/maths.h"
#include "support/row.h"

#include <glm/glm.hpp>

#include <memory>
#include <vector>

namespace
{
constexpr int kCount = 1000;

const BenchRegistration product({"matrix-product", []
                                 {
                                     auto ours = std::make_shared<std::vector<Matrix4>>(kCount);
                                     auto theirs =
                                         std::make_shared<std::vector<glm::mat4>>(kCount, glm::mat4(1.0f));
                                     for (int i = 0; i < kCount; ++i)
                                     {
                                         MatrixRotationEuler((*ours)[i], 0.1f * i, 0.2f * i, 0.3f * i);
                                         for (int r = 0; r < 4; ++r)
                                             for (int c = 0; c < 4; ++c)
                                                 (*theirs)[i][r][c] = (*ours)[i][r][c];
                                     }
                                     return BenchRow::Sides{[ours]
                                                            {
                                                                Matrix4 out;
                                                                for (const Matrix4& m : *ours)
                                                                    MatrixPostMultiply(out, m);
                                                                Keep(out);
                                                            },
                                                            [theirs]
                                                            {
                                                                glm::mat4 out(1.0f);
                                                                for (const glm::mat4& m : *theirs)
                                                                    out = m * out;
                                                                Keep(out);
                                                            }};
                                 }});
} // namespace
