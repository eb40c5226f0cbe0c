#include "support/ground.h"

CollisionMeshSource GroundOfSquares(int side, float squareSize,
                                    const std::function<float(float, float)>& height)
{
    CollisionMeshSource ground;
    for (int row = 0; row <= side; ++row)
        for (int column = 0; column <= side; ++column)
        {
            const float x = (column - 0.5f * side) * squareSize, z = (row - 0.5f * side) * squareSize;
            ground.vertices.push_back(
                {{x, height ? height(x, z) : 0.0f, z}, {1.0f * column / side, 1.0f * row / side}});
        }
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
        {
            const uint32_t a = row * (side + 1) + column, b = a + 1, c = a + side + 1, d = c + 1;
            ground.triangles.push_back({{a, c, b}});
            ground.triangles.push_back({{b, c, d}});
        }
    return ground;
}
