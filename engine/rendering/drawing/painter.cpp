#include "engine/rendering/drawing/painter.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/drawing/shadow_view.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/sorting_group.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"

namespace Engine {

namespace {

/// A renderer that has something to draw.
struct Thing {
    Engine::Renderer* Renderer;
    Engine::Bounds Bounds;
    float Opacity = 1;                      ///< less for a body close to the eye
    std::optional<PlacedMesh> Placed;       ///< once it is needed
    const Engine::Renderer* Body = nullptr; ///< who holds it, or itself; once it is needed
};

enum class Layer { Solid, Translucent, Fading };

/// A thing with one of its materials.
struct Coat {
    Thing* Of;
    const Engine::Material* Material;
    Layer On;
    int SortingOrder; ///< 0 for what is opaque
    float Rank;       ///< among those of one order
};

/// Stands in the stencil where masks are, for one sprite at a time. By then no material needs the stencil.
constexpr int MaskedPixel = 255;
/// In a material, it stands for a number that each body has of its own, so that its line spares it.
constexpr int BodyPixel = 10;
/// Stands there on all that fade. The followed body leaves more, and who makes way for it isn't drawn there.
constexpr int FadingPixel = 200;
constexpr float DeepestSunk = 8; ///< metres, as shaders know it

void Give(Program& program, const ShaderValues& values) {
    for (const ShaderValues::Value& value : values.All())
        value.IsTexture ? program.Set(value.Name(), value.Texture.Get())
                        : program.Set(value.Name(), value.Numbers);
}

bool IsSolid(const Material* material) {
    return material && material->Order < Material::FirstTranslucentOrder && material->Blend == Blend::Off;
}

/// The room's own walls reach a little beyond it; the house around it doesn't count.
bool Holds(const Bounds& room, const Bounds& thing) {
    return room.Contains(thing.Center()) && glm::length(thing.Size()) < 1.25f * glm::length(room.Size());
}

class Painter {
public:
    Painter(Gpu& gpu, const Shot& shot)
        : _gpu(gpu), _shot(shot), _air(shot.Atmosphere ? *shot.Atmosphere : _plainAir),
          _toClip(shot.View.WorldToClip()), _seen(_toClip) {
        for (Renderer* renderer : shot.Renderers) {
            if (const Bounds bounds = renderer->WorldBounds(); !bounds.IsEmpty())
                _things.push_back({renderer, bounds});
        }
        for (Thing& thing : _things)
            thing.Opacity = OpacityOf(thing);
        for (const Room* room : shot.Rooms)
            _rooms.emplace_back(room, room->WorldBounds());
    }

    bool Paint() {
        if (_shot.ShadowMap && _shot.ShadowDistance > 0) PaintShadows();
        _gpu.Clear(_shot.ClearColor);
        const std::vector<Coat> coats = SeenCoats();
        const auto translucent =
            std::ranges::find_if(coats, [](const Coat& coat) { return coat.On != Layer::Solid; });
        PaintCoats({coats.begin(), translucent});
        if (_shot.ShowsSky) PaintSky();
        for (const Projector* projector : _shot.Projectors)
            Project(*projector);
        PaintCoats({translucent, coats.end()});
        return _hasDissolving;
    }

private:
    float DistanceTo(const Bounds& bounds) const { return DistanceFrom(_shot.View.Position, bounds); }

    /// A body fades as a whole, with what it holds. Effects see to that by themselves.
    float OpacityOf(Thing& thing) const {
        constexpr float arm = 2;
        if (_shot.ClearTo <= 0 || dynamic_cast<const ParticleSystem*>(thing.Renderer)) return 1;
        const ShaderValues& own = thing.Renderer->Overrides;
        const float most = own.Has("Opacity") ? own.GetFloat("Opacity") : 1;
        const bool isFar = DistanceTo(thing.Bounds) > std::max(_shot.ClearTo, _toFollowed) + arm;
        return isFar ? most : most * ShareLeft(BodyOf(thing), _shot.View, _shot.ClearTo, _followed);
    }

    static const Renderer& BodyOf(Thing& thing) {
        if (!thing.Body) thing.Body = &Engine::BodyOf(*thing.Renderer);
        return *thing.Body;
    }

    /// Of who holds it, if somebody does.
    Bounds BodyBounds(Thing& thing) const {
        const auto body = std::ranges::find(_things, &BodyOf(thing), &Thing::Renderer);
        return body == _things.end() ? thing.Bounds : body->Bounds;
    }

