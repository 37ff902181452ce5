/*
 * Builds the triangles of a solid from its form, size and detail. A profile and a plan are chosen
 * for the form and swept into a grid of vertices, with lids where ends are closed. Each vertex is
 * then sloped, folded and widened in place, and its normal is corrected along with it. Last,
 * triangles without area are dropped, which has to wait until the corners are where they will
 * stay.
 */
#include "engine/rendering/models/shape_kit.h"

#include <numbers>

#include "engine/json/pair.h"

// Every form is a profile, from the bottom up, that is swept along a plan, around the y axis.

namespace Engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float PaintHeight = 0.071f; ///< what is lower is painted on a floor, and shows no side

/// x is outwards, y up.
struct ProfilePoint {
    glm::vec2 Place, Normal;
};
using Profile = std::vector<ProfilePoint>;

/// In x and z. The profile is set up at Foot and runs along Outwards.
struct PlanPoint {
    glm::vec2 Foot, Outwards, Normal;
    bool IsPinched = false; ///< the profile shrinks to its middle, to close an open end
};
using Plan = std::vector<PlanPoint>;

// An angle of 0 is +z and a quarter turn is +x, so plans run from +z towards +x. Sweep relies on
// that direction for the side that its triangles face.
glm::vec2 Heading(float angle) {
    return {std::sin(angle), std::cos(angle)};
}

/// Angles count from outwards, upwards. Without steps only its middle is there.
void AddArc(Profile& profile, glm::vec2 center, glm::vec2 radii, float from, float to, int steps) {
    for (int i = 0; i <= steps; i++) {
        const float angle = glm::mix(from, to, steps == 0 ? 0.5f : float(i) / float(steps));
        const glm::vec2 way(std::cos(angle), std::sin(angle));
        // The normal of an ellipse is the way divided by its radii. With radii of 0 all points
        // fall on one place but keep their different normals, which is what makes an edge sharp.
        profile.push_back({center + way * radii, glm::normalize(way / glm::max(radii, 1e-5f))});
    }
}

/// The side of something with flat ends, and rounded edges there.
Profile RoundedSide(float reach, float height, float round, int steps, Ends ends) {
    // Points must go from the bottom up. An open end gets a single point that looks outwards, as
    // there is no lid to round off to.
    Profile profile;
    if (ends == Ends::Both)
        AddArc(profile, {reach - round, round - height / 2}, glm::vec2(round), -Pi / 2, 0, steps);
    else
        profile.push_back({{reach, -height / 2}, {1, 0}});
    if (ends != Ends::None)
        AddArc(profile, {reach - round, height / 2 - round}, glm::vec2(round), 0, Pi / 2, steps);
    else
        profile.push_back({{reach, height / 2}, {1, 0}});
    return profile;
}

Plan RoundPlan(const Solid& solid, int segments) {
    const float arc = solid.Shape == Form::Torus || solid.Shape == Form::Tube
                          ? glm::radians(glm::clamp(solid.Arc, 1.f, 360.f))
                          : 2 * Pi;
    // An arc gets its share of a circle's segments: 90 degrees of 32 are 8. Sides, if there are at
    // least 3, are spread over the arc instead.
    const int count =
        solid.Sides >= 3 ? solid.Sides : std::max(4, int(std::ceil(float(segments) * arc / (2 * Pi))));
    const float step = arc / float(count);
    const bool isWhole = arc > 2 * Pi - 1e-3f;
    Plan plan;
    // The last column of a full circle stands where the first does, since Sweep joins only
    // neighbours.
    for (int i = 0; i <= count; i++) {
        const float angle = float(i) * step - arc / 2;
        if (solid.Sides < 3) plan.push_back({{}, Heading(angle), Heading(angle)});
        // A prism has two columns at a corner, one with the normal of each flat side that meets
        // there. Four sides make 9 columns: one at the start, and two at each of the other four
        // steps.
        if (solid.Sides >= 3 && i > 0) plan.push_back({{}, Heading(angle), Heading(angle - step / 2)});
        if (solid.Sides >= 3 && (i < count || isWhole))
            plan.push_back({{}, Heading(angle), Heading(angle + step / 2)});
    }
    if (!isWhole) {
        // The closing columns stand a little beyond the arc, by an angle that grows with Round,
        // which gives the ends a bulge. Without Round they are flat.
        const float beyond = arc / 2 + solid.Round / solid.Size.x * 0.6f;
        plan.insert(plan.begin(), {{}, Heading(-beyond), Heading(-beyond - Pi / 2), true});
        plan.push_back({{}, Heading(beyond), Heading(beyond + Pi / 2), true});
    }
    return plan;
}

