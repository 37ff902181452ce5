#include "engine/rendering/models/model.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(Model);

namespace {

constexpr std::array CloseUpPixelsPerMetre = {92.f, 160.f, 210.f}; // from where on there are finer meshes
constexpr std::array CloseUpFineness = {1.f, 1.25f, 2.f, 3.f};     // the first is for what is smaller
constexpr float EnoughDetail = 14;                 // what has more is as fine as that close up
constexpr float PlainPixelsPerMetre = 40;          // below, figures have a plainer one
constexpr float LargeMesh = 28, SmallestPiece = 7; // metres
constexpr float SmallestInShadow = 0.12f, ThinnestOfFigure = 0.15f;
constexpr float ThinnestFromAfar = 0.13f; // of what has the colour of the part that it is on
constexpr float LargestFigure = 4;        // metres: a room keeps the whole of the small things in it
constexpr int DeepestNesting = 8;
constexpr int StepsPerJoint = 4; // what bends has so many bones for each that an object plays
constexpr float SmallestRound = 0.9f, SmallestKnob = 0.25f; // metres; for the rest, their model says it
constexpr float RoundDetail = 18, FewestRoundSegments = 14, MostRoundSegments = 32;
constexpr float FarAway = 42;      // metres from the middle of a model; no camera comes near what is beyond
constexpr float FromAfar = 0.5f;   // a fineness of figures
constexpr double SecondsKept = 60; // since a picture showed a mesh
constexpr float WorthLevel = 0.8f; // of the triangles: with more, there is no coarser level

std::uint8_t ToByte(float share) {
    return static_cast<std::uint8_t>(glm::clamp(share, 0.f, 1.f) * 255 + 0.5f);
}

glm::mat4 MatrixOf(const ModelShape& shape, int copy, bool isMirrored) {
    const glm::vec3 across(isMirrored ? -1 : 1, 1, 1);
    auto turn = [&](glm::vec3 degrees) {
        return glm::mat4_cast(Math::FromEuler(isMirrored ? -degrees * across : degrees));
    };
    const glm::mat4 placed =
        glm::translate(turn(shape.Turn * float(copy)), (shape.Position + shape.Step * float(copy)) * across);
    return glm::scale(placed * turn(shape.Rotation), glm::vec3(shape.Scale));
}

/// See BuildSolid. Whatever its model asks for, a round thing that may come near the camera shows no corners.
float FineEnough(const ModelShape& shape, float gloss, float detail, const glm::mat4& matrix) {
    const float scale = glm::length(matrix[0]), width = std::max(shape.Size.x, shape.Size.z);
    const bool isRound = shape.Shape != Form::Box && shape.Shape != Form::Wedge && shape.Sides < 3,
               isKnob = shape.Shape == Form::Sphere && gloss >= 1;
    if (!isRound || width * scale < (isKnob ? SmallestKnob : SmallestRound) ||
        glm::length(glm::vec3(matrix[3])) > FarAway)
        return detail;
    const float segments =
        glm::clamp(RoundDetail * std::sqrt(scale * width), FewestRoundSegments, MostRoundSegments);
    return std::max(detail, segments / std::sqrt(width));
}

/// Neither the greatest nor the least: how thick a rod is, or how wide a stripe.
float Middle(const glm::vec3& size) {
    return std::max(std::min(size.x, size.y), std::min(std::max(size.x, size.y), size.z));
}

/// As it is seen from afar. What has no ends shows its sides alone, as a ring on a floor does.
float WidthOfPaint(const Solid& solid) {
    if (solid.Shape == Form::Torus) return solid.Round;
    const glm::vec2 taper = solid.Taper.Scale, widest = glm::max(taper, 1.f);
    const float width = Middle(solid.Size * glm::vec3(widest.x, 1, widest.y));
    if (solid.Ends != Ends::None) return width;
    return std::min(width, std::hypot(solid.Size.y, solid.Size.x * (1 - taper.x) / 2));
}

/// With the outline of the solid, to a few centimetres. It stays within it, or it would shade it. Only rods
/// are thicker, or their shadows would break into dashes, and the light between them into dots; and so are
/// the parts of a figure, whose shadow has no holes.
MeshData BuildForShadow(Solid solid, float detail, const glm::mat4& matrix, bool isOfFigure) {
    constexpr float finest = 9, widestEdge = 0.15f, thinnestRod = 0.14f;
    const glm::vec2 taper = glm::max(solid.Taper.Scale, 1.f);
    const glm::vec3 size = solid.Size * glm::vec3(taper.x, 1, taper.y);
    const float least = thinnestRod / glm::length(matrix[0]);
    if (solid.Shape <= Form::Capsule && Middle(size) < least) {
        solid.Size = glm::max(size, least);
        solid.Taper = {};
    }
    if (solid.Shape != Form::Torus && solid.Round < widestEdge) {
        const float round = std::exchange(solid.Round, 0);
        solid.Size -= 0.6f * round;
        // It ends below its upper edges, or those of a neighbour as high would have teeth of shadow.
        for (int axis = 0; axis < 3; axis++)
            if (std::abs(matrix[axis].y) > 0.8f * glm::length(matrix[axis]))
                solid.Size[axis] = std::max(solid.Size[axis] - 1.5f * round, 0.7f * solid.Size[axis]);
    }
    if (isOfFigure) solid.Size += 0.1f / glm::length(matrix[0]);
    return BuildSolid(solid, std::min(detail, finest) * std::sqrt(glm::length(matrix[0])));
}

/// Looks the same from where on a metre has that many pixels.
MeshData BuildForAfar(Solid solid, float detail, float scale, float pixelsPerMetre) {
    constexpr float deepestDent = 1, thinnestEdge = 2; // pixels
    constexpr int fewestRoundSides = 8;                // what has fewer is meant to have corners
    constexpr float coarsest = 6, step = 1.3f, flat = 0.1f;
    const float pixels = scale * pixelsPerMetre;
    if (solid.Shape == Form::Box && solid.Round * pixels < thinnestEdge) solid.Round = 0;
    // Paint lies a few millimetres above what would else cross it, and may follow the floor.
    if (solid.Shape == Form::Tube || scale * solid.Size.y < flat) return BuildSolid(solid, detail);
    // Few different numbers, so that a band and what it is around have the same corners, and don't cross
    // either.
    const float root = std::sqrt(std::max(solid.Size.x, solid.Size.z)),
                wanted = glm::radians(90.f) * std::sqrt(pixels / deepestDent) * root,
                steps = std::round(std::log(std::max(wanted / coarsest, 1.f)) / std::log(step)),
                segments = std::round(coarsest * std::pow(step, steps));
    if (solid.Sides >= fewestRoundSides) solid.Sides = std::min(solid.Sides, int(segments));
    return BuildSolid(solid, std::min(detail, segments / root));
}

/// A polished face that is flat would be white as a whole where it mirrors the sun. Lit as if it bulged, it
/// has a spot of light.
void BulgeFaces(MeshData& mesh, const Solid& solid) {
    constexpr float bulge = 0.4f;
    if (solid.Shape != Form::Box && solid.Shape != Form::Wedge && solid.Shape != Form::Cylinder) return;
    for (MeshVertex& vertex : mesh.Vertices)
        vertex.Normal = glm::normalize(vertex.Normal + 2 * bulge * vertex.Position / solid.Size);
}

/// What is covered by other parts of a figure is darker and deeper, in its own hue. Yellow gets orange, or it
/// would be brown.
Color Shaded(const Color& color, float open) {
    const float yellow = std::clamp(3 * (std::min(color.R, color.G) - color.B) - 0.8f, 0.f, 1.f);
    const Color covered(0.36f + 0.38f * color.R + 0.18f * yellow, 0.3f + 0.38f * color.G + 0.04f * yellow,
                        0.4f + 0.38f * color.B);
    return color * Color::Lerp(covered, Color::White, open);
}

/// Opaque things need no alpha, so it tells how far they sway: 1 stands still. 0 is for paint.
float AlphaInWind(float metres) {
    constexpr float farthest = 0.5f, least = 1 / 255.f;
    return std::max(1 - metres / farthest, least);
}

bool IsOfTeam(const std::string& role) {
    return role.starts_with("team");
}

std::string MirroredBone(std::string bone) {
    if (bone.ends_with("Right")) bone.replace(bone.size() - 5, 5, "Left");
    return bone;
}

} // namespace

