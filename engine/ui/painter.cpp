/*
 * Turns figures, sprites and glyphs into quads of four vertices, sorted into batches. The drawing
 * methods describe each pass as a Stroke; Cover and Patch cut its reach into parts, and Quad
 * writes the vertices and asks PlaceOf for a batch. Here carries the transform, clip, alpha and
 * tint that apply at the moment; DrawSprite and DrawIcon change it and put it back. Begin empties
 * the lists, and End orders the quads by batch, after which nothing may be drawn until the next
 * Begin.
 */
#include "engine/ui/painter.h"

#include <cmath>

#include "engine/ui/look.h"

namespace Engine::Ui {

/// One pass over a figure: its glow, its shadow or itself.
struct Painter::Stroke {
    Ui::Box Box;   ///< of the figure
    Ui::Box Reach; ///< all that may be touched
    Ui::Box Uv{{0, 0}, {1, 1}};
    float Scale = 1, Slant = 0;
    Color Top, Bottom;
    bool IsAcross = false;
    const Engine::Gradient* Gradient = nullptr;
    Vertex Shared{};
    Painter::Batch Batch;

    // Leaves a silhouette in one colour, without border, lip or cells, for glows and shadows.
    void Flatten(Color color) {
        Top = Bottom = color;
        Gradient = nullptr;
        Shared.Shape.z = Shared.Shape.w = Shared.Kind.w = 0;
    }
};

namespace {

/// Below this many pixels a batch of its own costs more than it saves.
constexpr float LargeArea = 150 * 150;
/// From here on it is worth three more quads to leave out what lies below a figure.
constexpr float WorthSparing = 25 * 25;

Box Filled(Box box, Box reach, const Brush& brush) {
    if (brush.Amount >= 1 || (brush.Fill != FillMethod::Horizontal && brush.Fill != FillMethod::Vertical))
        return reach;
    int axis = brush.Fill == FillMethod::Horizontal ? X : Y;
    // Only the reach is cut, so gradient and corners stay where the full box has them: of 200
    // units at 0.25, the first 50 are touched.
    float length = box.Size()[axis] * brush.Amount;
    brush.IsReversed ? reach.Min[axis] = box.Max[axis] - length : reach.Max[axis] = box.Min[axis] + length;
    return reach;
}

Box Narrowed(Box box, const Brush& brush) {
    if (brush.Fill != FillMethod::Bar) return box;
    // At least as wide as it is high, so that round ends keep their shape: 200 by 20 at 0.05 gives
    // 20 instead of 10.
    float width = std::min(std::max(box.Size().x * brush.Amount, box.Size().y), box.Size().x);
    brush.IsReversed ? box.Min.x = box.Max.x - width : box.Max.x = box.Min.x + width;
    return box;
}

Color Tinted(Color color, const Brush& brush) {
    // The tint's alpha is left out here, as StrokeOf and DrawIcon apply it to the whole; otherwise
    // it would count twice.
    return color * brush.Tint.WithAlpha(1);
}

/// Of a wedge that isn't wide, only the halves and quarters around its middle that it can reach.
void Narrow(Box& reach, glm::vec2 middle, glm::vec2 from, glm::vec2 to, float pixel) {
    // Angles run clockwise from the top. From 10 to 70 degrees both ends point up and right, so
    // the upper right quarter remains, with one pixel more across the middle.
    for (int axis : {X, Y}) {
        if (std::min(from[axis], to[axis]) >= 0) reach.Min[axis] = middle[axis] - pixel;
        if (std::max(from[axis], to[axis]) <= 0) reach.Max[axis] = middle[axis] + pixel;
    }
}

Color ShadowOf(const Figure& figure) {
    return figure.ShadowColor.value_or(MainLook().Ink.WithAlpha(1 / 3.f));
}

} // namespace

void Painter::Begin(bool sparesPixels) {
    _sparesPixels = sparesPixels;
    _vertices.clear();
    _quads.clear();
    _batches.clear();
    _fadingTexts = 0;
    _atlas.MakeRoom();
}

void Painter::End() {
    // While drawing, the second value held the number of quads at the batch's creation, for
    // PlaceOf. From here it is a count, then the batch's first place in _order, and at last its
    // end: counts of 2 and 3 become 0 and 2, then 2 and 5. Quads within a batch keep their order.
    for (auto& [batch, end] : _batches)
        end = 0;
    for (const Placed& quad : _quads)
        _batches[quad.Batch].second++;
    int first = 0;
    for (auto& [batch, end] : _batches)
        first += std::exchange(end, first);
    _order.resize(_quads.size());
    for (std::uint32_t i = 0; i < _quads.size(); i++)
        _order[_batches[_quads[i].Batch].second++] = i;
}

glm::vec2 Painter::Snapped(glm::vec2 point) const {
    return Here.ToScreen.IsUpright() ? Here.ToScreen.Back(glm::round(Here.ToScreen(point))) : point;
}

// ---- figures

Painter::Stroke Painter::StrokeOf(const Figure& figure, const Box& box, const Brush& brush) const {
    float scale = Here.ToScreen.Scale();
    Stroke stroke{
        .Box = box,
        .Reach = Filled(box, box.Grown(1 / scale), brush),
        .Scale = scale,
        .Slant = std::tan(glm::radians(figure.Slant)),
        .Top = Tinted(figure.Top, brush),
        .Bottom = Tinted(figure.Bottom.value_or(figure.Top), brush),
        .IsAcross = figure.IsAcross,
        .Gradient = brush.Gradient,
        .Batch = {.Clip = Here.Clip, .Mask = Here.Mask, .IsAdditive = brush.IsAdditive, .Tint = Here.Tint}};
    Vertex& shared = stroke.Shared;
    shared.Shape = glm::vec4(box.Size() / 2.f, figure.Border, figure.LipHeight) * scale;
    shared.Radii = figure.Radii(box.Size()) * scale;
    shared.Kind = {figure.Form == Form::Hexagon, figure.Ring * scale, 0, figure.CellWidth * scale};
    shared.More.w = Here.Grey;
    shared.Border = figure.BorderColor.value_or(MainLook().Ink).Packed();
    shared.Lip = Tinted(figure.Lip, brush).Packed();
    shared.Alpha = Here.Alpha * brush.Tint.A;
    if (brush.Fill == FillMethod::Radial && brush.Amount < 1) {
        float sweep = brush.Amount * 360;
        float from = glm::radians(brush.StartAngle - (brush.IsReversed ? sweep : 0)),
              to = from + glm::radians(sweep);
        // Each pair is the inward normal of one edge: a point, seen from the middle, is on the
        // inner side when its dot product with the pair is positive. From 0 to 90 degrees the
        // pairs are about (1, 0) and (0, 1). Up to a half, a point has to pass both edges; beyond
        // it, either is enough, which the sign in More.z tells apart.
        shared.Wedge = {std::cos(from), -std::sin(from), -std::cos(to), std::sin(to)};
        shared.More.z = sweep > 180 ? -1 : 1;
        if (sweep < 180) { // the ends of a half don't say which half it is
            Narrow(stroke.Reach, box.Center(), {std::sin(from), std::cos(from)}, {std::sin(to), std::cos(to)},
                   1 / scale);
        }
    }
    return stroke;
}

void Painter::DrawFigure(const Figure& figure, const Box& box, const Brush& brush) {
    if (figure.Glyph.Face) return DrawIcon(figure, box, brush);
    if (figure.StripeWidth < 1) return DrawSingle(figure, box, brush, nullptr, {});

    // Neighbours share their border.
    int count = std::max(1, static_cast<int>(std::round(box.Size().x / figure.StripeWidth)));
    // Each stripe is one border wider than its step: 104 units with StripeWidth 20 and Border 4
    // make 5 steps of 20, and the last stripe runs from 80 to 104.
    float width = (box.Size().x - figure.Border) / count;
    Figure stripe = figure;
    for (int i = 0; i < count; i++) {
        stripe.Top = i % 2 == 0 ? figure.Top : figure.OtherTop;
        stripe.Bottom = i % 2 == 0 ? figure.Bottom : figure.OtherBottom;
        float left = box.Min.x + i * width;
        DrawSingle(stripe, {{left, box.Min.y}, {left + width + figure.Border, box.Max.y}}, brush, nullptr,
                   {});
    }
}

void Painter::DrawPicture(const Texture& texture, const Box& uv, const Figure& figure, const Box& box,
                          const Brush& brush) {
    DrawSingle(figure, box, brush, &texture, uv);
}

void Painter::DrawSingle(const Figure& figure, const Box& whole, const Brush& brush, const Texture* picture,
                         const Box& uv) {
    if (whole.IsEmpty() || (brush.Fill != FillMethod::None && brush.Amount <= 0)) return;
    Box box = Narrowed(whole, brush);
    box = {Snapped(box.Min), Snapped(box.Max)};
    Stroke body = StrokeOf(figure, box, brush);

    const bool isBox = body.Shared.Kind == glm::vec4(0) && body.Shared.More.z == 0 && !picture;
    auto orNone = [&](const Box& part, float leastPixels) {
        const glm::vec2 pixels = part.Size() * body.Scale;
        return isBox && !part.IsEmpty() && pixels.x * pixels.y > leastPixels ? part : Box{};
    };
    // Within this box nothing is seen of corners, border and lip.
    const glm::vec4 radii = figure.Radii(box.Size());
    // A round corner of radius r leaves free a box inset by r * (1 - 1/√2), about 0.293 r, which
    // 0.3 rounds up. For a radius of 20 that is 6 units, plus one pixel.
    const float corner = 0.3f * std::max({radii.x, radii.y, radii.z, radii.w}) + 1 / body.Scale;
    Box inner = orNone(box.Grown(-(corner + figure.Border + figure.LipHeight)), LargeArea);
    // And within this one nothing of what lies below.
    Box hidden;
    const float edge = figure.Border > 0 ? Color::Unpack(body.Shared.Border).A : 1,
                lip = figure.LipHeight > 0 ? Color::Unpack(body.Shared.Lip).A : 1;
    // One translucent part would let glow or shadow show through, so all have to be opaque, and
    // the margins with their other colours must not begin within the figure. A slanted shadow
    // leans around its own, lower middle and so lies Slant * Shadow to the side; the hidden box
    // shrinks by that too.
    if (std::min({body.Top.A, body.Bottom.A, edge, lip, body.Shared.Alpha}) == 1 && !brush.Gradient &&
        Here.Margins.First >= body.Reach.Max.x)
        hidden = orNone(box.Within(body.Reach).Grown(-(corner + std::abs(body.Slant * figure.Shadow))),
                        WorthSparing);

    if (figure.Glow > 0) {
        Stroke glow = body;
        glow.Flatten(figure.GlowColor);
        glow.Reach = box.Grown(figure.Glow);
        glow.Shared.Kind.z = figure.Glow * body.Scale;
        Cover(glow, hidden);
    }
    if (figure.Shadow != 0) {
        Stroke shadow = body;
        shadow.Flatten(ShadowOf(figure));
        shadow.Box = box.Moved({0, -figure.Shadow});
        shadow.Reach = body.Reach.Moved({0, -figure.Shadow});
        Cover(shadow, hidden);
    }
    if (picture) {
        body.Batch.Picture = picture;
        body.Uv = uv;
    }
    bool isHollow = body.Top.A == 0 && body.Bottom.A == 0;
    // Hollow figures leave out their interior even if pixels aren't spared, since it has no face
    // to show. For others an empty inner makes Cover draw the figure in one go.
    if (!_sparesPixels && !isHollow) inner = {};
    const auto& [first, second, between, behind] = Here.Margins;
    // Up to three bands from left to right: with margins at 60 and 80, a reach of 0 to 100 is
    // drawn from 0 to 60 in the figure's own colours, from 60 to 80 in the second colour and from
    // there in the third. The 1e6 stands for no limit.
    const std::pair<float, std::optional<Color>> faces[] = {{first, {}}, {second, between}, {1e6f, behind}};
    const float end = body.Reach.Max.x;
    for (float from = body.Reach.Min.x; const auto& [to, color] : faces) {
        if (from >= end) break;
        Stroke part = body;
        part.Reach.Min.x = from;
        part.Reach.Max.x = from = std::clamp(to, from, end);
        if (color) part.Top = part.Bottom = Tinted(*color, brush);
        Cover(part, inner);
        part.Batch.IsPlain = true;
        if (!isHollow) Patch(part, inner);
    }
}

void Painter::DrawWithHoles(const Box& box, Color color, std::vector<RoundBox> holes) {
    Stroke stroke = StrokeOf({}, box, {.Tint = color});
    stroke.Batch.IsPlain = true;
    stroke.Batch.Holes = std::move(holes);
    Patch(stroke, box);
}

// ---- sprites

void Painter::DrawSprite(const Sprite& sprite, const Box& box, const Brush& brush) {
    if (sprite.Texture) return DrawSlices(sprite, box, brush);
    float scale = std::min(box.Size().x / sprite.Size.x, box.Size().y / sprite.Size.y);
    if (!(scale > 0)) return;
    const Surroundings outer = Here;
    Brush whole = brush;
    if (brush.Fill == FillMethod::Horizontal || brush.Fill == FillMethod::Vertical) {
        // Layers have boxes of their own, so a straight fill can't be applied to each; the clip
        // cuts the whole sprite instead. The three sides that don't cut are moved 10000 units out.
        Here.Clip = Here.Clip.Within(Here.ToScreen.Bounds(Filled(box, box.Grown(1e4f), brush)));
        whole.Fill = FillMethod::None;
    }
    for (const SpriteLayer& layer : sprite.Layers) {
        glm::vec2 right =
            scale * glm::vec2(std::cos(glm::radians(layer.Turn)), std::sin(glm::radians(layer.Turn)));
        Here.ToScreen = outer.ToScreen * Affine{right, {-right.y, right.x}, box.Center() + layer.At * scale};
        Box place = Box::Around({}, layer.Size.value_or(sprite.Size));
        layer.Sprite ? DrawSprite(*layer.Sprite, place, whole) : DrawFigure(layer, place, whole);
    }
    Here = outer;
}

void Painter::DrawSlices(const Sprite& sprite, const Box& box, const Brush& brush) {
    Stroke stroke = StrokeOf({}, box, brush);
    stroke.Batch.Picture = sprite.Texture.Get();
    glm::vec2 low(sprite.Slices.x, sprite.Slices.w), high(sprite.Slices.z, sprite.Slices.y),
        pixels = sprite.NativeSize();
    // Slices larger than the box shrink together: 30 + 30 in a width of 40 become 20 each. The
    // lower limit of 1 avoids a division by zero.
    glm::vec2 squeeze = glm::min(box.Size() / glm::max(low + high, 1.f), 1.f);
    const glm::vec2 cuts[] = {box.Min, box.Min + low * squeeze, box.Max - high * squeeze, box.Max};
    const glm::vec2 uvs[] = {glm::vec2(0), low / pixels, 1.f - high / pixels, glm::vec2(1)};
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++) {
            Box part{{cuts[column].x, cuts[row].y}, {cuts[column + 1].x, cuts[row + 1].y}};
            if (part.IsEmpty()) continue;
            // What the whole box would show if it were stretched like this part.
            glm::vec2 first(uvs[column].x, uvs[row].y), last(uvs[column + 1].x, uvs[row + 1].y);
            glm::vec2 perUnit = (last - first) / part.Size();
            // Quad spreads Uv over the whole box. A part from 0 to 10 of 100 that shows 0 to 0.25
            // therefore needs 0 to 2.5, as a tenth of that is 0.25.
            stroke.Uv = {first + (box.Min - part.Min) * perUnit, last + (box.Max - part.Max) * perUnit};
            Patch(stroke, part);
        }
    }
}

