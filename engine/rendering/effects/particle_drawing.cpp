// The part of a particle system that makes triangles of its particles.
#include <functional>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/stage.h"

namespace Engine {

namespace {

/// A particle as it is shown, in the world.
struct Shown {
    const Particle* Source;
    glm::vec3 Position;
    float Size;
    Engine::Color Color;
    float Lift;
    float Depth;
    float Nearness = 0; ///< among those of its system, from 0 to 1
};

/// How much of a particle is shown, and how far before its place it is drawn: as if it were a ball, so that
/// floors and walls don't cut it.
struct Presence {
    float Share = 1;
    float Room = 1e9f; ///< how large it may be without hiding a figure
    float Lift;
};

/// How a particle stands to a figure, as the eye sees them.
struct Meeting {
    float Cover;  ///< from 0, beside it, to 1
    float Behind; ///< the figure's back; negative before it
    float Room;   ///< how large the particle may be without touching it
};

constexpr float Thickness = 0.4f; // of a figure, from its middle

Meeting MeetingOf(const glm::vec3& place, float size, const glm::vec3& figure) {
    const float distance = glm::length(figure), along = glm::dot(place, figure) / distance;
    constexpr float HalfHeight = 0.6f;
    glm::vec3 aside = place - along / distance * figure;
    aside.y -= glm::clamp(aside.y, -HalfHeight, HalfHeight);
    const float away = glm::length(aside), behind = along - distance - Thickness;
    const float apart = behind < 0 ? away : glm::length(glm::vec2(away, behind));
    return {1 - glm::smoothstep(0.3f, 1.2f, away - size / 2), behind, 2 * std::max(apart - 0.35f, 0.f)};
}

/// Effects dissolve as they come close to the eye, or a single ball of smoke would hide the whole picture.
/// Before the body that is followed they are thin, but a flash on it is whole and seen around it. So it is
/// on others. Figures farther back are hidden by a flash, which then fades, or what stands beside them would
/// cut it; but smoke goes on behind them. What bursts behind anybody stays behind.
Presence PresenceOf(const View& view, const glm::vec3& position, float size, float age, bool isFlash) {
    Presence presence{.Lift = size / 2};
    const Stage& stage = MainStage();
    const float clearTo = stage.Globals.GetFloat("ClearTo");
    if (clearTo <= 0) return presence;
    const glm::vec3 place = position - view.Position;
    const float away = glm::dot(place, view.Forward()) / clearTo;
    presence.Share = Math::Clamp01(2 * away - 1);
    presence.Room = size * Math::Clamp01(1.5f * away - 1); // what is solid can't be thin
    if (const std::optional<glm::vec3> followed = FollowedPlace()) {
        const Meeting meeting = MeetingOf(place, size, *followed - view.Position);
        presence.Room = std::min(presence.Room, meeting.Room);
        const float before = glm::smoothstep(0.6f, 1.2f, -meeting.Behind);
        const float behind = meeting.Behind >= 0 ? 1 : isFlash ? 1 - before : 0;
        const float aboveFeet =
            glm::smoothstep(-1.f, -0.3f, position.y - followed->y); // dust there hides nothing
        presence.Share *= glm::mix(1.0f, 0.15f, meeting.Cover * (1 - behind) * aboveFeet);
        presence.Lift =
            glm::mix(presence.Lift, std::min(presence.Lift, meeting.Behind), meeting.Cover * behind);
    }
    const float whole = isFlash ? 0.1f : 0.05f; // seconds
    const float weight = glm::smoothstep(whole, 2 * whole, age) * glm::smoothstep(0.35f, 0.5f, size);
    if (weight <= 0 && !isFlash) return presence;
    for (const glm::vec3& figure : stage.Figures) {
        constexpr float Farthest = 1.5f; // or the floor would swallow it
        const Meeting meeting = MeetingOf(place, size, figure - view.Position);
        if (isFlash && meeting.Behind > -2 * Thickness) {
            constexpr float reeling = 0.4f; // metres: it may throw him back
            const float around = std::min(presence.Lift, meeting.Behind - reeling);
            presence.Lift = glm::mix(presence.Lift, around, meeting.Cover);
            continue;
        }
        const float near = weight * (1 - glm::smoothstep(3.f, 6.f, -meeting.Behind)),
                    cover = near * meeting.Cover;
        if (isFlash) {
            presence.Share *= 1 - cover;
            continue;
        }
        presence.Lift =
            glm::mix(presence.Lift, std::min(presence.Lift, std::max(meeting.Behind, -Farthest)), cover);
        presence.Share *= glm::mix(1.f, 0.35f, cover * glm::smoothstep(1.f, 2.f, -meeting.Behind));
        presence.Room = std::min(presence.Room, glm::mix(size, meeting.Room, near));
    }
    return presence;
}

/// From 0 to 1, always the same for one seed and purpose.
float ChanceOf(std::uint32_t seed, std::uint32_t purpose) {
    return float((seed + 1) * (2654435761u + 80782 * purpose) >> 8) / float(1 << 24);
}

glm::quat Tumbled(const Particle& particle) {
    const glm::vec3 axis =
        Math::FromEuler({360 * ChanceOf(particle.Seed, 1), 360 * ChanceOf(particle.Seed, 2), 0}) *
        Math::Forward;
    return glm::angleAxis(glm::radians(particle.Angle), axis);
}

void AddModel(MeshData& data, const MeshData& model, const Shown& shown, const glm::quat& turned) {
    const glm::mat4 placed = glm::translate(glm::mat4(1), shown.Position) * glm::mat4_cast(turned);
    for (MeshVertex& vertex : data.Add(model, glm::scale(placed, glm::vec3(shown.Size))))
        vertex.Color = (Color::Unpack(vertex.Color) * shown.Color).Packed();
}

/// The directions of a flat particle's length and width.
std::pair<glm::vec3, glm::vec3> AxesOf(const Shown& shown, ParticleFacing facing, const glm::quat& plane,
                                       const glm::vec3& flight, const View& view) {
    if (facing == ParticleFacing::Flight) {
        const glm::vec3 toEye = view.Position - shown.Position, across = glm::cross(flight, toEye);
        if (glm::dot(across, across) > 1e-9f)
            return {glm::normalize(glm::cross(toEye, across)), glm::normalize(across)};
    }
    const glm::quat turned = plane * glm::angleAxis(glm::radians(shown.Source->Angle), Math::Forward);
    return {turned * Math::Right, turned * Math::Up};
}

/// The shader lays each vertex on the floor, so a large particle has more of them than its corners.
void AddOnFloor(MeshData& data, MeshVertex vertex, const glm::vec3& middle, const glm::vec3& along,
                const glm::vec3& across) {
    constexpr float widest = 0.4f;
    constexpr int most = 24;
    const float size = 2 * std::max(glm::length(along), glm::length(across));
    const int steps = glm::clamp(int(size / widest), 1, most);
    const auto first = static_cast<std::uint32_t>(data.Vertices.size());
    for (int row = 0; row <= steps; row++)
        for (int column = 0; column <= steps; column++) {
            vertex.Position = middle;
            vertex.Uv = glm::vec2(column, row) / float(steps);
            vertex.Normal = along * (2 * vertex.Uv.x - 1) + across * (2 * vertex.Uv.y - 1);
            data.Vertices.push_back(vertex);
            if (row == steps || column == steps) continue;
            const std::uint32_t corner = first + std::uint32_t(row * (steps + 1) + column),
                                above = corner + std::uint32_t(steps) + 1;
            data.Indices.insert(data.Indices.end(),
                                {corner, above, above + 1, corner, above + 1, corner + 1});
        }
}

/// No two muzzle flashes are alike: a long one is slim, and some are turned over.
void Vary(glm::vec3& along, glm::vec3& across, std::uint32_t seed) {
    constexpr float aslant = 0.3f; // radians
    const float longer = glm::mix(0.65f, 1.4f, std::round(2 * ChanceOf(seed, 4)) / 2);
    const float turn = aslant * (2 * ChanceOf(seed, 5) - 1), side = ChanceOf(seed, 6) < 0.5f ? -1.f : 1.f;
    const glm::vec3 way = glm::normalize(along), beside = glm::normalize(across);
    along = glm::length(along) * longer * (std::cos(turn) * way + std::sin(turn) * beside);
    across =
        glm::length(across) * side / std::sqrt(longer) * (std::cos(turn) * beside - std::sin(turn) * way);
}

void AddFlat(MeshData& data, const ParticleSystem& system, const Shown& shown, const glm::quat& plane,
             const glm::vec3& flight, const View& view) {
    auto [along, across] = AxesOf(shown, system.Facing, plane, flight, view);
    along *= shown.Size * system.Length / 2;
    across *= shown.Size / 2;
    glm::vec3 middle = shown.Position;
    const bool spreads = system.Look >= ParticleLook::Cough;
    if (system.Look == ParticleLook::Bolt) along *= glm::mix(0.65f, 1.3f, ChanceOf(shown.Source->Seed, 4));
    if (spreads) Vary(along, across, shown.Source->Seed);
    if (spreads && glm::dot(flight, flight) > 0) {
        constexpr float shortest = 0.65f; // seen from behind or before
        constexpr float onBarrel = 0.65f; // it begins a little before the end of that
        const glm::vec3 toEye = glm::normalize(view.Position - shown.Position);
        along *= std::max(glm::length(glm::cross(glm::normalize(flight), toEye)), shortest);
        middle += onBarrel * along;
    }
    // The shader gets it in place of a normal, and a number of the particle's own.
    const float lift = system.Facing == ParticleFacing::Eye || spreads ? shown.Lift
                       : system.Facing == ParticleFacing::Flight       ? std::min(shown.Lift, 0.03f)
                                                                       : 0.03f;
    const MeshVertex vertex{.Normal = {lift, ChanceOf(shown.Source->Seed, 3), shown.Nearness},
                            .Color = shown.Color.Packed(),
                            .Team = std::uint8_t(shown.Source->IsOfOtherSide ? 255 : 0)};
    if (system.Facing == ParticleFacing::Up) return AddOnFloor(data, vertex, middle, along, across);
    data.AddQuad(vertex, {middle - along - across, middle - along + across, middle + along + across,
                          middle + along - across});
    const std::span<MeshVertex> corners = std::span(data.Vertices).last(4);
    // A ring leans towards the eye, or the floor would cut it off.
    if (system.Look == ParticleLook::Ring && system.Facing == ParticleFacing::Eye)
        for (MeshVertex& vertex : corners)
            if (vertex.Position.y < middle.y) vertex.Normal.x = shown.Size;
}

} // namespace

Bounds ParticleSystem::WorldBounds() const {
    if (_particles.empty()) return {};
    const float growth = SizeOverLifetime.empty() ? 1 : std::ranges::max(SizeOverLifetime);
    Bounds bounds;
    for (const Particle& particle : _particles)
        bounds.Add(particle.Position, std::abs(particle.StartSize * growth) * std::max(Length, 1.f));
    return IsWorldSpace ? bounds : bounds.Moved(Object().WorldMatrix());
}

bool ParticleSystem::CanBeDrawnWith(const ParticleSystem& other) const {
    return !Model && !other.Model && Look == other.Look && SharedMaterial() == other.SharedMaterial() &&
           Overrides.All().empty() && other.Overrides.All().empty();
}

PlacedMesh ParticleSystem::Place(const View& view, std::span<const ParticleSystem* const> others) {
    MeshData data;
    AddTriangles(data, view);
    for (const ParticleSystem* other : others)
        other->AddTriangles(data, view);
    // What lies on the floor is laid there around its middle. Flat particles are drawn where their points
    // are.
    const glm::vec3 origin = Model ? Object().Position() : glm::vec3(0);
    for (MeshVertex& vertex : data.Vertices)
        vertex.Position -= origin;
    if (!_mesh) _mesh = std::make_unique<Mesh>();
    _mesh->Set(data);
    return {_mesh.get(), glm::translate(glm::mat4(1), origin)};
}

void ParticleSystem::AddTriangles(MeshData& data, const View& view) const {
    const glm::mat4 space = IsWorldSpace ? glm::mat4(1) : Object().WorldMatrix();
    std::vector<Shown> all;
    for (const Particle& particle : _particles) {
        const float age = particle.Age / particle.Lifetime;
        const glm::vec3 position = space * glm::vec4(particle.Position, 1);
        float size = particle.StartSize * EvaluateSteps(SizeOverLifetime, age) * glm::length(space[0]);
        Color color = particle.StartColor * ColorOverLifetime.Evaluate(age, ChanceOf(particle.Seed, 0));
        // Figures are drawn over what lies on the floor, and are seen through rings and air.
        const bool isRing =
                       Look == ParticleLook::Ring || Look == ParticleLook::Gust || Look == ParticleLook::Bolt,
                   isMark = Facing == ParticleFacing::Up;
        const float extent = Facing == ParticleFacing::Flight ? size * Length : size;
        const Presence presence = PresenceOf(view, position, extent, isRing || isMark ? 0 : particle.Age,
                                             particle.Lifetime < 0.3f && !isRing && !isMark);
        if (MakesWay) size = std::min(size, presence.Room);
        // A puff that is seen through looks like glass.
        const bool isSolid = !Model && Look == ParticleLook::Puff;
        (isSolid ? size : color.A) *= presence.Share;
        if (size > 1e-4f && color.A > 0)
            all.push_back(
                {&particle, position, size, color, presence.Lift, glm::dot(position, view.Forward())});
    }
    std::ranges::stable_sort(all, std::greater(), &Shown::Depth);
    for (size_t i = 1; i < all.size(); i++)
        all[i].Nearness = float(i) / float(all.size() - 1);

    const glm::quat plane = Facing == ParticleFacing::Up ? Object().Rotation() * Math::FromEuler({90, 0, 0})
                            : Facing == ParticleFacing::Forward ? Object().Rotation()
                                                                : view.Rotation;
    for (const Shown& shown : all) {
        if (Model) {
            const bool stands = Facing == ParticleFacing::Forward || Facing == ParticleFacing::Up;
            const glm::quat turned =
                Object().Rotation() * glm::angleAxis(glm::radians(shown.Source->Angle), Math::Up);
            AddModel(data, Model->Triangles(), shown, stands ? turned : Tumbled(*shown.Source));
            continue;
        }
        AddFlat(data, *this, shown, plane, space * glm::vec4(shown.Source->Velocity, 0), view);
    }
}

} // namespace Engine
