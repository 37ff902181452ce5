/*
 * Lays flat strips along the border between a platform's tiles and its sides, coloured by what
 * lies around them. For each side, CutsAlong gives the places where the colour may change, ColorAt
 * judges the middle of each stretch between them, and stretches of equal colour are joined into
 * one piece for AddPiece. Places are in the platform's own frame, with index 0 of a vec2 for x and
 * 1 for z, until ColorAt turns them into world places.
 */
#include "presentation/world/platform_edges.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

namespace {

constexpr float Drop = 0.5f; // from which on a floor ends there
constexpr float EdgeUnlit = 0.6f;

class EdgeDresser : BlockShapes {
public:
    explicit EdgeDresser(const BlockShapes& platform)
        : BlockShapes(platform), _half(_size.x / 2, _size.z / 2), _tiled(TiledSize(_block) / 2.f),
          _width(_half.x - _tiled.x) {}

    /// The long sides have the corners.
    void Dress() {
        for (float side : {-1.f, 1.f}) {
            DressSide(0, side, _half.x);
            DressSide(1, side, _tiled.y);
        }
    }

private:
    /// Pieces as long as they can be, of stone or like the tiles.
    void DressSide(int axis, float side, float reach) {
        glm::vec2 place;
        place[1 - axis] = side * (_half[1 - axis] - _width / 2);
        float from = -reach;
        std::string color;
        auto finish = [&](float to) {
            place[axis] = (from + to) / 2;
            if (!color.empty()) AddPiece(axis, place, to - from, color);
            from = to;
        };
        float last = -reach;
        for (float cut : CutsAlong(axis, reach)) {
            place[axis] = (last + cut) / 2;
            const std::string next = ColorAt(place);
            // The old piece ends at the last cut and not at this one, since the new colour holds
            // from there on. While the colour is empty, finish adds nothing and only moves the
            // start.
            if (next != color) finish(last);
            color = next;
            last = cut;
        }
        // Runs to reach itself, because CutsAlong leaves reach out when another cut lies within a
        // centimetre before it.
        finish(reach);
    }

    void AddPiece(int axis, glm::vec2 place, float length, const std::string& color) {
        glm::vec3 size(_width, 0, _width);
        size[2 * axis] = length;
        ModelShape& piece = Add(_models.Decks, Form::Quad, size, {place.x, _size.y + 0.015f, place.y}, color);
        piece.On = "deck";
        if (color != "edge") return;
        piece.Unlit = EdgeUnlit;
        if (_style.Colors.contains("seam")) AddSeams(axis, place, length);
    }

    /// Seams tell stones from light that falls there. They fade into these, so they are as bright.
    void AddSeams(int axis, glm::vec2 place, float length) {
        constexpr float seam = 0.05f, stone = 1.2f;
        const int count = CountOf(length, stone);
        auto add = [&](int along, glm::vec2 at, float reach) {
            glm::vec3 size(seam, 0, seam);
            size[2 * along] = reach;
            ModelShape& line = Add(_models.Decks, Form::Quad, size, {at.x, _size.y + 0.02f, at.y}, "seam");
            line.On = "edge";
            line.Unlit = EdgeUnlit;
        };
        // Each stone gets a line across its start and one along its inner side. Four stones over
        // 4.8 m start at -2.4, -1.2, 0 and 1.2 from the middle.
        for (int i = 0; i < count; i++) {
            glm::vec2 at = place;
            at[axis] += (float(i) / float(count) - 0.5f) * length;
            add(1 - axis, at, _width);
            at[axis] += length / float(count) / 2;
            // From the middle of the strip to where the tiles begin: with a width of 0.5, 4.75
            // becomes 4.5 and -4.75 becomes -4.5.
            at[1 - axis] -= glm::sign(at[1 - axis]) * _width / 2;
            add(axis, at, length / float(count));
        }
    }

    /// Where what lies around may begin or end, and stones with it.
    std::vector<float> CutsAlong(int axis, float reach) const {
        std::vector<float> all{reach}, apart;
        for (const LevelBlock& other : _blocks) {
            if (other.IsCover()) continue;
            for (float side : {-0.5f, 0.5f}) {
                const glm::vec3 corner = other.ToWorld(side * other.Size);
                const float edge = _block.ToLocal({corner.x, corner.z})[axis];
                // ColorAt looks a width to either side, so its answer can change that far before
                // and after a block's end too.
                for (float cut : {edge - _width, edge, edge + _width})
                    if (std::abs(cut) < reach) all.push_back(cut);
            }
        }
        std::ranges::sort(all);
        for (float cut : all)
            if (cut - (apart.empty() ? -reach : apart.back()) > 0.01f) apart.push_back(cut);
        return apart;
    }

    /// None where something stands upon it.
    std::string ColorAt(glm::vec2 place) const {
        const glm::vec3 world = _block.ToWorld({place.x, _size.y, place.y});
        for (const LevelBlock& other : _blocks)
            if (!other.IsCover() && other.Top() > world.y + 0.1f && other.DistanceTo({world.x, world.z}) == 0)
                return "";
        // The outermost points lie half a width beyond the side: with a half size of 5 and a width
        // of 0.5, the strip's middle is at 4.75 and they are at 5.25.
        for (float x : {-_width, 0.f, _width})
            for (float z : {-_width, 0.f, _width})
                if (EndsAt({world.x + x, world.z + z})) return "edge";
        const FloorArea* area = _style.AreaAt(world);
        return area ? area->Color : "deck";
    }

    /// Ramps go on from an edge.
    bool EndsAt(glm::vec2 place) const {
        // An empty optional is less than any height, so std::max keeps the highest floor. Where
        // there is none at all, nothing ends.
        std::optional<float> floor;
        for (const LevelBlock& other : _blocks) {
            if (other.Is == Border && other.DistanceTo(place) == 0) return false;
            if (other.Is != Ramp) floor = std::max(floor, other.FloorAt(place));
        }
        // With a top of 3, a floor at 2.4 makes an edge, but one at 2.5 does not.
        return floor && *floor < _block.Top() - Drop;
    }

    // These must stay declared before _width, which is computed from them.
    const glm::vec2 _half, _tiled; // from its middle
    const float _width;            // of what lies between
};

} // namespace

void DressEdges(const BlockShapes& platform) {
    EdgeDresser(platform).Dress();
}

} // namespace Quarvel
