#include "presentation/world/slopes.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr float RunnerLength = 0.25f; // of its model
constexpr float CarpetWidth = 0.46f;  // on stairs, of that between the rails
constexpr float AboveSlope = 0.03f;   // a wedge isn't quite flat at its foot
constexpr float StepHeight = 0.2f;

class SlopeDresser : BlockShapes {
public:
    explicit SlopeDresser(const BlockShapes& block)
        : BlockShapes(block), _length(std::hypot(_size.x, _size.y)),
          _slope(glm::degrees(std::atan2(_size.y, _size.x))) {}

    void Dress() {
        if (_block.Is == LevelBlock::Kind::Stage)
            DressStage();
        else if (_block.Name.find("tairs") != std::string::npos) // Stairs, Pool stairs
            DressStairs();
        else
            DressRamp();
        if (_block.Is == LevelBlock::Kind::Ramp && _style.Colors.contains("slopePanel")) AddSidePanels();
    }

private:
    void DressRamp() {
        AddRails(_walls, {_length, 0.14f, 0.3f}, 0.1f, CapAt({}));
        if (_style.Runner) AddRunner(); // first, so that no slope is worked out below it
        Add(_walls, Form::Wedge, _size, {0, _size.y / 2, 0}, "slope").Bottom = "slopeFoot";
        // Where the slope runs out on the floor, its edge would be ragged.
        Add(_walls, Form::Box, {0.24f, 0.16f, _size.z + 0.1f}, {0.06f - _size.x / 2, 0, 0}, CapAt({}), 0.05f)
            .Rotation.z = _slope;
        // Bright, and a little higher than the floor above, so that one sees from afar where it ends.
        Add(_walls, Form::Box, {0.26f, 0.2f, _size.z - 0.5f}, {_size.x / 2 - 0.1f, _size.y - 0.065f, 0},
            "line", 0.03f)
            .Unlit = 0.6f;
        if (_style.Runner) return;
        for (float share : {-0.25f, 0.f, 0.25f})
            Add(_walls, Form::Quad, {0.16f, 0, _size.z - 1},
                {share * _size.x, (share + 0.5f) * _size.y + AboveSlope, 0}, "line")
                .Rotation.z = _slope;
    }

    /// Framed, on both sides, as far from all three edges.
    void AddSidePanels() {
        const float widest = (_size.x + _size.y - _length) / 2; // where nothing is left of them
        auto add = [&](float within, float proud, const char* color) {
            const float share = 1 - within / widest;
            const glm::vec2 size = share * glm::vec2(_size.x, _size.y);
            Add(_walls, Form::Wedge, {size.x, size.y, _size.z + 2 * proud},
                {_size.x / 2 - within - size.x / 2, within + size.y / 2, 0}, color);
        };
        add(0.2f, 0.03f, CapAt({}));
        add(0.29f, 0.05f, "slopePanel");
    }

    /// Along both sides, and so far within them.
    void AddRails(Model& model, glm::vec3 size, float within, const std::string& color, float unlit = 0) {
        for (float side : {-1.f, 1.f}) {
            ModelShape& rail = Add(model, Form::Box, size,
                                   {0, _size.y / 2 - 0.03f, side * (_size.z / 2 - within)}, color, 0.05f);
            rail.Rotation.z = _slope;
            rail.Unlit = unlit;
            if (unlit == 0 && _style.Colors.contains("piping")) AddPiping(model, size, side, within);
        }
    }

    /// Along the top and the sides of a rail, or it would be a plain slab.
    void AddPiping(Model& model, glm::vec3 rail, float side, float within) {
        const float up = rail.y / 2 + 0.006f, slope = glm::radians(_slope);
        const glm::vec3 middle(0, _size.y / 2 - 0.03f, side * (_size.z / 2 - within));
        auto add = [&](Form form, glm::vec3 size, glm::vec3 place) {
            ModelShape& line = Add(model, form, size, place, "piping");
            line.Bottom = "piping";
            line.Rotation.z = _slope;
            line.Unlit = 0.4f;
        };
        add(Form::Quad, {rail.x - 0.3f, 0, 0.08f},
            middle + up * glm::vec3(-std::sin(slope), std::cos(slope), 0));
        add(Form::Box, {rail.x - 0.1f, 0.05f, rail.z + 0.03f}, middle);
    }

    void AddRunner() {
        const float width = _size.z - 0.6f; // between the rails
        const int count = CountOf(_length, RunnerLength * width);
        for (int i = 0; i < count; i++) {
            const float share = (float(i) + 0.5f) / float(count);
            ModelShape& piece =
                AddModel(_walls, *_style.Runner, {(share - 0.5f) * _size.x, share * _size.y + AboveSlope, 0});
            piece.Scale = width;
            piece.Rotation.z = _slope;
            piece.On = "slope";
        }
    }