/// What the wind moves, but for its root.
struct Swaying {
    float Sway = 0, Root = 0; ///< as ModelShape tells it, and a height

    float MetresAt(float height) const { return Sway * std::abs(height - Root); }
};

/// What the models around a shape have said.
struct Model::Setting {
    glm::mat4 Matrix{1};
    std::string Bone;
    const BoneChain* Chain = nullptr;
    Palette Colors;
    std::map<std::string, float> Finishes;
    std::optional<Color> On;
    const Engine::Stance* Stance = nullptr;
    float Detail = 11;
    int Number = -1;
    std::optional<glm::vec2> Foot; ///< of all that has this number
    Swaying InWind;
    int Depth = 0;
    bool IsForShadow = false;
};

/// One solid, with all that said.
struct Model::Part {
    const ModelShape* Shape;
    glm::mat4 Matrix;
    std::string Bone;
    const BoneChain* Chain;
    Color Top, Bottom;
    std::optional<Color> On;
    float Detail;
    float Gloss;
    int Number;
    glm::vec2 Foot; ///< x and z of the model that holds it directly, or of the one with the number
    Swaying InWind;
    std::optional<glm::vec3> Joint; ///< where its bone is while the figure stands at ease
    std::size_t NookIndex = 0;

    Engine::Bounds Bounds() const {
        const glm::vec2 taper = glm::max(Shape->Taper.Scale, 1.f);
        return Bounds::Around({}, glm::abs(Shape->Size) * glm::vec3(taper.x, 1, taper.y)).Moved(Matrix);
    }
    glm::mat4 Ball() const {
        const bool isFlat = Shape->Shape == Form::Quad; // whatever its height says
        return glm::scale(Matrix, glm::abs(Shape->Size) / 2.f * glm::vec3(1, isFlat ? 0.01f : 1, 1));
    }
    int BoneCount() const { return Chain ? int(Chain->Bones.size() - 1) * StepsPerJoint + 1 : 1; }
    /// Counted from its first.
    int BoneAt(float height) const {
        if (!Chain) return 0;
        const float share = glm::clamp((height - Chain->From) / (Chain->To - Chain->From), 0.f, 1.f);
        return int(share * float(BoneCount() - 1) + 0.5f);
    }