    const PlacedMesh& PlaceOf(Thing& thing) {
        if (!thing.Placed) thing.Placed = thing.Renderer->Place(_shot.View);
        return *thing.Placed;
    }

    static auto SeenIn(const Frustum& frustum, const PlacedMesh& placed) {
        return [&](const Mesh::Piece& piece) { return frustum.Sees(InWorld(piece.Bounds, piece, placed)); };
    }

    /// With the shadow that it throws from there down to this height.
    Bounds WithShadow(Bounds bounds, float lowest) const {
        const glm::vec3 fall = _toSun * ((lowest - bounds.Max.y) / std::max(_toSun.y, 0.1f));
        bounds.Add(Bounds{bounds.Min + fall, bounds.Max + fall});
        return bounds;
    }

    void PaintShadows() {
        std::vector<Thing*> casters;
        Bounds casting;
        float lowest = std::numeric_limits<float>::max(); // where a shadow may fall
        for (Thing& thing : _things) {
            const Material* material = thing.Renderer->SharedMaterial();
            if (material && material->Shader && material->Shader->IsLit)
                lowest = std::min(lowest, thing.Bounds.Min.y);
            const Shadows shadows = thing.Renderer->CastsShadows();
            if (shadows == Shadows::Off || (shadows == Shadows::On && !IsSolid(material))) continue;
            casters.push_back(&thing);
            casting.Add(thing.Bounds);
        }
        if (casters.empty()) return;
        const int pixels = _shot.ShadowMap->Size().x;
        const ShadowView map =
            ShadowViewOf(_shot.View, _toSun, _shot.ShadowDistance, _shot.ShadowFit, casting, pixels);
        _toShadow = map.WorldToClip;
        _shadowTexel = map.Texel;
        const Frustum lit(*_toShadow);

        const RenderTexture* target = _gpu.Target();
        _gpu.SetTarget(_shot.ShadowMap);
        _gpu.Clear();
        const glm::ivec4 inside{1, 1, glm::ivec2(pixels - 2)}; // what lies beyond the map is seen as its rim
        auto darkensPicture = [&](const Bounds& bounds) {
            return lit.Sees(bounds) && _seen.Sees(WithShadow(bounds, lowest));
        };
        for (Thing* caster : casters) {
            if (!darkensPicture(caster->Bounds)) continue;
            const PlacedMesh placed = caster->Renderer->Place(map.Sun);
            if (!placed.Mesh) continue;
            // Parts may have moved.
            const Material* material = caster->Renderer->SharedMaterial();
            const bool hasParts = material && material->HasKeyword("PARTS");
            Program& program = _gpu.ProgramOf("Shadow", (placed.Bones.empty() ? "" : "BONES ") +
                                                            std::string(hasParts ? "PARTS " : ""));
            program.Set("WorldToClip", *_toShadow);
            if (hasParts) Give(program, caster->Renderer->Overrides);
            auto counts = [&](const Mesh::Piece& piece) {
                return darkensPicture(InWorld(piece.Bounds, piece, placed));
            };
            Draw(program, placed, counts,
                 {.DepthTest = Compare::Less, .WritesDepth = true, .Cull = Cull::Back, .Scissor = inside},
                 hasParts ? DeepestSunk : 0);
        }
        _gpu.SetTarget(target);
    }

    std::vector<Coat> SeenCoats() {
        std::vector<Coat> coats;
        const ShaderValues& globals = MainStage().Globals;
        const bool isCovered = !globals.Has("Covered") || globals.GetFloat("Covered") > 0;
        for (Thing& thing : _things) {
            const Renderer& renderer = *thing.Renderer;
            if (renderer.CastsShadows() == Shadows::Only || !_seen.Sees(thing.Bounds)) continue;
            auto add = [&](const Material* material) {
                if (!material || !material->Shader) return;
                const float distance = glm::distance(thing.Bounds.Center(), _shot.View.Position);
                if (material->HasProperty("Covered") && !isCovered) return;
                if (material->HasProperty("_UpTo") && distance > material->GetFloat("_UpTo")) return;
                if (material->Order >= Material::FirstTranslucentOrder)
                    coats.push_back(
                        {&thing, material, Layer::Translucent, SortingOrderOf(renderer.Object()), -distance});
                else if (thing.Opacity == 1 || !material->HasProperty("Opacity"))
                    coats.push_back({&thing, material, Layer::Solid, 0, distance});
                else if (thing.Opacity > 0)
                    coats.push_back({&thing, material, Layer::Fading, 0, -distance});
            };
            add(renderer.SharedMaterial());
            for (std::size_t i = 1; renderer.IsDrawnWithEachMaterial() && i < renderer.Materials.size(); i++)
                add(renderer.Materials[i].Get());
        }
        std::ranges::stable_sort(coats, {}, [](const Coat& coat) {
            return std::tuple(coat.On, coat.SortingOrder, coat.Material->Order, coat.Rank);
        });
        return coats;
    }

