#include "presentation/world/ground_grid.h"

#include <numeric>

namespace Quarvel {

using namespace Engine;

GroundGrid::GroundGrid(const std::vector<Bounds>& things) {
    constexpr float edge = 0.01f; // who stands right at one is on both sides
    Bounds all;
    for (const Bounds& thing : things)
        if (!thing.IsEmpty()) all.Add(thing);
    if (all.IsEmpty()) return;
    _corner = glm::vec2(all.Min.x, all.Min.z) - edge;
    _size = glm::ivec2(glm::vec2(all.Max.x, all.Max.z) + edge - _corner) + 1;

    auto forEachSquare = [&](auto call) {
        for (std::size_t i = 0; i < things.size(); i++) {
            if (things[i].IsEmpty()) continue;
            const glm::ivec2 from(glm::vec2(things[i].Min.x, things[i].Min.z) - edge - _corner),
                to(glm::vec2(things[i].Max.x, things[i].Max.z) + edge - _corner);
            for (int row = from.y; row <= to.y; row++)
                for (int column = from.x; column <= to.x; column++)
                    call(std::size_t(row * _size.x + column), int(i));
        }
    };
    _firsts.resize(std::size_t(_size.x * _size.y) + 1);
    forEachSquare([&](std::size_t square, int) { _firsts[square + 1]++; });
    std::partial_sum(_firsts.begin(), _firsts.end(), _firsts.begin());
    _things.resize(std::size_t(_firsts.back()));
    std::vector<int> next = _firsts;
    forEachSquare([&](std::size_t square, int thing) { _things[std::size_t(next[square]++)] = thing; });
}

std::span<const int> GroundGrid::At(const glm::vec3& place) const {
    const glm::vec2 way = glm::vec2(place.x, place.z) - _corner;
    if (!(way.x >= 0 && way.y >= 0 && way.x < float(_size.x) && way.y < float(_size.y))) return {};
    const auto square = std::size_t(int(way.y) * _size.x + int(way.x));
    return std::span(_things).subspan(std::size_t(_firsts[square]),
                                      std::size_t(_firsts[square + 1] - _firsts[square]));
}

} // namespace Quarvel
