// Turns figures, glyphs and pictures into the quads of content/Shaders/Interface.glsl. Figures and glyphs
// share a batch; only another mask or picture needs a new one. What touches nothing that was drawn since an
// earlier batch of its kind still goes into that one.
#pragma once

#include "engine/graphics/gradient.h"
#include "engine/text/glyph_atlas.h"
#include "engine/ui/box.h"
#include "engine/ui/figure.h"

namespace Engine::Ui {

/// On the screen.
struct RoundBox {
    Ui::Box Box;
    glm::vec4 Radii{0};
    float Slant = 0; ///< of a mask: pixels to the right for each one upwards
    bool operator==(const RoundBox&) const = default;
};

/// Where the face of a bar ends: up to the second margin it has one colour, and behind that another. Border
/// and cells go on.
struct Margins {
    float First = 1e6f, Second = 1e6f; ///< x in the figure's space
    Color Between, Behind;
};

/// What an object has from those above it.
struct Surroundings {
    Affine ToScreen;
    float Alpha = 1;
    float Grey = 0;
    glm::vec4 Tint{1}; ///< of a graphic's material, for all that it draws
    Ui::Margins Margins;
    int SortingOrder = 0;
    bool TakesPointers = true;
    bool IsInteractable = true;
    Box Clip{glm::vec2(-1e6f), glm::vec2(1e6f)};
    RoundBox Mask; ///< the innermost one that is no plain box; empty without one
};

enum class FillMethod {
    None,
    Horizontal, ///< cut off
    Vertical,
    Radial,
    Bar, ///< it gets narrower and keeps its round ends
};
ENUM_NAMES(FillMethod, None, Horizontal, Vertical, Radial, Bar);

/// What a graphic adds to the things that it draws.
struct Brush {
    Color Tint; ///< its colour is for faces, not for borders; its opacity is for all
    const Engine::Gradient* Gradient = nullptr; ///< downwards, or to the right
    bool IsAdditive = false;
    FillMethod Fill = FillMethod::None;
    float Amount = 1;
    bool IsReversed = false; ///< from the right, from the top, or counter-clockwise
    float StartAngle = 0;    ///< in degrees, clockwise from the top
};

class Painter {
public:
    struct Vertex {
        glm::vec2 Position, Local; ///< in pixels: on the screen, and from the figure's middle
        glm::vec4 Shape;           ///< half width and height, border, lip; of a glyph: pixels a step, growth
        glm::vec4 Radii;
        glm::vec4 Kind;  ///< 0 box, 1 hexagon, 2 glyph; ring; softness; cell width
        glm::vec4 Wedge; ///< the normals of a radial fill's edges; of a glyph that fades: depth, its range
        glm::vec4 More;  ///< u, v; the wedge: 0 none, 1 narrow, -1 wide; grey
        std::uint32_t Face, Border, Lip;
        float Alpha;
    };
    struct Batch {
        Box Clip;
        RoundBox Mask;
        Ref<const Texture> Picture;
        std::vector<RoundBox> Holes;
        bool IsPlain = false; ///< nothing but a gradient
        bool IsAdditive = false;
        bool IsOneLayer = false; ///< glyphs that fade: of a text, each pixel is drawn once
        glm::vec4 Tint{1};
        bool operator==(const Batch&) const = default;
    };

    /// Where each pixel counts, the inside of large figures goes into batches that are cheaper to draw.
    void Begin(bool sparesPixels);
    /// After the last figure, before anybody asks for batches.
    void End();
    /// Boxes and points are in the space that these say.
    Surroundings Here;

    void DrawFigure(const Figure& figure, const Box& box, const Brush& brush);
    void DrawSprite(const Sprite& sprite, const Box& box, const Brush& brush);
    /// The figure gives the outline and the border.
    void DrawPicture(const Texture& texture, const Box& uv, const Figure& figure, const Box& box,
                     const Brush& brush);
    struct Glyph {
        const Text::Typeface* Face;
        std::uint32_t Index;
        glm::vec2 Origin;
        float Size;
        Color Top, Bottom; ///< it runs from the one to the other over its height
    };
    /// What lies beneath the faces of a text.
    struct Ink {
        float Outline = 0;
        Engine::Color Color;
        float Drop = 0; ///< so much lower stands a copy in the shadow's colour
        Engine::Color Shadow;
    };
    void DrawGlyphs(std::span<const Glyph> glyphs, const Ink& ink);
    void DrawWithHoles(const Box& box, Color color, std::vector<RoundBox> holes);
    /// Moves the point onto the nearest corner of a pixel, unless things are turned.
    glm::vec2 Snapped(glm::vec2 point) const;

    const std::vector<Vertex>& Vertices() const { return _vertices; }
    /// Quads (of four vertices each) as they are drawn.
    const std::vector<std::uint32_t>& Order() const { return _order; }
    /// Each with its end in that order.
    const std::vector<std::pair<Batch, int>>& Batches() const { return _batches; }
    const Text::GlyphAtlas& Atlas() const { return _atlas; }

private:
    struct Stroke;

    Stroke StrokeOf(const Figure& figure, const Box& box, const Brush& brush) const;
    void DrawSingle(const Figure& figure, const Box& box, const Brush& brush, const Texture* picture,
                    const Box& uv);
    void DrawIcon(const Figure& figure, const Box& box, const Brush& brush);
    void DrawSlices(const Sprite& sprite, const Box& box, const Brush& brush);
    enum class Layer { Shadow, Outline, Face };
    void DrawGlyph(const Glyph& glyph, const Ink& ink, Layer layer, bool fades);
    /// All of the stroke, or all but the inner box.
    void Cover(const Stroke& stroke, const Box& inner = {});
    void Patch(const Stroke& stroke, Box part);
    void Quad(const Stroke& stroke, const Box& part);
    int PlaceOf(const Batch& batch, const Box& quad);

    struct Placed {
        Box Reach; ///< on the screen
        int Batch;
    };
    std::vector<Vertex> _vertices;
    std::vector<Placed> _quads;
    std::vector<std::uint32_t> _order;
    std::vector<std::pair<Batch, int>> _batches; ///< until the end, each with the number of its first quad
    Text::GlyphAtlas _atlas;
    bool _sparesPixels = false;
    int _fadingTexts = 0;
};

} // namespace Engine::Ui
