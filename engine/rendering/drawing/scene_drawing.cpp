/*
 * Draws the cameras of the main stage whenever the display reaches its Cameras stage. For each
 * camera, what it sees is gathered into a Shot and painted on a canvas of the camera's scaled
 * size, which is then copied through filters into the camera's target. Canvases are shared by
 * size, which works because each camera is copied out before the next one paints. The sky decides
 * what a camera covers, and so which cameras can be skipped and how the last copy is blended.
 * WarmUp sends a made-up shot along the same path, to have programs compiled early.
 */
#include "engine/rendering/drawing/scene_drawing.h"

#include "engine/rendering/drawing/painter.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/stage.h"

namespace Engine {

namespace {

// Keeps the order of the running components, on which SkyOf relies. Kept is const unless a caller
// names a mutable type.
template<class T, class Kept = const T>
std::vector<Kept*> OnLayers(RunningComponents<T>& components, LayerMask layers) {
    std::vector<Kept*> seen;
    for (T* component : components.All()) {
        if (HasLayer(layers, component->Object().Layer)) seen.push_back(component);
    }
    return seen;
}

// Climbs from the part towards the root, so an object also hangs on itself. Running out of parents
// means no.
bool HangsOn(const SceneObject& whole, const SceneObject& part) {
    const SceneObject* object = &part;
    while (object && object != &whole)
        object = object->Parent();
    return object != nullptr;
}

// A camera without effects still shows those that hang on its own object.
std::vector<Renderer*> SeenBy(const Camera& camera) {
    std::vector<Renderer*> seen = OnLayers<Renderer, Renderer>(MainStage().Renderers, camera.SeenLayers());
    if (!camera.ShowsEffects)
        std::erase_if(seen, [&](const Renderer* thing) {
            return thing->IsEffect() && !HangsOn(camera.Object(), thing->Object());
        });
    return seen;
}

// The last sky on the camera's layers wins. If that one has no atmosphere the answer is null, even
// when an earlier one has.
const Sky* SkyOf(const Camera& camera) {
    const auto skies = OnLayers(MainStage().Skies, camera.SeenLayers());
    return skies.empty() || !skies.back()->Atmosphere ? nullptr : skies.back();
}

// True if nothing drawn before can show through: the clear colour is solid, or a sky is painted
// behind everything.
bool IsOpaque(const Camera& camera) {
    const Sky* sky = SkyOf(camera);
    return camera.ClearColor.A >= 1 || (sky && sky->IsDrawn);
}

/// Null unless it has any.
const AmbientOcclusion* OcclusionOf(const Camera& camera) {
    const auto* occlusion = camera.Object().Find<AmbientOcclusion>();
    return camera.HasDepthTexture && occlusion && occlusion->IsRunning() ? occlusion : nullptr;
}

// ClearTo is 0 for a camera that draws into a texture, whatever the stage's globals hold.
Shot ShotOf(const Camera& camera, const RenderTexture* shadowMap) {
    Stage& stage = MainStage();
    const LayerMask layers = camera.SeenLayers();
    const Sky* sky = SkyOf(camera);
    return {.View = camera.View(),
            .Renderers = SeenBy(camera),
            .Rooms = OnLayers(stage.Rooms, layers),
            .Projectors = OnLayers(stage.Projectors, layers),
            .SpriteMasks = OnLayers<SpriteMask, SpriteMask>(stage.SpriteMasks, layers),
            .Atmosphere = sky ? sky->Atmosphere.Get() : nullptr,
            .ShowsSky = sky && sky->IsDrawn,
            .IsSunMirrored = sky && sky->IsMirrored,
            .ClearColor = camera.ClearColor,
            .ShadowMap = shadowMap,
            .ShadowDistance = camera.ShadowDistance,
            .ShadowFit = camera.ShadowFit,
            .ClearTo = camera.DrawsOnScreen() ? stage.Globals.GetFloat("ClearTo") : 0};
}

/// A program takes a megabyte, so what no model with bones wears isn't made for them: floors and what lies on
/// them, lights, and effects, which are translucent and leave no stencil.
bool SuitsBones(const Material& material) {
    // Blending alone doesn't make an effect: a blended material with a stencil state of its own
    // still gets its programs for bones.
    const bool isEffect = material.Blend != Blend::Off && material.Stencil == StencilState();
    constexpr std::array without = {"ON_FLOOR", "NOOKS", "WATER", "MIRRORED", "TEXTURED", "HOLE",
                                    "WHOLE",    "SOFT",  "PAPER", "RIBBON",   "RIPPLED"};
    return !isEffect &&
           std::ranges::none_of(without, [&](const char* word) { return material.HasKeyword(word); });
}

/// Each look of effects is a program of its own, and none has no look.
bool IsForEffects(const Material& material) {
    return material.Shader && material.Shader->Name() == "Particle";
}

constexpr const char* FlatCopy = "SMOOTH_EDGES FLAT";
constexpr DrawState SmoothingState{.DepthTest = Compare::Less, .WritesDepth = true};

} // namespace

DrawingQuality DrawingQuality::For(const Gpu& gpu) {
    return gpu.IsSoftware() ? DrawingQuality{1, true, 1344} : DrawingQuality{4, false, 2048};
}

// Quality is declared before _display and so is set first, which is why it takes the parameter and
// not the member. The callback holds `this`, so the object must stay where it is. _drawing is
// declared last and goes first, before the canvases that the callback uses.
SceneDrawing::SceneDrawing(Display& display)
    : Quality(DrawingQuality::For(display.Gpu())), _display(display),
      _drawing(display.On(DrawStage::Cameras, [this](Gpu& gpu) { DrawCameras(gpu); })) {}

void SceneDrawing::DrawCameras(Gpu& gpu) {
    // A copy, so sorting leaves the stage's own order alone. Cameras of equal Order keep that
    // order.
    std::vector<Camera*> cameras = MainStage().Cameras.All();
    // Textures first, since the screen may show them.
    std::ranges::stable_sort(
        cameras, {}, [](const Camera* camera) { return std::pair(camera->DrawsOnScreen(), camera->Order); });
    auto coversScreen = [](const Camera* camera) { return camera->DrawsOnScreen() && IsOpaque(*camera); };
    for (auto camera = cameras.begin(); camera != cameras.end(); ++camera) {
        // A camera on the screen is skipped if a later one covers it. With orders 0, 1 and 2, of
        // which only 1 is opaque, 0 is skipped and 1 and 2 are drawn. Those that draw into
        // textures aren't skipped.
        if (!(*camera)->DrawsOnScreen() || std::none_of(camera + 1, cameras.end(), coversScreen))
            Draw(gpu, **camera);
    }
    // Drops the canvases that nobody asked for since the last sweep, then clears the marks for the
    // next frame. One that WarmUp made outlives the first sweep for that reason.
    std::erase_if(_canvases, [](auto& entry) { return !entry.second.IsUsed; });
    for (auto& [size, canvas] : _canvases)
        canvas.IsUsed = false;
    Model::FreeUnseenMeshes();
}

// References stay valid while other sizes are added, as a map doesn't move its entries, but only
// until the sweep in DrawCameras. Resizing at each call lets a change of Quality.Samples take
// effect.
RenderTexture& SceneDrawing::Canvas(glm::ivec2 size) {
    KeptCanvas& canvas = _canvases[{size.x, size.y}];
    canvas.IsUsed = true;
    canvas.Texture.Resize(size, Quality.Samples);
    return canvas.Texture;
}

const RenderTexture* SceneDrawing::ShadowMap() {
    _shadowMap.Resize(glm::ivec2(Quality.ShadowMapSize));
    return Quality.ShadowMapSize > 0 ? &_shadowMap : nullptr;
}

void SceneDrawing::Draw(Gpu& gpu, Camera& camera) {
    const RenderTexture& canvas =
        Canvas(glm::vec2(camera.Pixels()) * glm::clamp(camera.ResolutionScale, 0.1f, 2.f));
    gpu.SetTarget(&canvas);
    const bool hasDissolving = Paint(gpu, ShotOf(camera, ShadowMap()));

    // Copy asks OcclusionOf again and then reads _depth, so the depth has to be taken over before
    // the first Copy.
    const bool hasOcclusion = OcclusionOf(camera);
    if (hasOcclusion) {
        _depth.Resize(canvas.Size());
        gpu.CopyDepth(canvas, _depth);
    }
    // These words become the defines of the Copy program. With the edge filter, a scale of 0.5 and
    // something dissolving in an opaque picture, the first copy gets "SMOOTH_EDGES WOVEN " and the
    // last one none. Without the edge filter there is usually one copy, with "CRISP ".
    std::string filters = Quality.HasEdgeFilter ? "SMOOTH_EDGES " : "";
    if (hasDissolving && IsOpaque(camera)) filters += "WOVEN ";
    const RenderTexture* source = &canvas;
    if (canvas.Size() != camera.Pixels() && !filters.empty()) {
        // What is stretched first would have its steps stretched, too.
        _smoothed.Resize(canvas.Size());
        gpu.SetTarget(&_smoothed);
        // The exchange empties the filters, or the last copy would apply them a second time.
        Copy(gpu, camera, canvas, std::exchange(filters, ""), Blend::Off);
        source = &_smoothed;
    }
    // Without a card that would take too long, and the edge filter has made edges crisper.
    if (canvas.Size() != camera.Pixels() && !Quality.HasEdgeFilter) filters += "CRISP ";
    gpu.SetTarget(camera.TargetTexture());
    // Only a see-through camera on the screen is blended, over what earlier cameras left there. A
    // texture is overwritten, with its alpha.
    Copy(gpu, camera, *source, filters + (hasOcclusion ? "OCCLUSION" : ""),
         camera.DrawsOnScreen() && !IsOpaque(camera) ? Blend::Premultiplied : Blend::Off);
}

void SceneDrawing::Copy(Gpu& gpu, const Camera& camera, const RenderTexture& source,
                        const std::string& filters, Blend blend) {
    const AmbientOcclusion* occlusion = OcclusionOf(camera);
    auto cover = [&](const std::string& defines, const DrawState& state) {
        Program& copy = gpu.ProgramOf("Copy", defines);
        if (occlusion) {
            copy.Set("Depth", &_depth);
            copy.Set("Nearness", glm::vec2(1 / camera.Near, 1 / camera.Far));
            copy.Set("HalfSize", camera.View().HalfSizeAt(1));
            copy.Set("Reach", occlusion->Reach);
            copy.Set("Strength", occlusion->Strength);
        }
        copy.Set("Source", &source);
        copy.Set("Texel", 1.f / glm::vec2(source.Size()));
        // How much the camera's height exceeds the source's: 1080 from 540 gives 1, and 1080 from
        // 2160 gives 0 rather than -0.5.
        copy.Set("Growth", std::max(0.f, float(camera.Pixels().y) / float(source.Size().y) - 1));
        gpu.Cover(copy, state);
    };
    // The test looks at the beginning of the string, so Draw must put SMOOTH_EDGES before all
    // other words. With occlusion there is one pass, whatever the filters.
    if (occlusion || !filters.starts_with("SMOOTH_EDGES")) return cover(filters, {.Blend = blend});
    // Most of a picture is flat, and only copied. What costs more runs where nothing is yet.
    gpu.Clear();
    DrawState state = SmoothingState;
    state.Blend = blend;
    // The flat pass writes depth where it leaves a pixel, and the Less test then keeps the second
    // pass off those pixels.
    cover(FlatCopy, state);
    cover(filters, state);
}

void SceneDrawing::WarmUp() {
    // One model that has no bones and one that has some, with every material that suits it.
    SceneObject stand;
    stand.AddChild("Bone");
    std::array<Model, 2> models;
    models[0].Shapes.resize(1);
    models[1].Shapes.resize(2);
    models[1].Shapes[1].Bone = "Bone";
    Shot shot{.View = {.Position = {0, 0, -3}}, .ShowsSky = true, .ShadowMap = ShadowMap()};
    for (Model& model : models) {
        auto& renderer = stand.Add<MeshRenderer>();
        renderer.Model = &model;
        renderer.Materials = {renderer.SharedMaterial()};
        for (const std::string& path : Assets::PathsIn("Materials"))
            if (auto* material = Assets::Load<Material>(path);
                !IsForEffects(*material) && (&model == &models[0] || SuitsBones(*material)))
                renderer.Materials.push_back(material);
        shot.Renderers.push_back(&renderer);
    }
    // Goes up to Hoops, so a look that is added after it needs a new bound here. Each system emits
    // one particle, since without any it has no triangles to draw.
    for (int look = 0; look <= int(ParticleLook::Hoops); look++) {
        auto& effect = stand.Add<ParticleSystem>();
        effect.Look = ParticleLook(look);
        effect.Emit(1);
        shot.Renderers.push_back(&effect);
    }
    Gpu& gpu = _display.Gpu();
    gpu.SetTarget(&Canvas({16, 16}));
    for (float clearTo : {0.f, 10.f}) {
        shot.ClearTo = clearTo;
        Paint(gpu, shot);
    }
    gpu.SetTarget(nullptr);
    // The driver compiles once more for each kind of target, and nothing dissolves in the first frames.
    if (Quality.HasEdgeFilter)
        for (const char* pass : {FlatCopy, "SMOOTH_EDGES WOVEN "}) {
            // The defines are spelled just as Draw builds them, with the space at the end.
            Program& copy = gpu.ProgramOf("Copy", pass);
            copy.Set("Source", &Canvas({16, 16}));
            gpu.Cover(copy, SmoothingState);
        }
}

} // namespace Engine
