/*
 * Draws the interface in two steps: Paint lets the visible graphics fill the painter with quads,
 * and Draw uploads them as one geometry and draws it batch by batch. Both share the painter, so
 * the order matters: Begin, then Here before each graphic draws, then End before vertices and
 * batches are read. A single sprite takes the same path into a texture of its own.
 */
#include "engine/ui/interface_renderer.h"

#include "engine/core/log.h"
#include "engine/ui/interface.h"
#include "engine/ui/look.h"

namespace Engine::Ui {

namespace {

constexpr std::size_t MostHoles = 8; ///< as in the shader
/// How far shadows, glows and spilling texts may reach beyond a rectangle that is out of sight, in units.
constexpr float Overhang = 200;

std::vector<glm::vec4> Uniforms(std::span<const RoundBox> boxes) {
    std::vector<glm::vec4> values;
    // Each box takes two vectors, centre with half size and then the radii, so eight boxes give
    // sixteen; further ones are dropped.
    for (const RoundBox& round : boxes.first(std::min(boxes.size(), MostHoles))) {
        values.emplace_back(round.Box.Center(), round.Box.Size() / 2.f);
        values.push_back(round.Radii);
    }
    return values;
}

void Apply(const Material& material, const SceneObject& object, Surroundings& here) {
    Color color = material.MainColor();
    // The colour is multiplied by its opacity: red at 0.5 becomes (0.5, 0, 0, 0.5). Additive
    // materials get an alpha of 0, so they add light without covering what is behind.
    here.Tint =
        glm::vec4(glm::vec3(glm::vec4(color)) * color.A, material.Blend == Blend::Additive ? 0 : color.A);
    here.Grey = std::max(here.Grey, material.GetFloat("_Grey"));
    auto margin = [&](ValueName name) {
        // Carries a margin from the parent's space into the object's: 50 at position 10 and scale
        // 2 becomes 20. Objects with a scale of zero don't get here, since Gather leaves them out.
        return (material.GetFloat(name) - object.LocalPosition.x) / object.LocalScale.x;
    };
    here.Margins = {margin("_Margin1"), margin("_Margin2"), material.GetColor("_Color2"),
                    material.GetColor("_Color3")};
}

} // namespace

InterfaceRenderer::InterfaceRenderer(Display& display)
    : _geometry({Attribute::Vec4, Attribute::Vec4, Attribute::Vec4, Attribute::Vec4, Attribute::Vec4,
                 Attribute::Vec4, Attribute::Color, Attribute::Color, Attribute::Color, Attribute::Float}) {
    _stages.push_back(display.On(DrawStage::Prepare, [](Gpu&) { MainInterface().Settle(); }));
    _stages.push_back(display.On(DrawStage::Interface, [this](Gpu& gpu) {
        Paint(gpu);
        Draw(gpu);
    }));
}

Picture InterfaceRenderer::Draw(Gpu& gpu, const Sprite& sprite, glm::ivec2 pixels) {
    const RenderTexture canvas(pixels);
    gpu.SetTarget(&canvas);
    gpu.Clear(Color::Clear);
    _painter.Begin(false);
    // The painter may still hold the surroundings of the last graphic painted, so they are reset
    // before the clip is set to the texture.
    _painter.Here = {};
    _painter.Here.Clip = {{}, pixels};
    _painter.DrawSprite(sprite, {{}, pixels}, {});
    Draw(gpu);
    Picture picture = gpu.ReadPixels();
    // The pixels are read before the target is reset, and it must be reset because the texture is
    // destroyed on return.
    gpu.SetTarget(nullptr);
    return picture;
}

void InterfaceRenderer::Paint(const Gpu& gpu) {
    Box screen{{}, gpu.TargetSize()};
    _painter.Begin(gpu.IsSoftware());
    for (const auto& [graphic, surroundings] : MainInterface().Graphics()) {
        // Transparent graphics can be in the list for the sake of pointers; there is nothing of
        // them to draw.
        if (surroundings.Alpha * graphic->Color.A <= 0) continue;
        _painter.Here = surroundings;
        _painter.Here.Clip = surroundings.Clip.Within(screen);
        if (graphic->Material) Apply(*graphic->Material, graphic->Object(), _painter.Here);
        // The box grows before it is mapped, so the overhang scales along: at a scale of 2 it is
        // 400 pixels.
        Box reach = surroundings.ToScreen.Bounds(graphic->GetRect().LocalBox().Grown(Overhang));
        if (graphic->IsBounded() && reach.Within(_painter.Here.Clip).IsEmpty()) continue;
        Log::Guard([&, graphic = graphic] { graphic->Draw(_painter); });
    }
}

void InterfaceRenderer::Draw(Gpu& gpu) {
    _painter.End();
    _indices.clear();
    // Each quad becomes two triangles over its four vertices: quad 2 gives 8, 9, 10 and 8, 10, 11.
    // Order sets the sequence without moving vertices.
    for (const std::uint32_t quad : _painter.Order())
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            _indices.push_back(4 * quad + corner);
    _geometry.Set(_painter.Vertices(), _indices);
    const auto& batches = _painter.Batches();
    // Only batches of one layer test and write depth, so without them the clear is spared.
    if (std::ranges::any_of(batches, [](const auto& batch) { return batch.first.IsOneLayer; })) gpu.Clear();
    int first = 0;
    // Each batch stores the quad after its last, and starts where the one before ended: ends of 3
    // and 7 mean quads 0 to 2 and 3 to 6.
    for (const auto& [batch, end] : batches)
        Draw(gpu, batch, std::exchange(first, end), end);
}

void InterfaceRenderer::Draw(Gpu& gpu, const Painter::Batch& batch, int firstQuad, int endQuad) {
    if (batch.Clip.IsEmpty()) return;
    bool isMasked = !batch.Mask.Box.IsEmpty();
    // The defines choose the shader variant, and the uniforms for masks and holes below are set
    // under the same conditions.
    std::string defines = batch.IsPlain ? "PLAIN" : batch.Picture ? "PICTURE" : "FIGURES";
    if (isMasked) defines += " MASKED";
    if (!batch.Holes.empty()) defines += " HOLES";
    if (batch.IsOneLayer) defines += " ONE_LAYER";

    Program& program = gpu.ProgramOf("Interface", defines);
    program.Set("ScreenSize", glm::vec2(gpu.TargetSize()));
    program.Set("GreyDark", MainLook().GreyDark);
    program.Set("GreyLight", MainLook().GreyLight);
    program.Set("Picture", batch.Picture ? batch.Picture.Get() : &_painter.Atlas().Texture());
    program.Set("IsStraight", batch.Picture && !batch.Picture->IsPremultiplied() ? 1.f : 0.f);
    // An additive batch loses its alpha here, so one premultiplied blend state serves both kinds.
    program.Set("Tint", batch.Tint * glm::vec4(1, 1, 1, batch.IsAdditive ? 0 : 1));
    if (isMasked) {
        program.Set("Mask", Uniforms({&batch.Mask, 1}));
        program.Set("MaskSlant", batch.Mask.Slant);
    }
    if (!batch.Holes.empty()) {
        program.Set("Holes", Uniforms(batch.Holes));
        program.Set("HoleCount", static_cast<float>(std::min(batch.Holes.size(), MostHoles)));
    }
    // Both edges are rounded before the size is taken, so clips that share an edge still meet:
    // 10.4 to 20.6 becomes 10 to 21, 11 pixels wide.
    glm::ivec2 min = glm::round(batch.Clip.Min), max = glm::round(batch.Clip.Max);
    // In a batch of one layer, Less rejects a fragment at a depth already written, so overlapping
    // quads of equal depth don't blend twice.
    gpu.Draw(program, _geometry,
             {.Blend = Blend::Premultiplied,
              .DepthTest = batch.IsOneLayer ? Compare::Less : Compare::Always,
              .WritesDepth = batch.IsOneLayer,
              .Scissor = glm::ivec4(min, max - min)},
             {firstQuad * 6, (endQuad - firstQuad) * 6});
}

} // namespace Engine::Ui
