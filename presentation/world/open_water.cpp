/*
 * Keeps a map of how stirred the water is, and hands it to shaders as the global texture
 * "Stirred". Fill comes first: it marks the wet cells, makes the map and sets where it lies in the
 * world. Splash asks Holds whether a place is wet, and then adds rings and throws drops. Each late
 * update draws footprints and rings into a buffer of bytes, where 255 is still water and less is
 * nearer to foam, and then writes all of it to the map.
 */
#include "presentation/world/open_water.h"

#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(OpenWater);

namespace {

constexpr float CellsPerMetre = 8;
constexpr float FoamReach = 1.3f; // metres from foam within which the map tells of it
constexpr float Below = 0.2f;     // the same inwards, below what stands there
constexpr float JustAbove = 0.7f;
constexpr float RingSpeed = 2.4f, RingWidth = 0.34f;
constexpr std::size_t MostRings = 64;
constexpr float GoldenAngle = 2.39996f; // leads each drop away from all before it

/// Tells how far a place is from it.
auto DistanceTo(const OpenWater::Footprint& footprint) {
    // Within the box the length is 0, which leaves minus the radius; a HalfSize of 0 makes a
    // circle. The footprint is held by reference and must outlive the function.
    return [&footprint, sine = std::sin(footprint.Yaw), cosine = std::cos(footprint.Yaw)](glm::vec2 place) {
        const glm::vec2 way = place - footprint.Place;
        const glm::vec2 local(cosine * way.x - sine * way.y, sine * way.x + cosine * way.y);
        return glm::length(glm::max(glm::abs(local) - footprint.HalfSize, 0.f)) - footprint.Radius;
    };
}

} // namespace

void OpenWater::Fill(glm::vec2 corner, glm::vec2 size, FunctionRef<bool(glm::vec2 place)> isWet) {
    constexpr int side = 2; // cells that are looked at together
    _corner = corner;
    _cells = size * CellsPerMetre;
    _wet.resize(_cells.x * _cells.y);
    // Only the first cell of each 2 by 2 group asks isWet, at the group's middle; the others copy
    // from the left or from above, so rows and columns must run upwards.
    for (int y = 0; y < _cells.y; y++)
        for (int x = 0; x < _cells.x; x++)
            _wet[y * _cells.x + x] = y % side > 0 ? _wet[(y - 1) * _cells.x + x]
                                     : x % side > 0
                                         ? _wet[y * _cells.x + x - 1]
                                         : isWet(corner + (glm::vec2(x, y) + 0.5f * side) / CellsPerMetre);
    _drawn.resize(_wet.size());
    _map = std::make_unique<Texture>(_cells, Texture::Format::Red);
    ShaderValues& globals = MainStage().Globals;
    // Scale and offset together give (place - corner) / size, which runs from 0 to 1 across the
    // map.
    globals.SetTexture("Stirred", _map.get());
    globals.SetTextureScale("Stirred", 1.f / size);
    globals.SetTextureOffset("Stirred", -corner / size);
}

bool OpenWater::Holds(const glm::vec3& place) const {
    // It takes floor, since a plain cast would turn -0.5 into cell 0 and let in places just
    // outside.
    const glm::ivec2 cell = glm::floor((glm::vec2(place.x, place.z) - _corner) * CellsPerMetre);
    const bool isInside = cell == glm::clamp(cell, glm::ivec2(0), _cells - 1);
    return isInside && _wet[cell.y * _cells.x + cell.x] && place.y < Object().Position().y + JustAbove;
}

void OpenWater::Ripple(const glm::vec3& place, float radius, float growth) {
    if (_rings.size() == MostRings) _rings.erase(_rings.begin());
    _rings.push_back({{place.x, place.z}, radius, growth});
}

bool OpenWater::Splash(const glm::vec3& place, float power) {
    if (!Holds(place)) return false;
    Ripple(place, 0.1f, 0.6f + 1.4f * power);
    if (power > 0.8f) Ripple(place, 0.6f * power, 1.2f + power);
    const glm::vec3 surface(place.x, Object().Position().y, place.z);
    const int count = 4 + int(10 * power);
    for (int i = 0; i < count; i++) {
        const float angle = GoldenAngle * float(_splashes++), hardness = 0.7f + 0.3f * std::sin(7 * angle);
        const glm::vec3 out(std::cos(angle), 0, std::sin(angle));
        const EmitParams drop{.Position = surface + 0.35f * power * out,
                              .Velocity = (0.7f + 1.3f * power) * out +
                                          glm::vec3(0, (2.2f + 2.2f * power) * hardness, 0)};
        (i % 3 == 0 ? _foam : _drops)->Emit(1, drop);
    }
    return true;
}

void OpenWater::OnLateUpdate() {
    if (!_map) return;
    std::ranges::fill(_drawn, 255);
    for (const Footprint& footprint : _standing)
        Draw(footprint.Place, glm::length(footprint.HalfSize) + footprint.Radius + FoamReach,
             [distanceTo = DistanceTo(footprint)](glm::vec2 place) {
                 // At the edge this is 0.2 / 1.5, or 0.13; it reaches 1 at 1.3 metres outside and
                 // 0 at 0.2 metres inside.
                 return (distanceTo(place) + Below) / (FoamReach + Below);
             });
    // They count for one update; what still stands there must be added again.
    _standing.clear();
    for (Ring& ring : _rings) {
        ring.Age += FrameTime();
        const float share = std::min(RingSpeed * ring.Age / ring.Growth, 1.f),
                    radius = ring.Radius + ring.Growth * share;
        const float height = 0.85f * (1 - share * share);
        Draw(ring.Place, radius + RingWidth, [&](glm::vec2 place) {
            const float aside = (glm::distance(place, ring.Place) - radius) / RingWidth;
            return 1 - height * std::max(1 - aside * aside, 0.f);
        });
    }
    // By then its height has fallen to 0, so nothing jumps; a growth of 1.2 lasts 0.5 seconds.
    std::erase_if(_rings, [](const Ring& ring) { return RingSpeed * ring.Age >= ring.Growth; });
    _map->Write({0, 0}, _cells, _drawn);
}

void OpenWater::Draw(glm::vec2 middle, float reach, FunctionRef<float(glm::vec2 place)> away) {
    const glm::ivec2 from = glm::max(glm::ivec2((middle - reach - _corner) * CellsPerMetre), 0),
                     to = glm::min(glm::ivec2((middle + reach - _corner) * CellsPerMetre), _cells - 1);
    for (int y = from.y; y <= to.y; y++)
        for (int x = from.x; x <= to.x; x++) {
            const float found = away(_corner + (glm::vec2(x, y) + 0.5f) / CellsPerMetre);
            std::uint8_t& drawn = _drawn[y * _cells.x + x];
            // The lowest value wins, so overlaps don't add up and order doesn't matter; the clamp
            // keeps the byte from wrapping.
            drawn = std::min(drawn, std::uint8_t(255 * glm::clamp(found, 0.f, 1.f)));
        }
}

} // namespace Quarvel