    /// Opaque things need no alpha, and what is on walls no place in a texture.
    void MarkAsPaint(MeshVertex& vertex, float open) const {
        constexpr std::uint32_t alpha = 0xFF000000, onTeam = 0x01000000;
        vertex.Color = (vertex.Color & ~alpha) | (On->A == 0 ? onTeam : 0);
        vertex.Uv = {float(Shaded(*On, open).Packed() & ~alpha),
                     WidthOfPaint(*Shape) * glm::length(Matrix[0])};
    }

    float Thickness() const { return Middle(Shape->Size) * glm::length(Matrix[0]); }

    /// Of a part of a figure. From afar, small ones need fewer triangles; nearer, heads show no corners.
    float FigureDetail(float detail, float fineness) const {
        constexpr float small = 0.25f, least = 0.6f, large = 0.5f;
        if (fineness == FromAfar) return detail * glm::clamp(Thickness() / small, least, 1.f);
        const bool isLarge = Shape->Shape == Form::Sphere && Thickness() >= large;
        const float finer = std::max(std::min(EnoughDetail / Detail, 1.f) * fineness, 1.f);
        return std::max(detail * finer, isLarge ? FewestRoundSegments / std::sqrt(Shape->Size.x) : 0);
    }

    /// Of a figure that isn't near, small parts need no edges of their own.
    Edges FigureEdges(float fineness) const {
        constexpr float smallBall = 0.06f, thinLimb = 0.25f, thinPlate = 0.16f, sharp = 0.05f;
        const glm::vec3 size = Shape->Size * glm::length(Matrix[0]);
        const bool isBlunt = Shape->Shape == Form::Sphere ? Thickness() < smallBall
                             : Shape->Shape == Form::Capsule
                                 ? Thickness() < thinLimb
                                 : Shape->Round <= sharp && std::min({size.x, size.y, size.z}) < thinPlate;
        return fineness <= 1 && isBlunt ? Edges::Blunt : Edges::Outlined;
    }