    /// With all that holds for the whole picture.
    Program& ProgramOf(std::string_view shader, std::string_view defines) {
        Program& program = _gpu.ProgramOf(shader, defines);
        if (std::ranges::find(_readyPrograms, &program) != _readyPrograms.end()) return program;
        _readyPrograms.push_back(&program);
        program.Set("WorldToClip", _toClip);
        program.Set("Eye", _shot.View.Position);
        program.Set("PictureHeight", float(_gpu.TargetSize().y));
        program.Set("Time", static_cast<float>(std::fmod(MainLoop().Clock.Time, 3600)));
        program.Set("ToSun", glm::normalize(_toSun));
        program.Set("Sunlight", _air.Sunlight);
        program.Set("ShadeFromAbove", _air.ShadeFromAbove);
        program.Set("ShadeFromBelow", _air.ShadeFromBelow);
        program.Set("ShadeOnSand", _air.ShadeOnSand);
        const bool hasFog = _air.FogEnd > _air.FogStart;
        program.Set("FogColor", _air.FogColor.WithAlpha(hasFog ? _air.FogColor.A : 0));
        program.Set("Haze", hasFog ? _air.Haze : 0);
        program.Set("Calm", _air.Calm);
        program.Set("FarCover", _air.FarCover);
        program.Set("WaterHeight", _air.WaterHeight);
        program.Set("FogRange", glm::vec2(_air.FogStart, hasFog ? _air.FogEnd : _air.FogStart + 1));
        if (_toShadow) program.Set("WorldToShadow", *_toShadow);
        program.Set("ShadowTexel", _shadowTexel);
        program.Set("ShadowMap", _shot.ShadowMap);
        return program;
    }

    /// Metres from the eye within which it dissolves; 0 if it never does.
    float ClearTo(const Thing& thing, const Material& material) const {
        if (_shot.ClearTo <= 0 || !material.Shader->Properties.Has("ClearTo")) return 0;
        for (const ShaderValues* values : {&std::as_const(thing.Renderer->Overrides), &material.Values})
            if (values->Has("ClearTo")) return values->GetFloat("ClearTo");
        return _shot.ClearTo;
    }

    Program* Dress(Thing& thing, const Material& material) {
        return Dress(thing, material, DistanceTo(thing.Bounds) < ClearTo(thing, material));
    }

    Program* Dress(Thing& thing, const Material& material, bool dissolves) {
        const PlacedMesh& placed = PlaceOf(thing);
        if (!placed.Mesh) return nullptr;
        const Shader& shader = *material.Shader;
        const auto room =
            std::ranges::find_if(_rooms, [&](auto& entry) { return Holds(entry.second, thing.Bounds); });
        const bool isInRoom = shader.IsLit && room != _rooms.end();
        std::string defines = placed.Bones.empty() ? "" : "BONES ";
        if (shader.IsLit && _toShadow) defines += _gpu.IsSoftware() ? "SHADOWS SHARED " : "SHADOWS ";
        if (isInRoom) defines += "ROOM ";
        // What blends only fades there, which costs next to nothing elsewhere, and a program takes a
        // megabyte.
        const bool onlyFades = material.Blend != Blend::Off && shader.Properties.Has("ClearTo");
        if (dissolves || onlyFades) defines += "CLOSE ";
        for (const std::string& keyword : material.Keywords)
            defines += keyword + ' ';
        if (const auto* effect = dynamic_cast<const ParticleSystem*>(thing.Renderer);
            effect && !effect->Model)
            defines += fmt::format("LOOK_{} ", EnumText(effect->Look));

        Program& program = ProgramOf(shader.Name(), defines);
        for (const ShaderValues* values : {&shader.Properties, &std::as_const(MainStage().Globals),
                                           &material.Values, &std::as_const(thing.Renderer->Overrides)})
            Give(program, *values);
        if (onlyFades && !dissolves) program.Set("ClearTo", 0.f);
        program.Set("Foot", thing.Bounds.Min.y);
        if (material.HasProperty("_Inner") && material.GetFloat("_Inner") < 1) {
            const Bounds body = BodyBounds(thing);
            program.Set("BodyMiddle", body.Center());
            program.Set("BodySize", body.Size());
        }
        program.Set("Opacity", thing.Opacity);
        if (isInRoom) {
            program.Set("RoomMin", room->second.Min);
            program.Set("RoomMax", room->second.Max);
            program.Set("Lamp",
                        glm::vec3(room->first->Object().WorldMatrix() * glm::vec4(room->first->Lamp, 1)));
            program.Set("LampColor", room->first->LampColor);
        }
        return &program;
    }