    /// Feet walk on the slope, which crosses each step in its middle.
    void DressStairs() {
        Model& stairs = _models.Shadowless; // or each step would have a dark band
        AddRails(stairs, {_length, 0.14f + StepHeight, 0.3f}, 0.1f, CapAt({}));
        // Steps end at boards of their own colour, bright also in the shade, or the rails would look like
        // saws.
        AddRails(stairs, {_length, 0.08f + StepHeight, 0.2f}, 0.25f, "slope", 0.35f);
        const bool isEdged = _style.Colors.contains("stepEdge");
        // Throws the shadow of all, from below the steps. Beside bright steps it is a wall that hides their
        // ends, so that one sees which part of the stairs is walked on.
        Add(_walls, Form::Wedge, _size + (isEdged ? glm::vec3(0.04f, 0, -0.04f) : glm::vec3(0, 0, -0.2f)),
            {0, _size.y / 2 - StepHeight, 0}, isEdged ? _wall : "slope");

        const int count = CountOf(_size.y, StepHeight);
        const float depth = _size.x / float(count);
        // Or stairs away from the sun would be stripes. Edged ones are ways, which have one colour all over.
        const float unlit = isEdged ? 0.9f : 0.35f;
        for (int i = 0; i < count; i++) {
            const float share = (float(i) + 0.5f) / float(count), height = share * _size.y;
            const float x = (share - 0.5f) * _size.x;
            // No higher than what is seen of it, which is dark at its foot.
            ModelShape& step = Add(stairs, Form::Box, {depth, 1.2f * StepHeight, _size.z - 0.1f},
                                   {x, height - 0.6f * StepHeight, 0}, "slope");
            step.Bottom = "slopeFoot";
            step.Unlit = unlit;
            if (isEdged) { // its top is brightest at its edge, and dark below the next step
                ModelShape& top =
                    Add(stairs, Form::Quad, {_size.z - 0.68f, 0, depth}, {x, height + 0.01f, 0}, "stepEdge");
                top.Bottom = "slope";
                top.Rotation.y -= 90;
                top.Unlit = unlit;
                top.On = "slope";
                continue;
            }
            if (_style.Runner) { // a carpet, below the lines, which are its rods
                const char* cap = CapAt({});
                Add(stairs, Form::Box, {depth + 0.03f, 1.2f * StepHeight, CarpetWidth * (_size.z - 0.6f)},
                    {x, height + 0.015f - 0.6f * StepHeight, 0}, cap)
                    .Bottom = cap;
            }
            // From below, steps would run into one another. The lines lean as the stairs do, so that they
            // fade where one looks down along these: there hardly more than dashes would be left between
            // them.
            constexpr float edge = 0.09f;
            ModelShape& line =
                Add(stairs, Form::Quad, {edge, 0, _size.z - 0.68f},
                    {x - depth / 2 + edge / 2 + 0.005f, height + 0.01f + edge / 2 * _size.y / _length, 0},
                    "slopeFoot");
            line.Rotation.z = _slope;
            line.On = "slope";
        }
    }

    /// Along an edge of the stage.
    void AddRod(glm::vec3 from, glm::vec3 to, float width) {
        constexpr float round = 0.035f;
        const glm::vec3 way = to - from;
        ModelShape& rod = Add(_models.Floors, Form::Box, {width, 0.08f, glm::length(way) + 2 * round},
                              (from + to) / 2.f, "line", round);
        rod.Bottom = "line";
        rod.Unlit = 0.5f; // or its thin sides would flicker
        rod.Rotation +=
            glm::degrees(glm::vec3(-std::asin(way.y / glm::length(way)), std::atan2(way.x, way.z), 0));
    }

    void DressStage() {
        const glm::vec2 foot(_size.x, _size.z);
        const Form form = _block.IsRound ? Form::Cylinder : Form::Box;
        ModelShape& slopes = Add(_models.Floors, form, _size, {0, _size.y / 2, 0}, "slope");
        slopes.Bottom = "slopeFoot";
        slopes.Taper.Scale = _block.TopSize / foot;
        AddTiles(_models.Floors, _block.TopSize, "tile", "tileDark");
        if (_block.IsRound) return;
        auto corner = [&](int index, float climbed) {
            const glm::vec2 half = glm::mix(foot, _block.TopSize, climbed) / 2.f;
            return glm::vec3(index & 2 ? -half.x : half.x, climbed * _size.y,
                             (index + 1) & 2 ? -half.y : half.y);
        };
        for (int i = 0; i < 4; i++) {
            AddRod(corner(i, 1), corner(i + 1, 1), 0.24f);
            AddRod(corner(i, 0.03f), corner(i, 1), 0.1f);
        }
    }

    const float _length, _slope; // of a ramp, in metres and degrees
};

} // namespace

void DressSlope(const BlockShapes& block) {
    SlopeDresser(block).Dress();
}

} // namespace Quarvel