Plan BoxPlan(glm::vec2 half, int steps) {
    Plan plan;
    for (int corner = 0; corner < 4; corner++) {
        // The middle of each quarter turn tells the signs of its corner: 45° gives +x and +z, 135°
        // gives +x and -z. The caller has already taken the rounding off half, as the profile adds
        // it again.
        const glm::vec2 foot = half * glm::sign(Heading((float(corner) + 0.5f) * Pi / 2));
        for (int i = 0; i <= steps; i++) {
            const glm::vec2 way =
                Heading((float(corner) + (steps == 0 ? 0.5f : float(i) / float(steps))) * Pi / 2);
            plan.push_back({foot, way, way});
        }
    }
    plan.push_back(plan.front());
    return plan;
}

/// As thin as its rounded edges.
Plan ClothPlan(float half, int segments) {
    Plan plan;
    for (int side = 0; side < 2; side++) {
        const float across = side == 0 ? half : -half, heading = float(side) * Pi;
        // Stops one short of the edge, because the first of the three columns that go around it
        // stands there. The second side runs back the other way, so that the plan is one closed
        // loop.
        for (int i = 0; i < segments; i++) {
            const glm::vec2 foot(across * (2 * float(i) / float(segments) - 1), 0);
            plan.push_back({foot, Heading(heading), Heading(heading)});
        }
        for (int quarter = 0; quarter <= 2; quarter++) {
            const glm::vec2 way = Heading(heading + Pi / 2 * float(quarter));
            plan.push_back({{across, 0}, way, way});
        }
    }
    plan.push_back(plan.front());
    return plan;
}

Profile ClothSide(float height, float round, int rows) {
    const float half = height / 2 - round;
    Profile profile;
    AddArc(profile, {0, -half}, glm::vec2(round), -Pi / 2, 0, 1);
    // Only the rows between the hems; the arcs supply both ends. Four rows add points at -half /
    // 2, 0 and half / 2.
    for (int i = 1; i < rows; i++)
        profile.push_back({{round, half * (2 * float(i) / float(rows) - 1)}, {1, 0}});
    AddArc(profile, {0, half}, glm::vec2(round), 0, Pi / 2, 1);
    return profile;
}

/// Lids close the ends that are said.
MeshData Sweep(const Profile& profile, const Plan& plan, Ends lids, glm::vec2 pinch = {}) {
    MeshData mesh;
    for (const ProfilePoint& point : profile) {
        for (const PlanPoint& column : plan) {
            const glm::vec2 place = column.IsPinched ? pinch : point.Place;
            const glm::vec2 normal = column.IsPinched ? glm::vec2(1, 0) : point.Normal;
            const glm::vec2 flat = column.Foot + column.Outwards * place.x;
            mesh.Vertices.push_back({{flat.x, place.y, flat.y},
                                     {column.Normal.x * normal.x, normal.y, column.Normal.y * normal.x}});
        }
    }
    // `top` is the first vertex of the last row. A profile of one point makes it 0, so there are
    // no sides and the top lid uses the only row.
    const auto columns = std::uint32_t(plan.size()), top = std::uint32_t(profile.size() - 1) * columns;
    for (std::uint32_t row = 0; row < top; row += columns) {
        for (std::uint32_t i = row; i + 1 < row + columns; i++) {
            mesh.Indices.insert(mesh.Indices.end(),
                                {i, i + 1, i + 1 + columns, i, i + 1 + columns, i + columns});
        }
    }
    // Every second corner is cut off, until none is left. A fan would be all slivers, which are slow to fill.
    for (std::uint32_t step = 1; step + 1 < columns; step *= 2) {
        // Nine columns give 4 triangles at step 1, 2 at step 2 and 1 at step 4. Lids share the
        // vertices of the rim, so the profile has to end with normals that suit them. The bottom
        // one is wound the other way to look down.
        for (std::uint32_t i = 0; i + step + 1 < columns; i += 2 * step) {
            const std::uint32_t next = i + step, last = std::min(next + step, columns - 1);
            if (lids == Ends::Both) mesh.Indices.insert(mesh.Indices.end(), {i, last, next});
            if (lids != Ends::None)
                mesh.Indices.insert(mesh.Indices.end(), {top + i, top + next, top + last});
        }
    }
    return mesh;
}