    /// A fineness of 0 is for shadows, and pixels for a metre are for a level that is seen from afar.
    void AddTo(MeshData& mesh, float fineness, float pixelsPerMetre, bool hasCloseUp, int firstBone,
               const Nooks& nooks) const {
        const float scale = glm::length(Matrix[0]), ownDetail = Detail * std::sqrt(scale),
                    fine = FineEnough(*Shape, Gloss, ownDetail, Matrix);
        MeshData solid = fineness == 0 ? BuildForShadow(*Shape, Detail, Matrix, hasCloseUp && !Bone.empty())
                         : hasCloseUp
                             ? BuildSolid(*Shape, FigureDetail(ownDetail, fineness), FigureEdges(fineness))
                         : pixelsPerMetre > 0 ? BuildForAfar(*Shape, fine, scale, pixelsPerMetre)
                                              : BuildSolid(*Shape, fine);
        if (hasCloseUp && Gloss >= 1) BulgeFaces(solid, *Shape);
        for (MeshVertex& vertex : mesh.Add(solid, Matrix)) {
            float open = 1;
            if (Joint && fineness > 0 && Shape->Unlit < 1)
                open = nooks.OpenAt(vertex.Position + *Joint, vertex.Normal, NookIndex);
            if (IsOfTeam(Shape->Color)) open = (1 + open) / 2; // it is told from the other team's at once
            Color color = Shaded(Color::Lerp(Bottom, Top, vertex.Uv.y), open);
            if (InWind.Sway > 0) color.A = AlphaInWind(InWind.MetresAt(vertex.Position.y));
            vertex.Color = color.Packed();
            if (Shape->Shape != Form::Quad) vertex.Uv = Foot;
            if (On) MarkAsPaint(vertex, open);
            vertex.Gloss = ToByte((Gloss + 1) / 4);
            vertex.Unlit = ToByte(Shape->Unlit);
            vertex.Team = Number < 0 ? ToByte(IsOfTeam(Shape->Color)) : static_cast<std::uint8_t>(Number);
            vertex.Index = static_cast<std::uint8_t>(firstBone + BoneAt(vertex.Position.y));
        }
    }
};

struct Model::KeptMesh : Mesh {
    double SeenAt = 0;
    const Model* Plain = nullptr; ///< whose mesh for afar it is

    /// Never destroyed, as assets aren't.
    static std::vector<std::shared_ptr<KeptMesh>>& All() {
        static auto& all = *new std::vector<std::shared_ptr<KeptMesh>>;
        return all;
    }
    static std::shared_ptr<KeptMesh> PlainOf(const Model& model) {
        const auto found = std::ranges::find_if(
            All(), [&](const auto& mesh) { return mesh->Plain == &model && !mesh->Geometry().IsLost(); });
        return found == All().end() ? nullptr : *found;
    }
};