    /// Particles that look alike and come one after the other go into one call.
    void PaintCoats(std::span<const Coat> coats) {
        for (std::size_t i = 0, next = 1; i < coats.size(); i = next++) {
            if (auto* system = dynamic_cast<ParticleSystem*>(coats[i].Of->Renderer)) {
                std::vector<const ParticleSystem*> others;
                for (; next < coats.size(); next++) {
                    const auto* other = dynamic_cast<const ParticleSystem*>(coats[next].Of->Renderer);
                    if (!other || !system->CanBeDrawnWith(*other)) break;
                    others.push_back(other);
                }
                if (!others.empty()) coats[i].Of->Placed = system->Place(_shot.View, others);
            }
            PaintCoat(coats[i]);
        }
    }

    void PaintCoat(const Coat& coat) {
        if (coat.On == Layer::Fading) return PaintFading(*coat.Of, *coat.Material);
        const Masking masking = coat.Of->Renderer->IsMasked();
        if (masking == Masking::Off) return Paint(*coat.Of, *coat.Material, StencilOf(coat));
        StampMasks(coat.SortingOrder, MaskedPixel);
        Paint(*coat.Of, *coat.Material,
              {masking == Masking::Inside ? Compare::Equal : Compare::NotEqual, MaskedPixel});
        StampMasks(coat.SortingOrder, 0);
    }

    /// Ink and weapon of the followed body are parts of it.
    StencilState StencilOf(const Coat& coat) {
        StencilState own = coat.Material->Stencil;
        if (coat.On != Layer::Solid || (own != StencilState() && own.Value != BodyPixel)) return own;
        const Renderer& body = BodyOf(*coat.Of);
        const Material* skin = body.SharedMaterial();
        const bool hasNumber = skin && skin->Stencil.Value > FadingPixel;
        if (own.Value == BodyPixel)
            own.Value = hasNumber ? skin->Stencil.Value : BodyPixel + NumberOf(body);
        else if (_followed && hasNumber && coat.Material->WritesDepth) // the glow of its shots is none
            return skin->Stencil;
        return own;
    }

    /// The further away it stands, the greater, so that a line can be on those behind it alone. Arms and
    /// wings don't count.
    int NumberOf(const Renderer& body) {
        if (_bodies.empty()) {
            for (const Thing& thing : _things)
                if (const Material* skin = thing.Renderer->SharedMaterial();
                    skin && skin->Stencil.Value == BodyPixel)
                    _bodies.push_back(thing.Renderer);
            std::ranges::sort(_bodies, {}, [&](const Renderer* each) {
                return glm::distance(each->Object().Position(), _shot.View.Position);
            });
        }
        const auto number = std::ranges::find(_bodies, &body) - _bodies.begin();
        return std::min(int(number) + 2, FadingPixel - BodyPixel - 1);
    }

    /// Its depth comes first, or its inner parts would show; and its line goes only around the whole.
    void PaintFading(Thing& thing, const Material& material) {
        if (&material == thing.Renderer->SharedMaterial() && PlaceOf(thing).Mesh) {
            Program& depth = _gpu.ProgramOf("Shadow", thing.Placed->Bones.empty() ? "" : "BONES ");
            depth.Set("WorldToClip", _toClip);
            Draw(depth, *thing.Placed, SeenIn(_seen, *thing.Placed),
                 {.DepthTest = Compare::Less,
                  .WritesDepth = true,
                  .WritesColor = false,
                  .Cull = material.Cull,
                  .Stencil = {Compare::GreaterEqual, FadingPixel, StencilOp::Replace}});
        }
        DrawState state = material.State();
        state.Blend = Blend::Alpha;
        if (state.Stencil.Value < FadingPixel)
            state.Stencil = {&material == thing.Renderer->SharedMaterial() ? Compare::Equal
                                                                           : Compare::Greater,
                             FadingPixel, material.Stencil.Pass};
        if (Program* program = Dress(thing, material))
            Draw(*program, *thing.Placed, SeenIn(_seen, *thing.Placed), state);
    }