/// A round form as wide in z as in x.
MeshData BuildRound(const Solid& solid, int segments, float round, int edgeSteps) {
    const float radius = solid.Size.x / 2, half = solid.Size.y / 2;
    const int quarter = std::max(2, (segments + 2) / 4), endSteps = edgeSteps == 0 ? 1 : quarter;
    const Plan plan = RoundPlan(solid, segments);
    Profile profile;
    switch (solid.Shape) {
    case Form::Sphere:
        AddArc(profile, {}, {radius, half}, -Pi / 2, Pi / 2, 2 * endSteps);
        return Sweep(profile, plan, Ends::None);
    case Form::Capsule: {
        // A capsule lower than it is wide gets flattened caps that meet in the middle, instead of
        // caps that overlap.
        const float cap = std::min(radius, half);
        AddArc(profile, {0, cap - half}, {radius, cap}, -Pi / 2, 0, endSteps);
        AddArc(profile, {0, half - cap}, {radius, cap}, 0, Pi / 2, endSteps);
        return Sweep(profile, plan, Ends::None);
    }
    case Form::Dome:
        // A second point at the rim, with a normal straight down, lights the lid as flat. The
        // arc's center is at the foot, so its upward radius is the whole height.
        profile.push_back({{radius, -half}, {0, -1}});
        AddArc(profile, {0, -half}, {radius, 2 * half}, 0, Pi / 2, quarter);
        return Sweep(profile, plan, solid.Ends == Ends::Both ? Ends::Both : Ends::None);
    case Form::Torus: {
        // Half the width of the band, which is as wide as it is high if Round is 0. The outer edge
        // stays at the radius, so a wider band grows inwards.
        const float band = (solid.Round > 0 ? solid.Round : solid.Size.y) / 2;
        AddArc(profile, {radius - band, 0}, {band, half}, -Pi, Pi, 4 + 2 * edgeSteps);
        return Sweep(profile, plan, Ends::None, {radius - band, 0});
    }
    case Form::Tube:
        return Sweep({{{radius, -half}, {1, 0}}, {{radius, half}, {1, 0}}}, plan, Ends::None, {radius, 0});
    default:
        if (solid.Ends == Ends::Top && round == 0 && half < PaintHeight / 2)
            return Sweep({{{radius, half}, {0, 1}}}, plan, Ends::Top);
        return Sweep(RoundedSide(radius, 2 * half, round, edgeSteps, solid.Ends), plan, solid.Ends);
    }
}

void SlopeTowardsX(MeshVertex& vertex, glm::vec3 size) {
    const float share = std::max(vertex.Position.x / size.x + 0.5f, 0.01f),
                above = vertex.Position.y + size.y / 2;
    // Heights shrink towards -x, down to a hundredth, as a share of 0 would break the division
    // below. Normal.y is divided first because Normal.x needs the new one. A wedge of size 2 by 1
    // has a share of 0.5 in its middle, where a normal of (0, 1) becomes (-1, 2), at right angles
    // to the slope.
    vertex.Position.y = above * share - size.y / 2;
    vertex.Normal.y /= share;
    vertex.Normal.x -= vertex.Normal.y * above / size.x;
}

/// The middle of the cloth is a fold towards +z, and hangs lowest.
void Fall(MeshVertex& vertex, const Solid& solid) {
    constexpr float deep = 0.1f, low = 0.12f; // shares of the width of a fold, and of the cloth
    const float width = solid.Size.x, across = vertex.Position.x / width;
    const float turn = 2 * Pi * float(solid.Sides), depth = deep * width / float(std::max(solid.Sides, 1));
    vertex.Position.z += depth * std::cos(turn * across);
    // At both edges across is 0.5 either way, so they are lifted by the full 0.12 of the width,
    // and the middle by nothing. The normal then turns by the slopes of both curves.
    vertex.Position.y += low * width * 4 * across * across;
    vertex.Normal.x +=
        depth * turn / width * std::sin(turn * across) * vertex.Normal.z - low * 8 * across * vertex.Normal.y;
}

/// `stretch` holds at the bottom, and grows by the taper towards the top.
void Widen(MeshVertex& vertex, const Solid& solid, glm::vec2 stretch) {
    const glm::vec2 taper = glm::max(solid.Taper.Scale, 0.01f);
    const glm::vec2 scale = stretch * glm::mix(glm::vec2(1), taper, vertex.Uv.y);
    const glm::vec2 flat(vertex.Position.x, vertex.Position.z);
    const glm::vec2 normal = glm::vec2(vertex.Normal.x, vertex.Normal.z) / scale;
    // How far the side moves outwards per metre of height. For a cylinder of size 1 with a taper
    // of 0.5 it is -0.25 at the foot, so the normal (1, 0) tips up to (1, 0.25).
    const float lean = glm::dot(normal, flat * stretch * (taper - 1.f)) / solid.Size.y;
    vertex.Position = {flat.x * scale.x, vertex.Position.y, flat.y * scale.y};
    vertex.Normal = glm::normalize(glm::vec3(normal.x, vertex.Normal.y - lean, normal.y));
}

