/*
 * Picks the triangles of a mesh that a view may see, so that fewer are drawn. The constructor
 * keeps a plane for each triangle and groups neighbours of one bone into patches with a sphere
 * around them. An Onlooker holds the view in the space of a bone's vertices, and Sift tests
 * patches against its edges, then triangles against its eyes. What it can't judge, since it bends
 * or moves in wind, is kept.
 */
#include "engine/rendering/models/triangle_sieve.h"

#include "engine/rendering/models/mesh.h"

namespace Engine {

namespace {

/// The place from which a view looks, or the direction, with w = 0.
glm::vec4 EyeOf(const glm::mat4& toClip) {
    const glm::mat4 rows = glm::transpose(toClip);
    auto minor = [&](int i, int j, int k) {
        auto row = [&](int r) { return glm::vec3(rows[r][i], rows[r][j], rows[r][k]); };
        return glm::dot(row(0), glm::cross(row(1), row(3)));
    };
    // The one point that the rows for x, y and w all turn into 0, found as a cross product in four
    // dimensions. For a view without perspective its w comes out as 0.
    const glm::vec4 eye(-minor(1, 2, 3), minor(0, 2, 3), -minor(0, 1, 3), minor(0, 1, 2));
    return eye / std::max(glm::length(glm::vec3(eye)), std::numeric_limits<float>::min());
}

/// Wind moves what isn't opaque, see AlphaInWind.
bool IsInWind(const MeshVertex& vertex) {
    const std::uint32_t alpha = vertex.Color >> 24;
    return alpha > 0 && alpha < 255;
}

} // namespace

Onlooker::Onlooker(const glm::mat4& worldToClip, const glm::mat4& toWorld, float sinks) {
    const glm::vec4 down(0, -sinks, 0, 0);
    glm::mat4 sunk = toWorld;
    sunk[3] += down;
    Eyes = {EyeOf(worldToClip * toWorld), EyeOf(worldToClip * sunk)};
    const glm::mat4 rows = glm::transpose(worldToClip);
    for (int i = 0; i < 4; i++) {
        // A place is in view while x and y lie between -w and w, which gives two edges for each.
        // Near and far aren't tested.
        const glm::vec4 edge = rows[3] + (i % 2 ? -1.f : 1.f) * rows[i / 2];
        Edges[i] = edge * toWorld;
        // Only ever loosens an edge, by as much as sinking can bring something into view across
        // it.
        Edges[i].w += std::max(glm::dot(edge, down), 0.f);
        // With a length of 1, the product with a place is a distance, which Sift compares with a
        // radius.
        Edges[i] /= std::max(glm::length(glm::vec3(Edges[i])), std::numeric_limits<float>::min());
    }
}

TriangleSieve::TriangleSieve(const MeshData& data) : _indices(data.Indices) {
    const int count = int(_indices.size()) / 3;
    for (std::vector<float>& numbers : _planes)
        numbers.reserve(count);
    Bounds bounds;
    // Must run before each new patch and once at the end, or a patch would lack its sphere.
    auto finish = [&] {
        if (_patches.empty()) return;
        _patches.back().Middle = bounds.Center();
        _patches.back().Radius = glm::length(bounds.Size()) / 2;
        bounds = {};
    };
    for (int i = 0; i < count; i++) {
        auto corner = [&](int n) -> const MeshVertex& { return data.Vertices[_indices[3 * i + n]]; };
        const MeshVertex &a = corner(0), &b = corner(1), &c = corner(2);
        const bool bends =
            a.Index != b.Index || a.Index != c.Index || IsInWind(a) || IsInWind(b) || IsInWind(c);
        const int bone = bends ? Bends : a.Index;
        if (_patches.empty() || _patches.back().Bone != bone || i - _patches.back().First == Most) {
            finish();
            _patches.push_back({i, i, bone});
        }
        _patches.back().End++;
        for (const MeshVertex* vertex : {&a, &b, &c})
            bounds.Add(vertex->Position);
        const glm::vec3 across = glm::cross(b.Position - a.Position, c.Position - a.Position);
        // A triangle without area gets a plane of zeros, which passes the test in Sift.
        const glm::vec3 normal = across / std::max(glm::length(across), std::numeric_limits<float>::min());
        const glm::vec4 plane(normal, -glm::dot(normal, a.Position));
        for (int n = 0; n < 4; n++)
            _planes[n].push_back(plane[n]);
    }
    finish();
}

void TriangleSieve::Sift(int firstIndex, int indexCount, std::span<const Onlooker> bones, int bent,
                         std::vector<std::uint32_t>& seen) const {
    constexpr float edgeOn = -0.002f; // the driver rounds corners, and may see a little more
    const int first = firstIndex / 3, end = first + indexCount / 3;
    const std::size_t before = seen.size();
    // Makes room for the case that all are seen, after what the caller already had there. The rest
    // is cut off at the end.
    seen.resize(before + std::size_t(indexCount));
    std::uint32_t* next = seen.data() + before;
    // The first patch that ends after `first`. With ends at 10 and 20, a `first` of 10 finds the
    // second.
    auto patch = std::ranges::upper_bound(_patches, first, {}, &Patch::End);
    for (; patch != _patches.end() && patch->First < end; ++patch) {
        const int from = std::max(first, patch->First), count = std::min(end, patch->End) - from;
        const std::uint32_t* indices = _indices.data() + 3 * from;
        if (patch->Bone == Bends || patch->Bone == bent) {
            next = std::copy_n(indices, 3 * count, next);
            continue;
        }
        const Onlooker& sight = bones[patch->Bone];
        if (std::ranges::any_of(sight.Edges, [&](const glm::vec4& edge) {
                return glm::dot(edge, glm::vec4(patch->Middle, 1)) < -patch->Radius;
            }))
            continue;
        const float *x = &_planes[0][from], *y = &_planes[1][from], *z = &_planes[2][from],
                    *w = &_planes[3][from];
        const glm::vec4 eye = sight.Eyes[0], above = sight.Eyes[1];
        std::array<float, Most> faces;
        // Seen from either eye is enough, as the model may stand at its height or sunk.
        for (int i = 0; i < count; i++)
            faces[i] = std::max(x[i] * eye.x + y[i] * eye.y + z[i] * eye.z + w[i] * eye.w,
                                x[i] * above.x + y[i] * above.y + z[i] * above.z + w[i] * above.w);
        for (int i = 0; i < count; i++) {
            // Corners are written in any case, and the next triangle overwrites them if `next`
            // stays.
            for (int corner = 0; corner < 3; corner++)
                next[corner] = indices[3 * i + corner];
            next += faces[i] > edgeOn ? 3 : 0; // without a jump, which nobody could foresee
        }
    }
    seen.resize(std::size_t(next - seen.data()));
}

} // namespace Engine