// ---- glyphs

void Painter::DrawIcon(const Figure& figure, const Box& box, const Brush& brush) {
    const Text::Typeface& face = *figure.Glyph.Face;
    const float size = std::min(box.Size().x, box.Size().y);
    const Surroundings outer = Here;
    // DrawGlyph takes its alpha from Here alone, so the tint's goes there until the end.
    Here.Alpha *= brush.Tint.A;
    const Glyph icon{.Face = &face,
                     .Index = figure.Glyph.Index,
                     .Origin = box.Center() - size * glm::vec2(0.5f, face.Middle()),
                     .Size = size,
                     .Top = Tinted(figure.Top, brush),
                     .Bottom = Tinted(figure.Bottom.value_or(figure.Top), brush)};
    DrawGlyphs({&icon, 1}, {.Outline = figure.Border,
                            .Color = figure.BorderColor.value_or(MainLook().Ink),
                            .Drop = figure.Shadow,
                            .Shadow = ShadowOf(figure)});
    Here = outer;
}

void Painter::DrawGlyphs(std::span<const Glyph> glyphs, const Ink& ink) {
    // All outlines lie beneath all faces, or they would cut into the neighbours. Of a text that one sees
    // through, what lies beneath would show: that is drawn from the top, and only where nothing is yet.
    std::vector<Layer> layers;
    if (ink.Drop != 0) layers.push_back(Layer::Shadow);
    if (ink.Outline > 0) layers.push_back(Layer::Outline);
    layers.push_back(Layer::Face);
    const bool fades = Here.Alpha < 1 && layers.size() > 1;
    if (fades) {
        std::ranges::reverse(layers);
        _fadingTexts++;
    }
    for (const Layer layer : layers)
        for (const Glyph& glyph : glyphs)
            DrawGlyph(glyph, ink, layer, fades);
}