void Model::Unfold(const Setting& outer, std::vector<Part>& parts) const {
    if (outer.Depth > DeepestNesting) throw std::runtime_error(Path + " holds itself");
    Palette colors = outer.Colors;
    colors.insert(Colors.begin(), Colors.end());
    std::map<std::string, float> finishes = outer.Finishes;
    finishes.insert(Finishes.begin(), Finishes.end());
    auto paint = [&](const std::string& text) {
        if (auto role = colors.find(text); role != colors.end()) return role->second;
        if (auto color = text == "team" ? Color::White : Color::Parse(text)) return *color;
        throw std::runtime_error(fmt::format("{0} has no colour \"{1}\"", Path, text));
    };
    const float detail = Detail > 0 ? Detail : outer.Detail;
    const Engine::Stance* stance = Stance ? Stance.Get() : outer.Stance;
    for (const ModelShape& shape : outer.IsForShadow && !Shade.empty() ? Shade : Shapes) {
        for (int copy = 0; copy < shape.Count * (shape.Mirror ? 2 : 1); copy++) {
            const bool isMirrored = copy >= shape.Count;
            const glm::mat4 matrix = outer.Matrix * MatrixOf(shape, copy % shape.Count, isMirrored);
            const std::string bone = shape.Bone.empty() ? outer.Bone
                                     : isMirrored       ? MirroredBone(shape.Bone)
                                                        : shape.Bone;
            const auto chain = std::ranges::find_if(
                Chains, [&](const BoneChain& candidate) { return candidate.Bones.front() == bone; });
            const BoneChain* bends = chain != Chains.end() ? &*chain
                                     : shape.Bone.empty()  ? outer.Chain
                                                           : nullptr;
            const int number = shape.Number < 0 ? outer.Number : shape.Number;
            const std::optional<Color> on = shape.On.empty()     ? outer.On
                                            : shape.On == "team" ? Color::White.WithAlpha(0)
                                                                 : std::optional(paint(shape.On));
            if (shape.Model) {
                const glm::vec2 place(matrix[3].x, matrix[3].z);
                Setting inner{.Matrix = matrix,
                              .Bone = bone,
                              .Chain = bends,
                              .Colors = shape.Colors,
                              .Finishes = finishes,
                              .On = on,
                              .Stance = stance,
                              .Detail = detail,
                              .Number = number,
                              .Foot = shape.Number < 0 ? outer.Foot : place,
                              .InWind = shape.Sway > 0 ? Swaying{shape.Sway, matrix[3].y} : outer.InWind,
                              .Depth = outer.Depth + 1,
                              .IsForShadow = outer.IsForShadow};
                inner.Colors.insert(colors.begin(), colors.end());
                shape.Model->Unfold(inner, parts);
                continue;
            }
            const Color top = paint(shape.Color);
            const Color dusk = shape.Unlit >= 1 || shape.Shape == Form::Quad ? Color::White
                               : IsOfTeam(shape.Color)                       ? Color(0.8f, 0.77f, 0.92f)
                                                                             : Color(0.88f, 0.85f, 0.93f);
            const Color bottom = shape.Bottom.empty() ? top * dusk : paint(shape.Bottom);
            const glm::vec2 foot = outer.Foot.value_or(glm::vec2(outer.Matrix[3].x, outer.Matrix[3].z));
            const auto finish = finishes.find(shape.Color);
            const float gloss = shape.Gloss.value_or(finish == finishes.end() ? 0.5f : finish->second);
            std::optional<glm::vec3> joint;
            if (stance)
                if (auto found = stance->Joints.find(bone); found != stance->Joints.end())
                    joint = found->second;
            parts.push_back({&shape, matrix, bone, bends, top, bottom, on, detail, gloss, number, foot,
                             outer.InWind, joint});
        }
    }
}

std::vector<Model::Part> Model::Parts(bool areForShadow) const {
    std::vector<Part> parts;
    Log::Guard([&] { Unfold({.IsForShadow = areForShadow}, parts); });
    return parts;
}

const std::vector<Model::Bone>& Model::Bones() const {
    if (_bones) return *_bones;
    std::vector<Bone>& bones = _bones.emplace();
    for (const Part& part : Parts()) {
        auto bone = std::ranges::find(bones, part.Bone, &Bone::Name);
        if (bone == bones.end()) {
            if (bones.size() + std::size_t(part.BoneCount()) > MostBones) {
                Log::Error("{0} has more than {1} bones", Path, MostBones);
                continue;
            }
            for (int i = 0; i < part.BoneCount(); i++) {
                const int joint = i / StepsPerJoint;
                bones.push_back({part.Chain ? part.Chain->Bones[std::size_t(joint)] : part.Bone,
                                 {},
                                 {},
                                 float(i % StepsPerJoint) / StepsPerJoint,
                                 part.Chain});
            }
            bone = bones.end() - part.BoneCount();
        }
        for (int i = 0; i < part.BoneCount(); i++)
            bone[i].Bounds.Add(part.Bounds());
        if (!part.Bone.empty()) bone[part.BoneAt(part.Matrix[3].y)].Solids.push_back(part.Ball());
    }
    return bones;
}

