/*
 * Checks a triangle sieve against a slow, plain test of each triangle. One mesh of many solids,
 * spread over three bones, is sifted under several views and placements, and the surviving indices
 * are compared with the full list. Losing a triangle that would be drawn is an error, while
 * keeping some needless ones is allowed up to a limit. The comparison walks both lists in step, so
 * it relies on the sieve keeping triangles and their corners in order.
 */
#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/rendering/models/shape_kit.h"
#include "engine/rendering/view.h"

using namespace Engine;

namespace {

/// Whether the driver would fill pixels for it: its front shows, and it isn't beside the picture.
bool IsDrawn(const std::array<glm::vec4, 3>& corners) {
    // All three corners must be beyond the same edge; corners beyond different edges may still
    // span the picture. Comparing with w avoids a division that would go wrong at or behind the
    // eye.
    for (int axis = 0; axis < 2; axis++)
        for (const float side : {-1.f, 1.f})
            if (std::ranges::all_of(corners, [&](auto& c) { return side * c[axis] > c.w; })) return false;
    const auto flat = [&](int i) { return glm::vec3(corners[i].x, corners[i].y, corners[i].w); };
    // The sign of this determinant gives the winding without dividing by w. Corners (0,0), (0,1),
    // (1,0) with w = 1 give -1, a front; a triangle without area gives 0 and isn't drawn.
    return glm::dot(flat(0), glm::cross(flat(1), flat(2))) < 0;
}

} // namespace

TEST(TriangleSieveTest, LeavesOutNothingThatIsDrawnAndMostOfTheRest) {
    constexpr int solids = 30, movesAside = 20;
    MeshData data;
    for (int i = 0; i < solids; i++) {
        const Solid solid{.Shape = i % 2 ? Form::Sphere : Form::Box, .Size = {1, 2, 1.5f}, .Round = 0.1f};
        const glm::mat4 place =
            glm::translate(glm::mat4(1), {1.6f * float(i) - movesAside, 0.3f * float(i), 0});
        // One bone per solid, so no triangle is stretched between bones.
        for (MeshVertex& vertex : data.Add(BuildSolid(solid, 11), place))
            vertex.Index = std::uint8_t(i % 3);
    }
    const TriangleSieve sieve(data);
    const glm::mat4 turned = glm::rotate(glm::mat4(1), 0.7f, {1, 2, 0.5f});
    const View near{.Position = {1, 4, -9}, .Pixels = {1280, 720}};
    View sun = near;
    sun.OrthographicSize = 5;
    struct Case {
        const char* Name;
        View From;
        glm::mat4 Place;
        float Sinks;
    };
    // Mirroring reverses the winding, and flattening tilts normals differently from positions, so
    // both would expose a sieve that only handles rotations.
    for (const Case& each : {Case{"plain", near, glm::mat4(1), 0}, Case{"turned", near, turned, 0},
                             Case{"mirrored", near, glm::scale(turned, {-1, 1, 1}), 0},
                             Case{"flat", near, glm::scale(glm::mat4(1), {1, 0.2f, 1}), 0},
                             Case{"from the sun", sun, turned, 0}, Case{"sinking", near, turned, 8}}) {
        SCOPED_TRACE(each.Name);
        const glm::mat4 toClip = each.From.WorldToClip();
        std::vector<glm::mat4> bones;
        std::vector<Onlooker> sights;
        for (int bone = 0; bone < 3; bone++) {
            bones.push_back(glm::translate(each.Place, {0, bone, 2 * bone}));
            sights.emplace_back(toClip, bones.back(), each.Sinks);
        }
        std::vector<std::uint32_t> seen;
        sieve.Sift(0, int(data.Indices.size()), sights, -1, seen);

        int drawn = 0, missed = 0;
        for (std::size_t i = 0, next = 0; i < data.Indices.size(); i += 3) {
            const bool isKept =
                next < seen.size() && std::equal(&seen[next], &seen[next] + 3, &data.Indices[i]);
            // Advances only on a match, so one triangle out of order would make the later ones
            // count as left out.
            next += isKept ? 3 : 0;
            bool isDrawn = false;
            // A sink of 8 tries depths 0, 2, 4, 6 and 8, and being drawn at any one is enough; a
            // sink of 0 runs once.
            for (float sunk = 0; sunk <= each.Sinks; sunk += 2) {
                std::array<glm::vec4, 3> corners;
                for (std::size_t n = 0; n < 3; n++) {
                    const MeshVertex& vertex = data.Vertices[data.Indices[i + n]];
                    corners[n] = bones[vertex.Index] * glm::vec4(vertex.Position, 1);
                    corners[n] = toClip * (corners[n] - glm::vec4(0, sunk, 0, 0));
                }
                isDrawn |= IsDrawn(corners);
            }
            drawn += isDrawn;
            missed += isDrawn && !isKept;
        }
        EXPECT_EQ(missed, 0);
        // Guards against a case passing merely because hardly anything is in view.
        EXPECT_GT(drawn, 500);
        EXPECT_LT(seen.size() / 3, 1.5 * drawn);
    }
}