void Painter::DrawGlyph(const Glyph& glyph, const Ink& ink, Layer layer, bool fades) {
    using Field = Text::DistanceField;
    const Text::GlyphAtlas::Entry& entry = _atlas.Find(*glyph.Face, glyph.Index);
    const glm::vec2 origin = glyph.Origin - glm::vec2(0, layer == Layer::Shadow ? ink.Drop : 0);
    const bool isFace = layer == Layer::Face;
    const Color beneath = layer == Layer::Shadow ? ink.Shadow : ink.Color;
    Stroke stroke{.Box = {origin + entry.Min * glyph.Size, origin + entry.Max * glyph.Size},
                  .Uv = {entry.UvMin, entry.UvMax},
                  .Scale = Here.ToScreen.Scale(),
                  .Top = isFace ? glyph.Top : beneath,
                  .Bottom = isFace ? glyph.Bottom : beneath,
                  .Batch = {.Clip = Here.Clip, .Mask = Here.Mask, .IsOneLayer = fades, .Tint = Here.Tint}};
    if (stroke.Box.IsEmpty()) return;
    const float reach = glyph.Size * Field::Reach / Field::PixelsPerEm, pixel = 1 / stroke.Scale;
    // An outline can't go beyond the distance field, less 0.6 pixels: with a reach of 4 units and
    // pixels of 0.5, it ends at 3.7.
    const float outline = std::min(ink.Outline, std::max(reach - 0.6f * pixel, 0.f)),
                growth = isFace ? 0 : outline;
    Vertex& shared = stroke.Shared;
    shared.Shape = glm::vec4(2 * reach, growth, 0, 0) * stroke.Scale;
    shared.Kind.x = 2;
    shared.More.w = Here.Grey;
    shared.Alpha = Here.Alpha;
    if (fades) {
        constexpr float room = 1.f / 4096; // in depth, for a text
        // A face gets half a room less depth than its outline and shadow, and each later text a
        // whole room less than the one before. For the first text that is 1 - 1.5 / 4096 against 1
        // - 1 / 4096. Smaller lies in front, so an outline drawn after its face shows only beside
        // it.
        shared.Wedge = {1 - room * (static_cast<float>(_fadingTexts) + (isFace ? 0.5f : 0)), 0.4f * room, 0,
                        0};
        if (isFace) {
            // At its edge, a face is mixed with the outline that won't be drawn there.
            shared.Shape.y = shared.Shape.z = outline * stroke.Scale;
            shared.Border = ink.Color.Packed();
        }
    }
    // Trims the margin that this layer doesn't need: with a reach of 4, no growth and a pixel of
    // 0.5, each side loses 3.5. It has to be Quad, because this stroke has no Reach set and Patch
    // would find nothing to draw.
    Quad(stroke, stroke.Box.Grown(std::min(growth + pixel - reach, 0.f)));
}