void Model::DropCovered(MeshData& mesh, std::size_t firstIndex, const Part& part,
                        const std::vector<Part>& all) {
    constexpr float flattest = 0.015f; // metres by which triangles are below the surface of a round solid
    if (part.Chain) return;
    std::vector<std::pair<const Solid*, glm::mat4>> covers;
    for (const Part& other : all)
        if (&other != &part && other.Bone == part.Bone && other.Thickness() > ThinnestFromAfar)
            covers.emplace_back(other.Shape, glm::inverse(other.Matrix));
    auto isCovered = [&](std::span<const std::uint32_t> corners) {
        return std::ranges::any_of(covers, [&](const auto& cover) {
            const auto& [solid, toSolid] = cover;
            return std::ranges::all_of(corners, [&](std::uint32_t corner) {
                const glm::vec3 place = toSolid * glm::vec4(mesh.Vertices[corner].Position, 1);
                return Holds(*solid, place, flattest * glm::length(toSolid[0]));
            });
        });
    };
    std::size_t kept = firstIndex;
    for (std::size_t i = firstIndex; i < mesh.Indices.size(); i += 3) {
        if (isCovered({&mesh.Indices[i], 3})) continue;
        std::copy_n(&mesh.Indices[i], 3, &mesh.Indices[kept]);
        kept += 3;
    }
    mesh.Indices.resize(kept);
}

MeshData Model::Build(float fineness, std::vector<Mesh::Piece>* pieces) const {
    const std::vector<Bone>& bones = Bones();
    Bounds all;
    for (const Bone& bone : bones)
        all.Add(bone.Bounds);
    const float extent = std::max(all.Size().x, all.Size().z);
    const float side = std::max(SmallestPiece, extent / 24);
    const bool bends = std::ranges::any_of(bones, &Bone::Chain),
               hasLevels = fineness > 0 && !HasCloseUp && !bends,
               isByBone = bones.size() > 1 && (extent > LargeMesh || hasLevels);

    auto boneOf = [&](const Part& part) {
        const auto bone = std::ranges::find(bones, part.Bone, &Bone::Name) - bones.begin();
        return static_cast<int>(std::size_t(bone) % MostBones);
    };
    // What has bones apart from each other has a piece for each. Else one holds what lies together; larger
    // shapes come first, in pieces as large as they are. They keep their order within it.
    std::map<std::tuple<float, int, int>, std::vector<Part>> cells;
    Nooks nooks;
    for (Part& part : Parts(fineness == 0)) {
        if (part.Joint)
            part.NookIndex = nooks.Add(*part.Shape, glm::translate(glm::mat4(1), *part.Joint) * part.Matrix);
        const Bounds bounds = part.Bounds();
        std::tuple cell(0.f, 0, 0);
        if (isByBone) {
            cell = {0.f, boneOf(part), 0};
        } else if (extent > LargeMesh) {
            float size = side;
            while (glm::length(bounds.Size()) > 1.5f * size)
                size *= 2;
            const glm::ivec3 place = glm::floor(bounds.Center() / size);
            cell = {-size, place.x, place.z};
        }
        cells[cell].push_back(std::move(part));
    }
    MeshData data;
    auto add = [&](const std::vector<Part>& parts, float howFine, float pixelsPerMetre = 0) {
        const int first = int(data.Indices.size());
        // What is painted onto a solid throws none, or it would stick out of that, whose edges are lower
        // there. Nor do the feathers and straps of a figure, which would make it ragged.
        auto throwsShadow = [&](const Part& part) {
            const float thinnest = HasCloseUp && !part.Bone.empty() ? ThinnestOfFigure : 0;
            return part.Shape->Shape != Form::Quad &&
                   Middle(part.Shape->Size) * glm::length(part.Matrix[0]) >= thinnest &&
                   glm::length(part.Bounds().Size()) > SmallestInShadow;
        };
        auto isSeen = [&](const Part& part) {
            if (pixelsPerMetre > 0) return glm::length(part.Bounds().Size()) * pixelsPerMetre > 2;
            return howFine > FromAfar || !HasCloseUp || extent > LargestFigure || !part.On ||
                   part.Thickness() > ThinnestFromAfar;
        };
        for (const Part& part : parts)
            if (howFine > 0 ? isSeen(part) : throwsShadow(part)) {
                const std::size_t before = data.Indices.size();
                part.AddTo(data, howFine, pixelsPerMetre, HasCloseUp, boneOf(part), nooks);
                if (howFine > 0 && HasCloseUp) DropCovered(data, before, part, parts);
            }
        return Mesh::Range{first, int(data.Indices.size()) - first};
    };
    for (const auto& [cell, parts] : cells) {
        Mesh::Piece piece{.Levels = {add(parts, fineness)}, .Bone = boneOf(parts.front())};
        for (const Part& part : parts) {
            piece.Bounds.Add(part.Bounds());
            constexpr float anyHeight = 1000;
            if (part.Gloss > 0)
                piece.Feet.Add(Bounds::Around({part.Foot.x, -anyHeight, part.Foot.y}, {0, 2 * anyHeight, 0}));
        }
        if (pieces && (cells.size() > 1 || hasLevels)) pieces->push_back(piece);
    }
    if (!pieces || !hasLevels) return data;
    for (std::size_t level = 1; level <= Mesh::CoarserBelow.size(); level++) {
        for (auto piece = pieces->begin(); const auto& [cell, parts] : cells) {
            const std::size_t vertices = data.Vertices.size();
            const Mesh::Range coarser = add(parts, fineness, Mesh::CoarserBelow[level - 1]);
            const Mesh::Range& finer = piece->Levels[level > 1 && piece->Levels[1].IndexCount > 0];
            if (float(coarser.IndexCount) < WorthLevel * float(finer.IndexCount)) {
                piece->Levels[level] = coarser;
            } else {
                data.Vertices.resize(vertices);
                data.Indices.resize(std::size_t(coarser.FirstIndex));
            }
            ++piece;
        }
    }
    return data;
}