    void StampMasks(int sortingOrder, int value) {
        for (SpriteMask* mask : _shot.SpriteMasks) {
            const Material* material = mask->SharedMaterial();
            if (!mask->HoldsFor(sortingOrder) || !material || !material->Shader) continue;
            Thing thing{mask, mask->WorldBounds()};
            Paint(thing, *material, {Compare::Always, value, StencilOp::Replace});
        }
    }

    void Paint(Thing& thing, const Material& material, const StencilState& stencil) {
        DrawState state = material.State();
        state.Stencil = stencil;
        const PlacedMesh& placed = PlaceOf(thing);
        if (!placed.Mesh) return;
        const float clearTo = ClearTo(thing, material);
        const bool isNear = DistanceTo(thing.Bounds) < clearTo;
        if (!isNear || placed.Mesh->Pieces.size() < 2) {
            _hasDissolving |= (isNear || material.HasKeyword("CLOSE")) && IsSolid(&material);
            return Draw(*Dress(thing, material, isNear), placed, SeenIn(_seen, placed), state,
                        Sinks(thing, material));
        }
        // What may dissolve costs more, and most of a large mesh is far away.
        for (const bool dissolves : {true, false}) {
            auto suits = [&](const Mesh::Piece& piece) {
                const bool isClose =
                    !piece.Feet.IsEmpty() && DistanceTo(InWorld(piece.Feet, piece, placed)) < clearTo;
                return isClose == dissolves;
            };
            auto isSeen = SeenIn(_seen, placed);
            auto counts = [&](const Mesh::Piece& piece) { return suits(piece) && isSeen(piece); };
            if (std::ranges::none_of(placed.Mesh->Pieces, counts)) continue;
            _hasDissolving |= dissolves || material.HasKeyword("CLOSE");
            Draw(*Dress(thing, material, dissolves), placed, counts, state, Sinks(thing, material));
        }
    }

    static const glm::mat4& PlaceOf(const Mesh::Piece& piece, const PlacedMesh& placed) {
        return placed.Bones.empty() ? placed.ToWorld : placed.Bones[piece.Bone];
    }

    static Bounds InWorld(const Bounds& bounds, const Mesh::Piece& piece, const PlacedMesh& placed) {
        return bounds.Moved(PlaceOf(piece, placed));
    }

    /// Of a mesh in pieces only those that count. `sinks` is as Sinks() says.
    void Draw(Program& program, const PlacedMesh& placed, FunctionRef<bool(const Mesh::Piece&)> counts,
              const DrawState& state, std::optional<float> sinks = {}) {
        program.Set("ToWorld", placed.ToWorld);
        std::vector<glm::vec4> rows;
        rows.reserve(3 * placed.Bones.size());
        for (const glm::mat4& bone : placed.Bones) {
            const glm::mat4 turned = glm::transpose(bone);
            rows.insert(rows.end(), {turned[0], turned[1], turned[2]});
        }
        program.Set("Bones", rows);
        program.Set("Skirt", placed.Skirt);

        const Mesh& mesh = *placed.Mesh;
        std::vector<Mesh::Range> ranges;
        ranges.reserve(mesh.Pieces.size() + 1);
        if (mesh.Pieces.empty()) ranges.push_back({0, mesh.Geometry().IndexCount()});
        for (const Mesh::Piece& piece : mesh.Pieces)
            if (counts(piece)) ranges.push_back(piece.Levels[LevelOf(piece, placed)]);
        if (sinks && mesh.Sieve && state.Cull == Cull::Back && _gpu.IsSoftware())
            return _gpu.Draw(program, mesh.Geometry(), state, SeenTriangles(placed, ranges, *sinks));
        std::ranges::sort(ranges, {}, &Mesh::Range::FirstIndex);
        DrawRange run{0, 0}; // of those that lie side by side
        for (const auto [firstIndex, indexCount] : ranges) {
            if (firstIndex != run.FirstIndex + run.IndexCount)
                _gpu.Draw(program, mesh.Geometry(), state, std::exchange(run, {firstIndex, 0}));
            run.IndexCount += indexCount;
        }
        _gpu.Draw(program, mesh.Geometry(), state, run);
    }

