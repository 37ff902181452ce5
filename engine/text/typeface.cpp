/*
 * Finds font files through fontconfig, shapes runs with HarfBuzz and draws glyphs with FreeType.
 * Both libraries open the same file and number its glyphs alike, so indices pass between them.
 * HarfBuzz answers in font units, which are divided by the units of an em; FreeType gives outlines
 * in 64ths of a pixel at PixelsPerEm. Draw makes distances of an outline by way of Contours and
 * SquaredDistances. Shape and Draw are const but reuse one buffer and one glyph slot, so calls on
 * a face must not overlap.
 */
#include "engine/text/typeface.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include <fontconfig/fontconfig.h>
#include <freetype/freetype.h>
#include <freetype/ftoutln.h>
#include <hb.h>

namespace Engine::Text {

namespace {

std::string FontFile(const std::string& patternText) {
    using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
    static const std::unique_ptr<FcConfig, decltype(&FcConfigDestroy)> config(FcInitLoadConfigAndFonts(),
                                                                              FcConfigDestroy);
    Pattern pattern(FcNameParse(reinterpret_cast<const FcChar8*>(patternText.c_str())), FcPatternDestroy);
    if (!pattern) throw std::runtime_error(patternText + " is no pattern for a font");
    // The shaper can't read the packed kind that is meant for the web.
    FcResult result;
    FcConfigSubstitute(config.get(), pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> fonts(
        FcFontSort(config.get(), pattern.get(), false, nullptr, &result), FcFontSetDestroy);
    // The fonts come best match first, so the first usable file is the nearest one.
    for (int i = 0; fonts && i < fonts->nfont; i++) {
        FcChar8* file = nullptr;
        FcBool hasOutlines = FcFalse;
        if (FcPatternGetString(fonts->fonts[i], FC_FILE, 0, &file) != FcResultMatch) continue;
        FcPatternGetBool(fonts->fonts[i], FC_OUTLINE, 0, &hasOutlines);
        std::string path = reinterpret_cast<const char*>(file);
        if (hasOutlines && (path.ends_with(".otf") || path.ends_with(".ttf") || path.ends_with(".ttc")))
            return path;
    }
    throw std::runtime_error("no font is installed");
}

/// A glyph's contours as short straight pieces, in pixels.
class Contours {
public:
    std::vector<std::pair<glm::vec2, glm::vec2>> Pieces;

    explicit Contours(FT_Outline& outline) {
        using Point = const FT_Vector*;
        // Move, line, quadratic and cubic curve, in FreeType's order. They return 0, as anything
        // else would stop the walk. FreeType itself closes a contour with a line.
        FT_Outline_Funcs steps{
            [](Point to, void* self) { return static_cast<Contours*>(self)->_pen = At(to), 0; },
            [](Point to, void* self) { return static_cast<Contours*>(self)->LineTo(At(to)), 0; },
            [](Point via, Point to, void* self) {
                auto& contours = *static_cast<Contours*>(self);
                // A quadratic curve equals the cubic one whose control points lie two thirds of
                // the way from each end to its own.
                contours.CurveTo(glm::mix(contours._pen, At(via), 2 / 3.f),
                                 glm::mix(At(to), At(via), 2 / 3.f), At(to));
                return 0;
            },
            [](Point a, Point b, Point to, void* self) {
                return static_cast<Contours*>(self)->CurveTo(At(a), At(b), At(to)), 0;
            }};
        FT_Outline_Decompose(&outline, &steps, this);
    }

private:
    static glm::vec2 At(const FT_Vector* point) { return glm::vec2(point->x, point->y) / 64.f; }
    void LineTo(glm::vec2 to) { Pieces.emplace_back(std::exchange(_pen, to), to); }
    void CurveTo(glm::vec2 a, glm::vec2 b, glm::vec2 to) {
        glm::vec2 from = _pen;
        // About one piece for 3 pixels between the ends: 12 pixels give 4 pieces, while 2 still
        // give 2 and 60 give 10.
        int count = std::clamp(static_cast<int>(glm::distance(from, to) / 3), 2, 10);
        for (int i = 1; i <= count; i++) {
            float t = static_cast<float>(i) / count, u = 1 - t;
            LineTo(u * u * u * from + 3 * u * u * t * a + 3 * u * t * t * b + t * t * t * to);
        }
    }

    glm::vec2 _pen{0};
};

/// The squared distance of each pixel's centre from the nearest piece, as far as it is within reach.
std::vector<float> SquaredDistances(const Contours& contours, glm::ivec2 size) {
    constexpr int reach = DistanceField::Reach;
    // A pixel that no piece comes near keeps 14 * 14 = 196, the distance at which the field ends.
    std::vector<float> nearest(size.x * size.y, reach * reach);
    for (auto [from, to] : contours.Pieces) {
        glm::ivec2 low = glm::max(glm::ivec2(glm::min(from, to)) - reach, 0);
        glm::ivec2 high = glm::min(glm::ivec2(glm::max(from, to)) + reach + 1, size);
        float wayX = to.x - from.x, wayY = to.y - from.y;
        // The lower bound keeps a piece without length from dividing by zero; it then counts as a
        // point.
        float perLength = 1 / std::max(wayX * wayX + wayY * wayY, 1e-6f);
        for (int y = low.y; y < high.y; y++) {
            for (int x = low.x; x < high.x; x++) {
                float dx = x + 0.5f - from.x, dy = y + 0.5f - from.y;
                // The nearest spot on the piece, 0 at its start and 1 at its end. For a piece from
                // (0, 0) to (10, 0) the pixel (12, 3) gives 1.25, cut to 1, and so a squared
                // distance of 2.5 * 2.5 + 3.5 * 3.5 = 18.5.
                float along = std::clamp((dx * wayX + dy * wayY) * perLength, 0.f, 1.f);
                dx -= along * wayX;
                dy -= along * wayY;
                float& known = nearest[y * size.x + x];
                known = std::min(known, dx * dx + dy * dy);
            }
        }
    }
    return nearest;
}

} // namespace

struct Typeface::Handles {
    FT_Library Library = nullptr;
    FT_Face Face = nullptr;
    hb_font_t* Shaper = nullptr;
    hb_buffer_t* Buffer = hb_buffer_create();
    float CapitalHeight = 0.7f;

