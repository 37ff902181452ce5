#include "presentation/world/block_shapes.h"

namespace Quarvel {

using namespace Engine;
using enum LevelBlock::Kind;

/// What lies outside may differ from cover.
static std::string WallOf(const LevelBlock& block, const LevelStyle& style) {
    return block.Is == Border && style.Colors.contains("border") ? "border" : "wall";
}

BlockShapes::BlockShapes(std::size_t number, const std::vector<LevelBlock>& blocks, const LevelStyle& style,
                         LevelModels& models)
    : _number(int(number)), _block(blocks[number]), _size(_block.Size), _blocks(blocks), _style(style),
      _wall(WallOf(_block, style)), _models(models),
      _walls(_block.IsCover() ? models.Cover[_block.Foot.x > 0] : models.Walls),
      _flags(_block.IsCover() ? _walls : models.Garlands[_block.Foot.z > 0]) {}

const char* BlockShapes::CapAt(const glm::vec3& place) const {
    if ((_block.Is == Platform || _block.Is == Ramp) && _style.Colors.contains("rim")) return "rim";
    if (_block.Is == Border && _style.Colors.contains("borderCap")) return "borderCap";
    return _block.ToWorld(place).x < 0 ? "west" : "east";
}

ModelShape& BlockShapes::Add(Model& model, Form form, glm::vec3 size, glm::vec3 place,
                             const std::string& color, float round) {
    ModelShape& shape = model.Shapes.emplace_back();
    static_cast<Solid&>(shape) = {.Shape = form, .Size = size, .Round = round, .Ends = Ends::Top};
    shape.Position = _block.ToWorld(place);
    shape.Rotation.y = _block.Yaw;
    shape.Color = color;
    if (&model == &_walls || &model == &_models.Decks || &model == &_models.Shadowless)
        shape.Number = _number;
    if (_block.IsCover() && &model == &_walls) shape.Bone = std::to_string(_number);
    return shape;
}

ModelShape& BlockShapes::AddModel(Model& model, Model& part, glm::vec3 place) {
    ModelShape& shape = Add(model, Form::Box, glm::vec3(1), place, "wall");
    shape.Model = &part;
    shape.Colors["cap"] = _style.Colors.at(CapAt(place));
    return shape;
}

ModelShape& BlockShapes::AddPart(Model& model, const std::string& name, glm::vec3 place) {
    return AddModel(model, Assets::Require<Model>(_style.Kit + "/" + name), place);
}

void BlockShapes::Chequer(glm::vec2 area, float side,
                          FunctionRef<void(glm::vec3 place, glm::vec2 size, bool isDark)> add) const {
    const glm::ivec2 count(CountOf(area.x, side), CountOf(area.y, side));
    const glm::vec2 size = area / glm::vec2(count);
    for (int x = 0; x < count.x; x++) {
        for (int z = 0; z < count.y; z++) {
            const glm::vec2 middle = (glm::vec2(x, z) + 0.5f) * size - area / 2.f;
            add({middle.x, _size.y, middle.y}, size, (x + z) % 2);
        }
    }
}

void BlockShapes::AddTiles(Model& model, glm::vec2 area, const char* light, const char* dark) {
    // Askew platforms run into others that are as high, and end at the tiles of those.
    const glm::vec3 above(0, IsAskew() ? 0.008f : 0.015f, 0);
    if (_block.IsRound) {
        Add(model, Form::Cylinder, {area.x, 0.03f, area.x}, above + glm::vec3(0, _size.y - 0.015f, 0), light);
        return;
    }
    Chequer(area, _style.DeckTiles.Side, [&](glm::vec3 place, glm::vec2 size, bool isDark) {
        const FloorArea* area = _style.AreaAt(_block.ToWorld(place));
        const std::string color = area ? area->Color : isDark ? dark : light;
        Add(model, Form::Quad, {size.x, 0, size.y}, place + above, color);
    });
}

} // namespace Quarvel