    std::span<const std::uint32_t> SeenTriangles(const PlacedMesh& placed,
                                                 std::span<const Mesh::Range> ranges, float sinks) {
        const glm::mat4& toClip = _gpu.Target() == _shot.ShadowMap ? *_toShadow : _toClip;
        std::vector<Onlooker> sights;
        sights.reserve(placed.Bones.size() + 1);
        for (const glm::mat4& bone : placed.Bones)
            sights.emplace_back(toClip, bone, sinks);
        if (sights.empty()) sights.emplace_back(toClip, placed.ToWorld, sinks);
        _seenIndices.clear();
        for (const auto [firstIndex, indexCount] : ranges)
            placed.Mesh->Sieve->Sift(firstIndex, indexCount, sights, int(placed.Skirt[0].x), _seenIndices);
        return _seenIndices;
    }

    /// How far parts of it may have sunk; nothing if the shader moves triangles in other ways.
    std::optional<float> Sinks(const Thing& thing, const Material& material) const {
        const bool wobbles = material.Shader->Name() == "Lit" && thing.Bounds.Min.y < _air.WaterHeight;
        if (!material.Shader->KeepsShape || material.HasKeyword("ON_FLOOR") || wobbles) return {};
        return material.HasKeyword("PARTS") ? DeepestSunk : 0;
    }

    /// The farther away it is, the coarser.
    std::size_t LevelOf(const Mesh::Piece& piece, const PlacedMesh& placed) const {
        const View& view = _shot.View;
        const glm::mat4& place = PlaceOf(piece, placed);
        const float scale = std::max({glm::length(place[0]), glm::length(place[1]), glm::length(place[2])}),
                    metres = 2 * view.HalfSizeAt(DistanceTo(piece.Bounds.Moved(place))).y,
                    pixels = scale * view.Closeness * float(view.Pixels.y);
        auto level = std::size_t(std::ranges::count_if(
            Mesh::CoarserBelow, [&](float pixelsPerMetre) { return pixels < pixelsPerMetre * metres; }));
        while (level > 0 && piece.Levels[level].IndexCount == 0)
            level--;
        return level;
    }

    void PaintSky() {
        Program& program = ProgramOf("Sky", "");
        const View& view = _shot.View;
        const glm::vec2 half = glm::vec2(view.Aspect(), 1) * std::tan(glm::radians(view.FieldOfView) / 2);
        program.Set("Forward", view.Forward());
        program.Set("Right", view.Rotation * glm::vec3(half.x, 0, 0));
        program.Set("Up", view.Rotation * glm::vec3(0, half.y, 0));
        std::vector<glm::vec4> keys;
        for (const Atmosphere::SkyKey& key : _air.Sky)
            keys.emplace_back(key.Color.Rgb(), key.Height);
        program.Set("Keys", keys);
        _gpu.Cover(program, {.DepthTest = Compare::LessEqual});
    }

    void Project(const Projector& projector) {
        if (!projector.Material || !projector.Material->Shader) return;
        const glm::mat4 toSlide = projector.View().WorldToClip();
        const Frustum reached(toSlide);
        for (Thing& thing : _things) {
            if (!IsSolid(thing.Renderer->SharedMaterial()) ||
                thing.Renderer->CastsShadows() == Shadows::Only || !reached.Sees(thing.Bounds))
                continue;
            Program* program = Dress(thing, *projector.Material);
            if (!program) continue;
            Give(*program, projector.Material->Values); // over the overrides of what it falls on
            program->Set("WorldToSlide", toSlide);
            Draw(*program, *thing.Placed, SeenIn(reached, *thing.Placed), projector.Material->State());
        }
    }

    Gpu& _gpu;
    const Shot& _shot;
    const Atmosphere _plainAir;
    const Atmosphere& _air;
    const glm::vec3 _toSun = _air.ToSun * glm::vec3(_shot.IsSunMirrored ? -1 : 1, 1, 1);
    const glm::mat4 _toClip;
    const Frustum _seen;
    const std::optional<glm::vec3> _followed = FollowedPlace();
    const float _toFollowed = _followed ? glm::distance(_shot.View.Position, *_followed) : 0;
    std::vector<Thing> _things;
    std::vector<std::pair<const Room*, Bounds>> _rooms;
    std::optional<glm::mat4> _toShadow;
    float _shadowTexel = 0;
    std::vector<const Program*> _readyPrograms;
    std::vector<const Renderer*> _bodies;    ///< that have a number in the stencil
    std::vector<std::uint32_t> _seenIndices; ///< of one call
    bool _hasDissolving = false;
};

} // namespace

bool Paint(Gpu& gpu, const Shot& shot) {
    return Painter(gpu, shot).Paint();
}

} // namespace Engine