    // Also runs when the constructor of Typeface throws, with some handles still null, which these
    // calls bear. Closing the library closes its face too.
    ~Handles() {
        hb_buffer_destroy(Buffer);
        hb_font_destroy(Shaper);
        FT_Done_FreeType(Library);
    }
};

const Typeface& Typeface::Find(const std::string& pattern) {
    // Never freed, so that faces outlast even other static objects. Two patterns that lead to one
    // file share one face.
    static auto& byPattern = *new std::map<std::string, const Typeface*>;
    static auto& byFile = *new std::map<std::string, std::unique_ptr<Typeface>>;
    const Typeface*& found = byPattern[pattern];
    if (!found) {
        std::string path = FontFile(pattern);
        std::unique_ptr<Typeface>& face = byFile[path];
        if (!face) face.reset(new Typeface(path));
        found = face.get();
    }
    return *found;
}

Typeface::Typeface(const std::string& file) : _handles(std::make_unique<Handles>()) {
    Handles& handles = *_handles;
    if (FT_Init_FreeType(&handles.Library) || FT_New_Face(handles.Library, file.c_str(), 0, &handles.Face))
        throw std::runtime_error("the font can't be read: " + file);
    FT_Set_Pixel_Sizes(handles.Face, 0, DistanceField::PixelsPerEm);

    hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
    hb_face_t* face = hb_face_create(blob, 0);
    handles.Shaper = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);