// ---- quads

void Painter::Cover(const Stroke& stroke, const Box& inner) {
    const Box& all = stroke.Reach;
    if (inner.IsEmpty()) return Patch(stroke, all);
    // Four strips that don't overlap, or translucent colours would be laid on twice: full width
    // below and above, then left and right between them. Patch clips them to the reach, so inner
    // may stick out of it, as it can for the bands in DrawSingle.
    Patch(stroke, {all.Min, {all.Max.x, inner.Min.y}});
    Patch(stroke, {{all.Min.x, inner.Max.y}, all.Max});
    Patch(stroke, {{all.Min.x, inner.Min.y}, {inner.Min.x, inner.Max.y}});
    Patch(stroke, {{inner.Max.x, inner.Min.y}, {all.Max.x, inner.Max.y}});
}

void Painter::Patch(const Stroke& stroke, Box part) {
    part = part.Within(stroke.Reach);
    if (part.IsEmpty()) return;
    if (!stroke.Gradient) return Quad(stroke, part);

    // Corners have colours, so a gradient is cut into bands at its keys.
    int axis = stroke.IsAcross ? X : Y;
    std::vector<float> cuts{part.Min[axis], part.Max[axis]};
    auto cutAt = [&](float time) {
        // Time 0 is at the top, where Y is largest; Quad reckons the same way, and the two must
        // agree.
        float at = glm::mix(stroke.Box.Min[axis], stroke.Box.Max[axis], stroke.IsAcross ? time : 1 - time);
        if (at > part.Min[axis] && at < part.Max[axis]) cuts.push_back(at);
    };
    for (const GradientColorKey& key : stroke.Gradient->ColorKeys)
        cutAt(key.Time);
    for (const GradientAlphaKey& key : stroke.Gradient->AlphaKeys)
        cutAt(key.Time);
    std::ranges::sort(cuts);
    for (std::size_t i = 1; i < cuts.size(); i++) {
        part.Min[axis] = cuts[i - 1];
        part.Max[axis] = cuts[i];
        if (!part.IsEmpty()) Quad(stroke, part);
    }
}