const Mesh& Model::MeshFor(float pixelsPerMetre) const {
    const bool isForShadow = pixelsPerMetre == 0,
               isPlain = HasCloseUp && !isForShadow && pixelsPerMetre < PlainPixelsPerMetre;
    const auto closeness =
        HasCloseUp ? std::ranges::count_if(CloseUpPixelsPerMetre, [&](float p) { return pixelsPerMetre > p; })
                   : 0;
    std::weak_ptr<KeptMesh> plain;
    if (isPlain) plain = KeptMesh::PlainOf(*this);
    std::weak_ptr<KeptMesh>& known = isForShadow ? _shadowMesh : isPlain ? plain : _meshes[closeness];
    std::shared_ptr<KeptMesh> mesh = known.lock();
    if (!mesh || mesh->Geometry().IsLost()) {
        known = mesh = KeptMesh::All().emplace_back(std::make_shared<KeptMesh>());
        if (isPlain) mesh->Plain = this;
        const float fineness = isForShadow ? 0 : isPlain ? FromAfar : CloseUpFineness[closeness];
        const MeshData data = Build(fineness, &mesh->Pieces);
        mesh->Set(data, Geometry::Keeps::UntilDrawn);
        mesh->Sieve.emplace(data);
    }
    mesh->SeenAt = MainLoop().Clock.RealTime;
    return *mesh;
}

void Model::FreeUnseenMeshes() {
    std::erase_if(KeptMesh::All(), [now = MainLoop().Clock.RealTime](const auto& mesh) {
        return now - mesh->SeenAt > SecondsKept;
    });
}

const MeshData& Model::Triangles() const {
    if (!_triangles) _triangles = Build(1, nullptr);
    return *_triangles;
}

} // namespace Engine