    hb_glyph_extents_t capital;
    // Without an H the 0.7 stays. Otherwise the bearing is the letter's top above the baseline:
    // 1456 of 2048 units give 0.71.
    if (GlyphOf('H') && hb_font_get_glyph_extents(handles.Shaper, GlyphOf('H'), &capital))
        handles.CapitalHeight = static_cast<float>(capital.y_bearing) / handles.Face->units_per_EM;
}

// Stands here because Handles is incomplete in the header, and unique_ptr must know it to delete
// it.
Typeface::~Typeface() = default;

std::uint32_t Typeface::GlyphOf(char32_t character) const {
    return FT_Get_Char_Index(_handles->Face, character);
}

std::uint32_t Typeface::GlyphNamed(const std::string& name) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_glyph_from_name(_handles->Shaper, name.c_str(), -1, &glyph) ? glyph : 0;
}

float Typeface::CapitalHeight() const {
    return _handles->CapitalHeight;
}

float Typeface::Middle() const {
    // The descender is negative below the baseline: 1900 and -500 of 2048 units give 0.34.
    return (_handles->Face->ascender + _handles->Face->descender) / 2.f / _handles->Face->units_per_EM;
}

std::vector<ShapedGlyph> Typeface::Shape(std::u32string_view run) const {
    // Ligatures can't be tracked apart, nor typed out letter by letter.
    static constexpr hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u}};
    hb_buffer_t* buffer = _handles->Buffer;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(run.data()), run.size(), 0, -1);
    // Clearing the buffer has reset the direction too. It is set before the guess, which fills in
    // only what is still open, such as the script.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(_handles->Shaper, buffer, features, std::size(features));

    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    float em = _handles->Face->units_per_EM;
    std::vector<ShapedGlyph> shaped;
    for (unsigned i = 0; i < count; i++) {
        // After shaping, codepoint holds a glyph index, and cluster the place in the run of the
        // character it came from.
        shaped.push_back({glyphs[i].codepoint, glyphs[i].cluster, places[i].x_advance / em,
                          glm::vec2(places[i].x_offset, places[i].y_offset) / em});
    }
    return shaped;
}

DistanceField Typeface::Draw(std::uint32_t glyph) const {
    constexpr int reach = DistanceField::Reach;
    DistanceField field;
    // Unhinted, so that the shape holds at all sizes, and without embedded bitmaps, which have no
    // outline. An error gives an empty field, like a space.
    if (FT_Load_Glyph(_handles->Face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return field;
    FT_Outline& outline = _handles->Face->glyph->outline;
    if (outline.n_points == 0) return field;
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // Shifting by 6 rounds down, also below zero. With xMin -10 and xMax 1300 the corner is at -1
    // - 14 = -15 and the width is 20 + 14 + 1 + 15 = 50.
    field.Corner = glm::ivec2(box.xMin >> 6, box.yMin >> 6) - reach;
    field.Size = glm::ivec2(box.xMax >> 6, box.yMax >> 6) + reach + 1 - field.Corner;
    FT_Outline_Translate(&outline, -64 * field.Corner.x, -64 * field.Corner.y);

    // How much of each pixel is covered tells inside from outside.
    field.Pixels.resize(field.Size.x * field.Size.y);
    // The negative pitch makes the first row in memory the lowest one, as in SquaredDistances.
    FT_Bitmap bitmap{.rows = static_cast<unsigned>(field.Size.y),
                     .width = static_cast<unsigned>(field.Size.x),
                     .pitch = -field.Size.x,
                     .buffer = field.Pixels.data(),
                     .num_grays = 256,
                     .pixel_mode = FT_PIXEL_MODE_GRAY};
    FT_Outline_Get_Bitmap(_handles->Library, &outline, &bitmap);

    std::vector<float> squared = SquaredDistances(Contours(outline), field.Size);
    for (std::size_t i = 0; i < squared.size(); i++) {
        std::uint8_t& pixel = field.Pixels[i];
        float inside = std::sqrt(squared[i]) * (pixel >= 128 ? 1 : -1);
        // Contours may overlap, and then some run through the inside.
        if (pixel == 255) inside = std::max(inside, 0.5f);
        // On the edge this gives 128, 7 pixels inside 192 and 14 outside 0; 14 inside would be
        // 256.5 and is cut to 255.
        pixel = static_cast<std::uint8_t>(std::clamp(128.5f + inside * 128 / reach, 0.f, 255.f));
    }
    return field;
}

} // namespace Engine::Text