void Painter::Quad(const Stroke& stroke, const Box& part) {
    glm::vec2 middle = stroke.Box.Center(), size = stroke.Box.Size();
    for (glm::vec2 corner : {part.Min, {part.Min.x, part.Max.y}, part.Max, {part.Max.x, part.Min.y}}) {
        glm::vec2 local = corner - middle, share = local / size + 0.5f;
        float time = stroke.IsAcross ? share.x : 1 - share.y;
        Color color = Color::Lerp(stroke.Top, stroke.Bottom, time);
        if (stroke.Gradient) color = color * stroke.Gradient->Evaluate(time);

        Vertex& vertex = _vertices.emplace_back(stroke.Shared);
        // The slant moves only the position, by the height above the middle. Local stays upright,
        // so it still matches the unslanted box.
        vertex.Position = Here.ToScreen({corner.x + local.y * stroke.Slant, corner.y});
        vertex.Local = local * stroke.Scale;
        vertex.More.x = glm::mix(stroke.Uv.Min.x, stroke.Uv.Max.x, share.x);
        vertex.More.y = glm::mix(stroke.Uv.Min.y, stroke.Uv.Max.y, share.y);
        vertex.Face = color.Packed();
    }
    const std::span corners = std::span(_vertices).last(4);
    Box reach{corners[0].Position, corners[0].Position};
    for (const Vertex& corner : corners)
        reach = {glm::min(reach.Min, corner.Position), glm::max(reach.Max, corner.Position)};
    // Of a wide row of stripes beside the screen, each would be a batch.
    if (reach.Within(stroke.Batch.Clip).IsEmpty()) return _vertices.resize(_vertices.size() - 4);
    // Quad i owns the vertices 4i to 4i + 3, which is why a quad outside the clip takes its four
    // back.
    _quads.push_back({reach, PlaceOf(stroke.Batch, reach)});
}

int Painter::PlaceOf(const Batch& batch, const Box& quad) {
    int place = static_cast<int>(_batches.size()) - 1;
    while (place >= 0 && _batches[place].first != batch)
        place--;
    // Joining an older batch draws the quad before everything in later batches, so none of their
    // quads may overlap it. Quads from before the next batch began can't belong to a later one: if
    // it began at quad 12, the check starts there.
    if (place >= 0) {
        if (place + 1 == std::ssize(_batches)) return place;
        auto covers = [&](const Placed& later) {
            return later.Batch > place && !later.Reach.Within(quad).IsEmpty();
        };
        if (std::none_of(_quads.begin() + _batches[place + 1].second, _quads.end(), covers)) return place;
    }
    // The new quad isn't in the list yet, so this size is the index it will get.
    _batches.emplace_back(batch, static_cast<int>(_quads.size()));
    return static_cast<int>(_batches.size()) - 1;
}

} // namespace Engine::Ui
