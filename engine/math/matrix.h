#pragma once

#include <glm/mat4x4.hpp>

namespace Engine::Math {

/// The same as `a * b`, to the last bit. That operator makes dozens of temporaries, each of which the address
/// sanitizer watches: places in the world were a third of what a match took in the tests.
inline glm::mat4 Product(const glm::mat4& a, const glm::mat4& b) {
    glm::mat4 product;
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++)
            product[column][row] = a[0][row] * b[column][0] + a[1][row] * b[column][1] +
                                   a[2][row] * b[column][2] + a[3][row] * b[column][3];
    return product;
}

} // namespace Engine::Math