/// At poles and where edges are sharp. There an outline opens, if any, as its corners go apart along their
/// normals.
void DropWhatHasNoArea(MeshData& mesh, bool hasOutline) {
    auto hasArea = [&](std::size_t first, float outwards) {
        std::array<glm::vec3, 3> corners;
        for (std::size_t i = 0; i < 3; i++) {
            const MeshVertex& vertex = mesh.Vertices[mesh.Indices[first + i]];
            corners[i] = vertex.Position + outwards * vertex.Normal;
        }
        const glm::vec3 area = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        // The cross product is twice the area, and this is its square, so about 1.6e-6 square
        // metres is the least that stays.
        return glm::dot(area, area) > 1e-11f;
    };
    std::vector<std::uint32_t> kept;
    for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
        if (hasArea(i, 0) || (hasOutline && hasArea(i, 0.02f)))
            kept.insert(kept.end(), &mesh.Indices[i], &mesh.Indices[i] + 3);
    }
    mesh.Indices = std::move(kept);
}

} // namespace

MeshData BuildSolid(const Solid& given, float detail, Edges edges) {
    Solid solid = given;
    // Sizes are divided by further on, so none may be 0 or negative.
    const glm::vec3 size = solid.Size = glm::max(glm::abs(solid.Size), 1e-3f);
    MeshData mesh;
    if (solid.Shape == Form::Quad) {
        const float x = size.x / 2, z = size.z / 2;
        mesh.AddQuad({}, {{{-x, 0, -z}, {-x, 0, z}, {x, 0, z}, {x, 0, -z}}});
        return mesh;
    }
    const bool isCloth = solid.Shape == Form::Cloth;
    const bool isBox = solid.Shape == Form::Box || solid.Shape == Form::Wedge || isCloth;
    // Round forms leave z out, as they are built as wide in z as in x and only then stretched by
    // Widen.
    const float round = glm::clamp(solid.Round, 0.f, std::min({size.x, size.y, isBox ? size.z : size.x}) / 2);
    // At detail 11, a radius of 0.5 gives 11 * 1 / 4 + 0.5 = 3.25, so 3 steps. A very small one
    // still gets 1, with which an edge has separate normals for its two sides.
    const int edgeSteps =
        edges == Edges::Blunt ? 0 : glm::clamp(int(detail * std::sqrt(2 * round) / 4 + 0.5f), 1, 8);
    const int segments = glm::clamp(int(detail * std::sqrt(std::max(size.x, size.z)) + 0.5f), 6, 96);
    const int rows = std::max(int(detail * size.y / 2), 1),
              foldSegments = edgeSteps == 0 ? 2 : std::max(int(detail / 4), 2);
    mesh = isCloth
               ? Sweep(ClothSide(size.y, size.z / 2, rows),
                       ClothPlan((size.x - size.z) / 2, foldSegments * std::max(solid.Sides, 1)), Ends::None)
           : isBox ? Sweep(RoundedSide(round, size.y, round, edgeSteps, solid.Ends),
                           BoxPlan(glm::vec2(size.x, size.z) / 2.f - round, edgeSteps), solid.Ends)
                   : BuildRound(solid, segments, round, edgeSteps);
    for (MeshVertex& vertex : mesh.Vertices) {
        if (solid.Shape == Form::Wedge) SlopeTowardsX(vertex, size);
        // Taken after the slope but before the folds, as Widen reads Uv.y as the height and the
        // folds would shift it.
        vertex.Uv = {vertex.Position.x / size.x + 0.5f, vertex.Position.y / size.y + 0.5f};
        if (isCloth) Fall(vertex, solid);
        Widen(vertex, solid, {1, isBox ? 1 : size.z / size.x});
    }
    DropWhatHasNoArea(mesh, edges != Edges::Sharp);
    return mesh;
}

JsonText WrittenAs<Taper>::Save(const Taper& taper) {
    return {Json::Write(taper.Scale)};
}

void WrittenAs<Taper>::Load(const JsonText& form, Taper& taper) {
    taper.Scale = Json::ReadPair(form.Text);
}

} // namespace Engine
